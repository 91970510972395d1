// Plain sessions on a relay, and what they lived through.
#pragma once

#include <fmt/format.h>

#include "platform/Log.h"
#include "tests/sessions/Relay.h"
#include "tests/support/TestHost.h"

namespace sessions {

// Writes down whatever happens to it, with its session time.
class TestSession : public GameSessionBase {
 public:
  std::vector<std::string> story;
  void Note(std::string_view what) { story.push_back(fmt::format("{:.2f} {}", SimulateTime(), what)); }

  void Say(int32_t number, const std::string& text) { Note(fmt::format("{} {}", number, text)); }
  void Fail() { throw std::runtime_error("as told"); }

  void OnCreate() override {
    AddNetMethod("Net_Say", &TestSession::Say);
    AddNetMethod("Net_Fail", &TestSession::Fail);
    GameSessionBase::OnCreate();
  }
  std::function<void()> onNetUpdate;
  void NetUpdate() override {
    GameSessionBase::NetUpdate();
    if (onNetUpdate) onNetUpdate();
  }
  void OnEnterMember(SessionMember& member) override { Note("enter " + member.Nickname); }
  void OnExitMember(SessionMember& member) override { Note("exit " + member.Nickname); }
  void OnGiveUpMember(SessionMember& member) override { Note("give up " + member.Nickname); }
  void OnFinishedGame(const std::optional<FinishResult>& result) override {
    Note(result ? "finished" : "finished {}");
  }
  void OnSessionStart() override { Note("start"); }

  using GameSessionBase::BeginDoviCatchUpBudget;
  using GameSessionBase::DoviCatchUpBudgetFrame;
  using GameSessionBase::EndDoviCatchUpBudget;
  using GameSessionBase::IsSandboxMode;
  using GameSessionBase::ResetSandboxClock;
};

inline JsonObject MemberMessage(int playerId, int type = 1) {
  return {{"Type", "EnterMember"},
          {"Member", JsonObject{{"Nickname", fmt::format("P{}", playerId)},
                                {"Avatar", "{}"},
                                {"PlayerId", playerId},
                                {"TeamId", 2 - playerId % 2},
                                {"AccountId", type == 1 ? fmt::format("acc-{}", playerId) : ""},
                                {"Type", type},
                                {"FlexData", JsonObject()},
                                {"Left", false},
                                {"Giveup", false},
                                {"Resource", JsonObject()}}}};
}

class SessionTest : public TestHost {
 protected:
  ~SessionTest() override { Log::RemoveListener(listener); }

  TestSession& AddSession() {
    Relay::Client& client = relay.AddClient();
    Node& node = Scenes::Root().AddChild("Session");
    TestSession& session = node.Add<TestSession>([&](TestSession& s) { s.Link = &client; });
    node.SetActive(true);
    sessions.push_back(&session);
    return session;
  }
  void Advance(double seconds, double step = 1.0 / 60) {
    for (double until = relay.time + seconds - step / 2; relay.time < until;) {
      relay.Advance(step);
      Frame::Run(step);
    }
  }

  Relay relay;
  std::vector<TestSession*> sessions;
  std::vector<std::string> errors;
  int listener = Log::AddListener([this](LogType type, std::string_view text) {
    if (type != LogType::Log) errors.emplace_back(text);
  });
};

}  // namespace sessions
