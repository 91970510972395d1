// A client and a game server on loopback that answers as the test says and notes what it is told.
#pragma once

#include <gmock/gmock.h>

#include "framework/data/QuarnConfig.h"
#include "framework/net/SessionServer.h"
#include "platform/Log.h"
#include "platform/MainThread.h"
#include "platform/device/Folders.h"
#include "platform/device/Preferences.h"
#include "platform/objects/Frame.h"
#include "platform/objects/Global.h"
#include "platform/time/Clock.h"
#include "server_client/core/QuarnServer.h"
#include "tests/platform/device/TempFolder.h"

namespace server_client {

// What a content reply must have; tests add to it or take away.
inline JsonObject SmallContent() {
  return ParseJsonObject(R"({
    "Entities": "[{\"name\":\"Economy\",\"group\":\"Manager\",\"properties\":[{\"name\":\"Price\",\"type\":\"Int\",\"data\":\"5\"}]}]",
    "Nickname": "Sara", "Avatar": "{\"Appearance\":{\"Selected\":\"Avatar01\"}}",
    "AccountId": "acc-1001", "UniqueId": "S4R4", "ServerVersion": "1.0",
    "StoreProducts": "[]", "GameSession": {},
    "FlexData.Client": {"Resource": {"Coin": 5000}, "Inventory": {"Skin": "plain"}, "DailyReward": {"Completed": 1}},
    "FlexData.Profile": {"Progress": {"XP": 0}},
    "ServerTime_utc": "2026-12-31T12:00:00Z",
    "Resources.Detail": [], "ABTestings": [], "GooglePlay": {"Exist": false}, "Clan": {"Exist": false}})");
}

class ServerStand : public Tracked {
 public:
  using Answer = std::function<std::optional<JsonObject>(const JsonObject& input)>;  // none: stays silent

  ServerStand() {
    answers["Register"] = [](auto&) { return JsonObject{{"LoginToken", "tok-secret-1"}}; };
    answers["Login"] = [](auto&) {
      return JsonObject{{"Status", "Success"}, {"HighestAvailableVersion", 1.7}, {"SaveNumberId", 12}};
    };
    answers["Content"] = [](auto&) { return SmallContent(); };
    server.OnSession.Add(Bind(this, [this](SessionServer::Session& joined) {
      session = joined;
      joined.OnText.Add(Bind(this, [this](const std::string& text) { Heard(text); }));
      joined.OnBytes.Add(Bind(this, [this](const Bytes& bytes) { frames.push_back(bytes); }));
    }));
    QuarnConfig::Use(QuarnConfig{.BuildName = "Test",
                                 .ServerAddress = "127.0.0.1",
                                 .ServiceName = "Dovi",
                                 .Port = server.Port(),
                                 .Version = 1.7,
                                 .ApiKey = "key-secret-2"});
  }

  void Push(std::string_view text) { session->Send(std::string(text)); }
  void Push(const Bytes& bytes) { session->Send(bytes); }

  std::vector<std::string> Names() const {
    std::vector<std::string> names;
    for (auto& [name, input] : requests) names.push_back(name);
    return names;
  }
  // From the next login on the player is still in a match.
  void MatchRuns(std::string_view id, std::string_view matchName) {
    answers["Content"] = [id = std::string(id), matchName = std::string(matchName)](auto&) {
      JsonObject content = SmallContent();
      content["GameSession"] = {
          {"Id", id},
          {"Config", {{"Name", matchName}, {"Teams", 2}, {"TeamMembers", 2}, {"NetworkMode", 1}}}};
      return content;
    };
  }
  // The inputs of all requests of that name.
  std::vector<std::string> Inputs(std::string_view name) const {
    std::vector<std::string> inputs;
    for (auto& [asked, input] : requests)
      if (asked == name) inputs.push_back(WriteJson(input));
    return inputs;
  }

