// The game server: who is connected, what they may ask, and the clock by which all of it runs.
//
// Everything happens on one thread, in the order in which it came in: that is the one lock that matches,
// money and rooms need. The network posts to this thread; tests call it directly and turn the clock by hand.
//
// A service is a class or function that registers what it answers:
//
//   server.OnRequest("Profile.SetLanguage", [](Account& me, const JsonObject& input) -> JsonObject {
//     me.language = Text(input, "Language");
//     return {};
//   });
#pragma once

#include <functional>
#include <map>
#include <random>
#include <typeindex>

#include "dev_server/Connection.h"
#include "dev_server/Store.h"
#include "platform/net/Sockets.h"

namespace dev_server {

struct Settings {
  std::filesystem::path data;  // a folder where the world and the matches are kept; empty: nowhere
  JsonObject sample;           // the content of assets/SampleContent.json
  double botWait = 4;          // seconds that a table waits for people before bots sit down
  double startDelay = 2;  // seconds from a match's first frame to its start, while clients load the table
  double highestVersion = 1.7;    // of the app, as offered at login
  double lowestVersion = 0;       // an older app must be updated
  bool verbose = false;           // log every request
  double speed = 1;               // of its clock
  std::optional<uint32_t> seed;   // of the cards that matches deal; without one they are never the same
  std::optional<DateTime> begin;  // of its clock; without one it is now
};

// Thrown by a service that won't do what an entity call asks.
struct Refusal {
  std::string error;
};

class Server {
 public:
  explicit Server(Settings settings);
  ~Server();
  Server(const Server&) = delete;

  Settings settings;
  World world;
  Faults faults;
  std::mt19937 random{settings.seed ? *settings.seed : std::random_device()()};  // for matches

  // --- What services register
  using Request = std::function<JsonObject(Account& me, const JsonObject& input)>;
  using LateRequest = std::function<void(Account& me, const JsonObject& input, Answer answer)>;
  using Greeting = std::function<void(Connection& from, const JsonObject& input, Answer answer)>;
  using Message = std::function<void(Account& me, const JsonObject& message)>;
  using Call = std::function<Json(Account& me, const JsonArray& arguments)>;
  using LateCall = std::function<void(Account& me, const JsonArray& arguments, Result result)>;
  using Frame = std::function<void(Account& me, ByteReader& reader)>;
  using Page = std::function<void(const WebRequest& request)>;
  using Content = std::function<void(Account& me, JsonObject& content)>;
  using Change = std::function<void(Account& who)>;

  void OnRequest(const std::string& name, Request handler);
  void OnRequest(const std::string& name, LateRequest handler);  // answers when it likes
  void OnGreeting(const std::string& name, Greeting handler);    // also before the login
  void OnMessage(const std::string& type, Message handler);      // one way
  void OnCall(const std::string& procedure, Call handler);       // "Manager>Economy>ClaimMatchReward"
  void OnCall(const std::string& procedure, LateCall handler);   // answers when it likes
  void OnFrame(uint8_t kind, Frame handler);                     // binary messages, by their first byte
  void OnPage(const std::string& path, Page handler);            // web requests below "/pictures/"
  void OnContent(Content handler);                               // fills its part of the content
  void OnArrival(Change handler);                                // the content has been answered
  void OnDeparture(Change handler);                              // a session with a login is gone for good
  void OnAway(Change handler);                                   // the wire broke or stands again
  void OnNewLook(Change handler);                                // another name or portrait

  // The one service of that class, made when first asked for.
  template <class Service>
  Service& Get() {
    auto& place = services[typeid(Service)];
    if (!place) place = std::make_shared<Service>(*this);
    return *static_cast<Service*>(place.get());
  }

  // --- Players
  Connection* Find(std::string_view accountId);  // none unless online
  bool IsOnline(const Account& account);
  // Does nothing for those who aren't online.
  void Tell(std::string_view accountId, const JsonObject& push);
  const std::vector<std::shared_ptr<Connection>>& Connections() const { return connections; }
  // Ends whatever other session plays this account.
  void TakeOver(Connection& connection, Account& account);
  JsonObject ContentOf(Account& account);
  // The content has been answered: from now on the player is told things.
  void Arrive(Connection& connection);
  void LooksNew(Account& account);

  // --- Time, in seconds of the server's clock
  double Now() const { return now; }
  DateTime Utc() const { return start + TimeSpan::FromSeconds(now); }
  void After(double seconds, std::function<void()> work);
  void Advance(double seconds);  // does what becomes due on the way, each at its own time
  double UntilNext() const;      // seconds until something is due
  void SetClock(DateTime utc) { start = utc - TimeSpan::FromSeconds(now); }

  // --- For the wire

  // When the outermost one ends, all changes are saved in one go, and only then messages are sent: nothing
  // that a player was told can be lost, however the server ends.
  struct Round {
    explicit Round(Server& server) : server(server) { ++server.rounds; }
    ~Round() { server.EndRound(); }
    Round(const Round&) = delete;
    Server& server;
  };
  std::shared_ptr<Connection> Connect(std::unique_ptr<Link> link);
  // Does nothing for a connection that has ended, and neither does SetAway.
  void Receive(Connection& from, std::string_view text);
  void Receive(Connection& from, ByteView bytes);
  void SetAway(Connection& connection, bool away);
  void Disconnect(Connection& connection);

  void Browse(const WebRequest& request);
  std::string webAddress = "https://127.0.0.1";  // in front of a page's path

  // Writes what has changed. False when that fails; then the next call tries again.
  bool Save();
  // Room on the disk. Without it requests and calls are refused: what they change could not be saved.
  bool HasRoom() const;

  // All that clients may ask for: "Clan.Join", "Manager>Skins>Buy", "message:Lobby", "frame:10",
  // "/pictures/".
  std::vector<std::string> Procedures() const;
  // The request or call whose work is being done, such as "Manager>Skins>Buy"; "" between them.
  const std::string& Handling() const { return handling; }

  int mismatches = 0;                 // rounds that clients of one match ended differently
  JsonObject lastAnswer;              // to a request of the server's, for the control's "status"
  std::map<std::string, int> counts;  // other things worth knowing, for the control's "status"

 private:
  void Answered(Connection& from, const std::string& name, const JsonObject& data);
  void EntityCall(Connection& from, ByteReader& reader);
  struct Bill;
  Allowance& WorkOf(Connection& from);
  // Null when a message of this size is accepted; else the error with which it is refused unread.
  const char* WhyNot(Connection& from, size_t size);
  void Depart(Connection& connection);
  void EndRound();
  // What changed in the player's data trees and hasn't been told yet.
  static void TellNews(Connection& connection);
  friend Reply;

  Allowance guests = Limits::kWork, readers = Limits::kWork;  // of web pages, between them
  std::vector<std::shared_ptr<Connection>> connections;
  std::map<std::string, Connection*, std::less<>> online;  // by account
  std::unordered_map<std::string, Greeting> requests;
  std::unordered_map<std::string, Message> messages;
  std::unordered_map<std::string, LateCall> calls;
  std::map<uint8_t, Frame> frames;
  std::map<std::string, Page> pages;
  std::vector<Content> contents;
  std::vector<Change> arrivals, departures, aways, newLooks;
  std::map<std::type_index, std::shared_ptr<void>> services;

  DateTime start;
  double now = 0;
  std::multimap<double, std::function<void()>> due;
  std::string handling;
  std::unique_ptr<Store> store;
  int rounds = 0;            // within each other
  bool savesInVain = false;  // the last time
};

// Every service that there is, ready to answer.
void AddServices(Server& server);

}  // namespace dev_server
