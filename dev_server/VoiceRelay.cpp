#include "dev_server/VoiceRelay.h"

#include <algorithm>
#include <list>
#include <map>

#include "dev_server/services/Entities.h"
#include "platform/net/NetThread.h"
#include "platform/net/Sockets.h"

namespace dev_server {

using namespace platform;

struct VoiceRelay::Rooms {
  struct Guest {
    std::unique_ptr<Stream> stream;
    std::string room, accountId;
    bool micOn = false, spoke = false;  // spoke: in this round already
    bool hasLeft = false;
    void Tell(const std::string& text) { stream->Send({text.begin(), text.end()}); }
  };
  std::unique_ptr<Listener> listener;
  struct Token {
    std::string room, accountId;
    int turnsLeft = 30;  // a minute, in which apps come with it
  };
  std::map<std::string, Token> tokens;
  std::list<Guest> guests;
  NetTimer turn;
  bool refuses = false;

  void Accept(std::unique_ptr<Stream> stream) {
    constexpr std::string_view kTarget = "/voice?";
    std::string target = stream->Target();
    auto known = target.starts_with(kTarget) ? tokens.find(target.substr(kTarget.size())) : tokens.end();
    if (refuses || known == tokens.end()) return;  // which cuts it
    std::string room = known->second.room, account = known->second.accountId;
    tokens.erase(known);
    guests.remove_if([&](Guest& guest) { return guest.accountId == account; });  // nobody is in two rooms
    Guest& guest = guests.emplace_back(Guest{std::move(stream), room, account});
    guest.stream->Accept({.received =
                              [&guest](std::span<const uint8_t> bytes) {
                                std::string text(bytes.begin(), bytes.end());
                                if (text.starts_with("mic ")) guest.micOn = text == "mic 1";
                              },
                          .ended = [&guest](NetError) { guest.hasLeft = true; }});
    guest.Tell("in " + account);
  }

  void NextTurn() {
    constexpr double kTurn = 2;
    guests.remove_if([](Guest& guest) { return guest.hasLeft; });
    std::map<std::string, std::string> speakers;  // by room
    for (Guest& guest : guests)
      if (guest.micOn && !speakers.contains(guest.room) && !std::exchange(guest.spoke, true))
        speakers[guest.room] = guest.accountId;
    for (Guest& guest : guests)
      if (!speakers.contains(guest.room)) guest.spoke = false;  // all had their turn: it begins anew
    for (Guest& guest : guests)
      guest.Tell("speaks" + (speakers.contains(guest.room) ? " " + speakers[guest.room] : ""));
    for (auto& [name, token] : tokens) --token.turnsLeft;
    std::erase_if(tokens, [](auto& token) { return token.second.turnsLeft < 0; });
    turn.After(kTurn, [this] { NextTurn(); });
  }
};

VoiceRelay::VoiceRelay(Server& server) : server(server), rooms(std::make_shared<Rooms>()) { Open(); }

void VoiceRelay::Open() {
  NetThread::Start();
  NetThread::Run([this] {
    rooms->guests.clear();
    rooms->listener = std::make_unique<Listener>(
        Listener::Options{.longest = 100, .longestOfStrangers = 100, .mostUnsent = 10'000},
        [rooms = rooms.get()](std::unique_ptr<Stream> stream) { rooms->Accept(std::move(stream)); });
    rooms->NextTurn();
  });
  int port = 0;
  NetThread::Run([&] { port = rooms->listener->Port(); });
  server.Get<Entities>().SetProperty("GameSetup", "LiveKit", "serverAddress", "String",
                                     "ws://127.0.0.1:" + std::to_string(port));
}

// Links and timers are destroyed on the network thread, too.
VoiceRelay::~VoiceRelay() {
  NetThread::Run([rooms = std::move(rooms)] {
    rooms->listener = nullptr;
    rooms->guests.clear();
  });
}

void VoiceRelay::Admit(const std::string& token, const std::string& room, const std::string& accountId) {
  NetThread::Post([rooms = rooms, token, room, accountId] { rooms->tokens[token] = {room, accountId}; });
}

void VoiceRelay::SetFault(Fault fault) {
  NetThread::Post([rooms = rooms, fault] {
    rooms->refuses = fault == Fault::Refuse;
    if (fault == Fault::Drop) rooms->guests.clear();
  });
}

}  // namespace dev_server
