// A game server in a few lines: any number of sessions live in one test, each behind a link of its own with
// its own delay, cuts and restarts. It stamps and relays as the real one does.
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <random>
#include <string>
#include <vector>

#include "framework/data/BinaryUtil.h"
#include "framework/util/Util.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"
#include "sessions/GameSessionBase.h"

namespace sessions {

class Relay {
 public:
  static constexpr const char* kId = "m-0001";

  struct EntityCall {
    std::string entity, procedure;
    JsonObject argument;  // the first one, as a tree
  };

  class Client final : public SessionLink {
   public:
    Client(Relay& relay, int playerId) : relay(relay), playerId(playerId) {}

    double delay = 0.03, jitter = 0;  // of every frame to this client, in seconds
    bool isOnline = true;             // offline, nothing comes or goes; what comes meanwhile waits
    bool isMended = false;            // the link is broken but not given up: both sides' frames come later
    std::vector<EntityCall> calls;
    GameSessionBase* session = nullptr;

    bool Bind(GameSessionBase& bound) override {
      if (!isOnline) return false;
      bound.Id = kId;
      bound.IdHash = Util::CalculateHash(kId);
      session = &bound;
      return true;
    }
    void Unbind(GameSessionBase& bound) override {
      if (session == &bound) session = nullptr;
    }
    void OnFinished() override { isFinished = true; }
    bool IsOnline() const override { return isOnline; }
    std::string AccountId() const override { return "acc-" + std::to_string(playerId); }
    void Send(Bytes frame) override {
      if (isMended)
        unsent.push_back(std::move(frame));
      else if (isOnline)
        relay.Receive(*this, frame);
    }
    bool Call(std::string_view entity, std::string_view procedure, const Arguments& arguments,
              Callback<const RPCCallBack&> onReply, float) override {
      EntityCall call{std::string(entity), std::string(procedure), {}};
      if (!arguments.empty())
        if (auto* tree = std::get_if<FlexData>(&arguments[0].Get())) call.argument = tree->ToJObject();
      calls.push_back(std::move(call));
      if (auto answer = relay.answers.find(std::string(procedure)); answer != relay.answers.end())
        onReply({true, "", answer->second});
      return true;
    }

    bool isFinished = false;

   private:
    friend class Relay;
    struct OnItsWay {
      double arrival;
      Bytes frame;
    };
    void Queue(double now, const Bytes& frame) {
      double arrival = now + delay + jitter * std::uniform_real_distribution<>()(relay.random);
      if (!arriving.empty()) arrival = std::max(arrival, arriving.back().arrival);  // never out of order
      arriving.push_back({arrival, frame});
    }
    Relay& relay;
    int playerId;
    std::deque<OnItsWay> arriving;
    std::vector<Bytes> unsent;
  };

  // Player ids count from 1.
  Client& AddClient() {
    clients.push_back(std::make_unique<Client>(*this, static_cast<int>(clients.size()) + 1));
    return *clients.back();
  }

  // --- What the server says
  void Message(const JsonObject& message) {
    Log(ByteWriter().Byte(2).Float(Stamp()).Text(WriteJson(message)).data);
  }
  void Message(std::string_view json) { Message(ParseJsonObject(json)); }
  void RelayCall(int playerId, int32_t objectId, ByteView payload) {
    Log(ByteWriter().Byte(1).Float(Stamp()).Int32(playerId).Int32(objectId).Float(0).Block(payload).data);
  }
  void Close() { Log(ByteWriter().Byte(6).Float(Stamp()).data); }
  // A call that no client of ours would make.
  void Forge(int playerId, std::string_view method, const Arguments& arguments) {
    ByteWriter payload;
    payload.Byte(1).Int32(Util::CalculateHash(method));
    BinaryUtil::WriteParams(payload, arguments);
    RelayCall(playerId, 1, payload.data);
  }

  // A client comes back with a new session: it gets the whole match again.
  void Replay(Client& client) {
    client.arriving.clear();
    for (const Bytes& frame : log) client.Queue(time, frame);
  }

  void Advance(double step) {
    time += step;
    if (!isHeld && time >= nextTimeFrame) {
      nextTimeFrame = time + 0.1;
      Bytes frame = ByteWriter().Byte(0).Byte(1).Float(Stamp()).data;
      for (auto& client : clients) client->Queue(time, frame);
    }
    for (auto& client : clients) {
      if (client->isMended) continue;
      for (const Bytes& frame : std::exchange(client->unsent, {})) Receive(*client, frame);
      while (client->session && client->isOnline && !client->arriving.empty() &&
             client->arriving.front().arrival <= time) {
        Bytes frame = std::move(client->arriving.front().frame);
        client->arriving.pop_front();
        client->session->OnRecievedRowPacket(frame);
      }
    }
  }

  double time = 0;
  bool isHeld = false;                                          // no time frames: the sessions stand still
  std::function<bool(int playerId, int32_t methodId)> swallow;  // true: this call is lost on its way
  std::map<std::string, std::string, std::less<>> answers;      // to entity calls, by procedure
  std::vector<JsonObject> finishes;                             // reported ends, in order
  std::vector<std::unique_ptr<Client>> clients;
  std::vector<Bytes> log;
  std::mt19937 random{1};

 private:
  float Stamp() const { return static_cast<float>(time); }
  void Log(Bytes frame) {
    for (auto& client : clients) client->Queue(time, frame);
    log.push_back(std::move(frame));
  }
  void Receive(Client& from, const Bytes& frame) {
    ByteReader outer(frame);
    if (outer.Byte() != 10 || outer.Int32() != Util::CalculateHash(kId)) return;
    ByteReader inner(outer.Block());
    if (inner.Byte() == 1) {
      int32_t objectId = inner.Int32();
      inner.Float();
      ByteView payload = inner.Block();
      ByteReader call(payload);
      call.Byte();
      if (!swallow || !swallow(from.playerId, call.Int32())) RelayCall(from.playerId, objectId, payload);
      return;
    }
    JsonObject message = ParseJsonObject(inner.Text());
    if (TextOf(Find(message, "Type")) == "Giveup") {
      Message({{"Type", "GiveupMember"}, {"PlayerId", from.playerId}});
    } else if (TextOf(Find(message, "Type")) == "Finish") {
      finishes.push_back(message);
      if (finishes.size() == 1) Message(R"({"Type":"FinishedGame","FinishResult":{}})");
    }
  }

  double nextTimeFrame = 0;
};

}  // namespace sessions