  SessionServer server{SessionServer::Options{}};
  Ref<SessionServer::Session> session;
  std::map<std::string, Answer, std::less<>> answers;
  std::string askedId;  // of the request that is being answered, for an answer that comes later
  std::vector<std::pair<std::string, JsonObject>> requests;
  std::vector<JsonObject> messages;  // one-way texts
  std::vector<Bytes> frames;

 private:
  void Heard(const std::string& text) {
    JsonObject message = ParseJsonObject(text);
    if (TextOf(Find(message, "type")) != "Request") {
      messages.push_back(std::move(message));
      return;
    }
    const Json& data = message.at("data");
    std::string name = TextOf(Find(data, "name"));
    requests.emplace_back(name, data.at("input").get_object());
    askedId = TextOf(Find(data, "id"));
    auto answer = answers.find(name);
    std::optional<JsonObject> result =
        answer == answers.end() ? JsonObject() : answer->second(requests.back().second);
    if (!result) return;
    JsonObject reply{{"id", data.at("id")}, {"result", std::move(*result)}};
    session->Send(WriteJson(JsonObject{{"type", "Response"}, {"data", std::move(reply)}}));
  }
};

// One run of the app after the other on one data folder.
class ServerClientTest : public testing::Test {
 protected:
  ServerClientTest() { Start(); }
  ~ServerClientTest() override {
    Stop();
    Log::RemoveListener(listener);
    QuarnConfig::Use({});
  }

  void Start() {
    Folders::SetData(folder.path);
    MainThread::Reset();
    Clock::Reset(DateTime::Of(2026, 12, 31, 10));
    stand = std::make_unique<ServerStand>();
  }
  void Stop() {
    Frame::Reset();
    Preferences::Save();
    stand = nullptr;
    ResetGlobals();
  }
  // The app quits, as it should, and starts anew.
  void Restart() {
    Stop();
    Start();
  }

  // The app is killed: what it had not written is lost.
  void Crash() {
    std::this_thread::sleep_for(std::chrono::milliseconds(100));  // the writer had its time
    TempFolder left;
    std::filesystem::copy(folder.path, left.path, std::filesystem::copy_options::recursive);
    Stop();
    std::filesystem::remove_all(folder.path);
    std::filesystem::copy(left.path, folder.path, std::filesystem::copy_options::recursive);
    Start();
  }

  void Frames(int count) {
    for (int i = 0; i < count; ++i) Frame::Run(1 / 60.0);
  }
  // Frames until it holds, within some real seconds. The link under them is a real one.
  bool Until(const std::function<bool()>& condition) {
    for (double end = RealNow() + 30; RealNow() < end;) {
      Frame::Run(1 / 60.0);
      if (condition()) return true;
      MainThread::WaitForPending(0.002);
    }
    return false;
  }
  bool Until(size_t count, const auto& list) {
    return Until([&] { return list.size() >= count; });
  }
  // Until all that was sent either way has arrived: what is asked last is answered last.
  void Settle() {
    Frames(5);
    if (!QuarnServer::IsConnected()) return Rest();
    bool isAnswered = false;
    QuarnServer::Request("Settle", {}, Bind(*stand, [&](auto&) { isAnswered = true; }));
    EXPECT_TRUE(Until([&] { return isAnswered; }));
    std::erase_if(stand->requests, [](auto& request) { return request.first == "Settle"; });
  }
  // Some real time, for what happens on other threads.
  void Rest() {
    for (int i = 0; i < 20; ++i) {
      Frame::Run(1 / 60.0);
      MainThread::WaitForPending(0.005);
    }
  }
  void GoOnline() {
    QuarnServer::Connect();
    ASSERT_TRUE(Until([] { return QuarnServer::IsOnline(); }));
    Settle();
    stand->requests.clear();
  }

  static double RealNow() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
  }

  TempFolder folder;
  std::unique_ptr<ServerStand> stand;
  std::vector<std::string> log;
  int listener = Log::AddListener([this](LogType, std::string_view line) { log.emplace_back(line); });
};

}  // namespace server_client
