// What players say to each other, against a server in the same program that answers as the test says.
#pragma once

#include "profile/ChatPhoneAccess.h"
#include "social/ChatRoomManager.h"
#include "social/KeptObjects.h"
#include "tests/economy/EconomyTest.h"

namespace social {

using namespace platform::Headless;

class SocialTest : public economy::EconomyTest {
 protected:
  SocialTest() {
    Json entities = ParseJson(TextOf(Find(content, "Entities"))).value();
    auto add = [&](const char* group, const char* name, JsonArray properties = {}) {
      entities.as_array().push_back(
          {{"name", name}, {"group", group}, {"properties", std::move(properties)}});
    };
    add("ChatAccess", "Settings");
    add("Manager", "QuickChat");
    add("GameSetup", "LiveKit",
        {{{"name", "serverAddress"}, {"type", "String"}, {"data", "ws://127.0.0.1:9000"}}});
    content["Entities"] = WriteJson(entities);
    Gives("Get", R"({"require_verified_phone":false,"has_verified_phone":false})");
    stand.answers["ChatRoom.Join"] = [this](const JsonObject& input) {
      std::string room = TextOf(Find(input, "RoomId"));
      return JsonObject{{"Status", 0},
                        {"Item", {{"Id", room}, {"TimeSpan", "00:00:00"}, {"Messages", history[room]}}}};
    };
    for (const char* name : {"ChatRoom.Leave", "ChatRoom.SendMessage"})
      stand.answers[name] = [](auto&) { return JsonObject{{"Status", 0}}; };
  }

  void SetUp() override {
    MakeKeptObjects();
    GoOnline();
    ASSERT_TRUE(WaitFor([] { return profile::ChatPhoneAccess::IsReady(); }));
    Advance(1);  // nobody may send in the first second
    stand.requests.clear();
  }
  static ChatRoomManager& Rooms() { return *ChatRoomManager::Instance; }

  static JsonObject Said(const std::string& id, const std::string& who, const std::string& body,
                         const std::string& age = "00:00:00") {
    return {{"id", id},
            {"type", "normal"},
            {"body", body},
            {"timeSpan", age},
            {"user", {{"id", who}, {"nickname", who}, {"avatar", "{}"}, {"resources", JsonObject()}}}};
  }
  void Push(const std::string& room, const std::string& id, const std::string& who, const std::string& body) {
    stand.Push(WriteJson(JsonObject{{"type", "chatRoom.internal"},
                                    {"roomId", room},
                                    {"dataType", "sendMessage"},
                                    {"data", {{"message", Said(id, who, body)}}}}));
  }
  void Says(const std::string& room, const std::string& id, const std::string& who, const std::string& body) {
    Push(room, id, who, body);
    Settle();
  }
  void Join(const std::string& room) {
    Rooms().JoinRoom(room);
    ASSERT_TRUE(WaitFor([&] { return Rooms().IsIn(room); }));
  }
  // True, false, or none while there is no answer.
  std::optional<bool> Send(const std::string& text) {
    std::optional<bool> sent;
    Rooms().SendMessage(text, Bind(stand, [&](bool ok) { sent = ok; }));
    Settle();
    return sent;
  }
  std::vector<std::string> Bodies() {
    std::vector<std::string> bodies;
    for (auto& message : Rooms().Messages) bodies.push_back(message->Body);
    return bodies;
  }
  // "Join global_chat", "SendMessage pv_a_b ping"
  std::vector<std::string> Asked() {
    std::vector<std::string> asked;
    for (auto& [name, input] : std::exchange(stand.requests, {}))
      if (name.starts_with("ChatRoom."))
        asked.push_back(name.substr(9) + " " + TextOf(Find(input, "RoomId")) +
                        (Find(input, "Type") ? " " + TextOf(Find(input, "Type")) : ""));
    return asked;
  }

  std::map<std::string, JsonArray> history;  // of each room
};

}  // namespace social
