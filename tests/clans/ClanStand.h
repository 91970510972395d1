// A clan service whose server answers as the test says.
#pragma once

#include "clans/ClanAccessClient.h"
#include "clans/ClanService.h"
#include "platform/time/Clock.h"
#include "tests/economy/EconomyTest.h"

namespace clans {

using namespace platform::Headless;
using testing::ElementsAre;
using testing::IsEmpty;

class StandGateway : public IClanGateway {
 public:
  std::string AccountId() const override { return account; }
  bool Online() const override { return online; }
  ClanSnapshot Capture() override { return own; }

  Task<ClanResult<std::vector<ClanSummary>>> Search(std::string text, int page, Cancellation stop) override {
    calls.push_back("Search " + text + " " + std::to_string(page));
    Completion<ClanResult<std::vector<ClanSummary>>> answer(stop);
    searches.push_back(answer);
    co_return co_await answer;
  }
  Task<ClanResult<ClanSnapshot>> Details(std::string id, Cancellation stop) override {
    calls.push_back("Details " + id);
    Completion<ClanResult<ClanSnapshot>> answer(stop);
    if (details.contains(id))
      answer.Set(ClanResult<ClanSnapshot>::Ok(details[id]));
    else
      openDetails[id] = answer;
    co_return co_await answer;
  }
  Task<ClanResult<bool>> Execute(ClanCommand command, Cancellation stop) override {
    commands.push_back(command);
    Completion<ClanResult<bool>> answer(stop);
    answers.push_back(answer);
    co_return co_await answer;
  }
  std::string Send(const std::string& text, const std::string& clientId) override {
    sent.emplace_back(text, clientId);
    return mayWrite ? "" : "no";
  }
  void SendTyping() override { ++typings; }

  std::string account = "me";
  bool online = true, mayWrite = true;
  ClanSnapshot own;
  std::map<std::string, ClanSnapshot> details;  // others wait in openDetails
  std::map<std::string, Completion<ClanResult<ClanSnapshot>>> openDetails;
  std::vector<Completion<ClanResult<std::vector<ClanSummary>>>> searches;
  std::vector<Completion<ClanResult<bool>>> answers;
  std::vector<ClanCommand> commands;
  std::vector<std::string> calls;
  std::vector<std::pair<std::string, std::string>> sent;
  int typings = 0;
};

inline ClanSnapshot ClanOf(std::string id, std::vector<ClanMember> members) {
  return {.Clan = ClanSummary{.Id = id,
                              .Name = "شیران پارس",
                              .Tag = "SHIR7",
                              .MemberCount = static_cast<int32_t>(members.size()),
                              .TotalScore = 100},
          .Members = std::move(members)};
}

}  // namespace clans
