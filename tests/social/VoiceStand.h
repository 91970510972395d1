// Voice rooms, with a plug-in that notes what it is told.
#pragma once

#include "platform/device/Device.h"
#include "social/VoiceChatManager.h"
#include "tests/social/SocialTest.h"

namespace social {

// The plug-in as the test wants it: events come on a thread of their own, when the test says so.
struct TestVoice final : VoicePlugin {
  explicit TestVoice(std::vector<std::string>& told) : told(told) {}
  bool Initialize(EventHandler newHandler) override { return handler = std::move(newHandler), true; }
  bool JoinRoom(const std::string& url, const std::string& token) override {
    told.push_back("join " + token + " at " + url);
    return hasRoom = true;
  }
  bool Disconnect() override { return told.push_back("leave"), true; }
  bool SetMicEnabled(bool on) override { return told.push_back(on ? "mic on" : "mic off"), true; }
  bool SetSpeakerEnabled(bool) override { return true; }
  bool HasRoom() override { return hasRoom; }
  bool IsSpeaking(const std::optional<std::string>& identity) override {
    return !identity || *identity == "acc-7";
  }
  void SetListening(const std::string& identity, bool on) override {
    told.push_back((on ? "hear " : "mute ") + identity);
  }
  void Tell(const char* type) {
    ASSERT_TRUE(handler) << "Nobody listens.";
    if (type == std::string("onDisconnected")) hasRoom = false;
    std::thread([&] { handler(type, ""); }).join();
  }
  std::vector<std::string>& told;
  EventHandler handler;
  bool hasRoom = false;
};

class VoiceTest : public SocialTest {
 protected:
  void SetUp() override {
    auto plugin = std::make_unique<TestVoice>(told);
    this->plugin = plugin.get();
    Device::I().voice = std::move(plugin);
    SocialTest::SetUp();
    Gives("GetToken", "token");
  }
  static VoiceChatManager& Voice() { return *VoiceChatManager::Instance; }
  void Tell(const char* type) {
    plugin->Tell(type);
    Settle();
  }
  std::vector<std::string> Told() { return std::exchange(told, {}); }

  std::vector<std::string> told;
  TestVoice* plugin = nullptr;
};

}  // namespace social
