// Players of an in-memory server: what they send and hear are the texts and bytes of the wire.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "dev_server/Server.h"
#include "framework/data/SampleContent.h"
#include "tests/platform/device/TempFolder.h"

namespace dev_server {

inline std::string Hex(ByteView bytes) { return Util::BytesToHex(bytes); }
inline Bytes FromHex(std::string_view hex) {
  Bytes bytes;
  std::string digits;
  for (char c : hex) {
    if (std::isxdigit(static_cast<unsigned char>(c))) digits += c;
    if (digits.size() == 2) {
      bytes.push_back(static_cast<uint8_t>(std::stoi(digits, nullptr, 16)));
      digits.clear();
    }
  }
  return bytes;
}
inline Json Parse(std::string_view text) {
  auto json = ParseJson(text);
  EXPECT_TRUE(json) << text;
  return json.value_or(nullptr);
}

inline std::string TextAt(const JsonObject& from, std::string_view part, std::string_view key) {
  return Text(Part(from, part), key);
}

// Whether a value holds at least what the expected one names; arrays must have the same length.
inline bool Holds(const Json& value, const Json& expected) {
  if (expected.is_object()) {
    for (auto& member : expected.get_object()) {
      const Json* found = Find(value, member.key());
      if (!found || !Holds(*found, member.value())) return false;
    }
    return value.is_object();
  }
  if (expected.is_array()) {
    if (!value.is_array() || value.get_array().size() != expected.get_array().size()) return false;
    for (size_t i = 0; i < expected.get_array().size(); ++i)
      if (!Holds(value.get_array()[i], expected.get_array()[i])) return false;
    return true;
  }
  return value == expected;
}
MATCHER_P(HoldsJson, text, "") {
  *result_listener << WriteJson(arg);
  return Holds(arg, Parse(text));
}

// Whatever a test has done to the world: a server that starts now knows all of it.
inline void ExpectSaved(Server& server) {
  if (server.settings.data.empty()) return;
  World kept;
  server.Save();
  Store(server.settings.data).Read(kept);
  Json is = Save(kept), expected = Save(server.world);
  for (auto& kind : expected.as_object()) {
    if (!kind.value().is_object()) continue;
    EXPECT_EQ(is.at(kind.key()).as_object().size(), kind.value().get_object().size()) << kind.key();
    for (auto& row : kind.value().get_object())
      EXPECT_EQ(TextOf(Find(is.at(kind.key()), row.key())), WriteJson(row.value()))
          << kind.key() << row.key();
  }
}

class TestPlayer {
 public:
  explicit TestPlayer(Server& server)
      : server(server), connection(server.Connect(std::make_unique<TestLink>(*this))) {}
  ~TestPlayer() {
    ExpectSaved(server);
    Leave();
  }

  // Registers, logs in and loads the content.
  TestPlayer& GoOnline() {
    token = Text(Ask("Register", "{}"), "LoginToken");
    return Return();
  }
  // Again with the same token, on a new connection.
  TestPlayer& Return() {
    Leave();
    connection = server.Connect(std::make_unique<TestLink>(*this));
    EXPECT_THAT(LogIn(), HoldsJson(R"({"Status":"Success"})"));
    content = Ask("Content", "{}");
    id = Text(content, "AccountId");
    return *this;
  }
  Json LogIn(const std::string& offlineData = "{}", bool byItself = false) {
    return Ask("Login", R"({"LoginToken":")" + token + R"(","Device":{"DeviceId":")" + device +
                            R"("},"Language":"Farsi","Version":1.0,"ComesByItself":)" +
                            (byItself ? "true" : "false") + R"(,"OfflineData":)" + offlineData + "}");
  }
  void Leave() {
    if (connection) server.Disconnect(*connection);
    connection = nullptr;
  }

  // The result, or null when there is no answer yet.
  JsonObject Ask(const std::string& name, const std::string& input) {
    std::string request = Send(name, input);
    return ResultOf(request);
  }
  std::string Send(const std::string& name, const std::string& input) {
    std::string request = "ID" + std::to_string(++requests);
    Say(R"({"type":"Request","data":{"name":")" + name + R"(","id":")" + request + R"(","input":)" + input +
        "}}");
    return request;
  }
  JsonObject ResultOf(const std::string& request) {
    for (auto& message : heard)
      if (Text(message, "type") == "Response" && Text(Part(message, "data"), "id") == request)
        return Part(Part(message, "data"), "result");
    return {};
  }
  void Say(const std::string& text) { server.Receive(*connection, text); }
  void Say(const Bytes& bytes) { server.Receive(*connection, ByteView(bytes)); }

  // An entity call with a data tree, and its result's text. The group is "Manager" unless the entity's name
  // brings another along: "GameSetup>LiveKit".
  std::string Call(const std::string& entity, const std::string& procedure, const std::string& tree = "") {
    return CallWith(entity, procedure, tree.empty() ? Bytes() : ByteWriter().Byte(9).Text(tree).data);
  }
  std::string CallWithText(const std::string& entity, const std::string& procedure, const std::string& text) {
    return CallWith(entity, procedure, ByteWriter().Byte(4).Text(text).data);
  }
  std::string CallWith(const std::string& entity, const std::string& procedure, const Bytes& arguments) {
    size_t name = entity.find('>') + 1, heardBefore = frames.size();
    Say(ByteWriter()
            .Byte(1)
            .ShortText(name ? entity.substr(0, name - 1) : "Manager")
            .ShortText(entity.substr(name))
            .ShortText("1A2B3C4D")
            .ShortText(procedure)
            .Raw(arguments)
            .Byte(0)
            .data);
    if (frames.size() == heardBefore) return "no answer";
    ByteReader reader(frames.back());
    EXPECT_EQ(reader.Byte(), 2);
    EXPECT_EQ(reader.ShortText(), "1A2B3C4D");
    bool success = reader.Bool();
    std::string error = reader.ShortText(), value = reader.Text();
    return success ? value : "failed: " + error;
  }

  // Everything of that type since the last Forget.
  std::vector<Json> Pushes(std::string_view type) {
    std::vector<Json> found;
    for (auto& message : heard)
      if (Text(message, "type") == type) found.push_back(message);
    return found;
  }
  std::vector<std::string> Types() {
    std::vector<std::string> types;
    for (auto& message : heard) types.push_back(Text(message, "type"));
    return types;
  }
  void Forget() {
    heard.clear();
    frames.clear();
  }

  Account& account() { return *server.world.accounts.Edit(id); }

  Server& server;
  std::string token, id, device;
  JsonObject content;
  std::vector<JsonObject> heard;
  std::vector<Bytes> frames;
  std::shared_ptr<Connection> connection;

 private:
  struct TestLink : Link {
    explicit TestLink(TestPlayer& player) : player(player) {}
    void Send(std::string text) override { player.heard.push_back(ParseJsonObject(text)); }
    void Send(Bytes bytes) override { player.frames.push_back(std::move(bytes)); }
    void End() override { player.ended = true; }
    void Cut() override {}
    TestPlayer& player;
  };
  int requests = 0;

 public:
  bool ended = false;
};

class ServerTest : public testing::Test {
 protected:
  static Settings Plain(std::filesystem::path data = {}) {
    Settings settings;
    settings.data = std::move(data);
    settings.sample = SampleContent::Read();
    settings.startDelay = 0;
    return settings;
  }
  ServerTest() { Log::SetConsole(false); }
  ~ServerTest() override {
    ExpectSaved(server);
    Log::SetConsole(true);
  }

  TempFolder folder;
  Server server{Plain(folder.path)};
};

}  // namespace dev_server
