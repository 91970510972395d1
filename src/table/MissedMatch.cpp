#include "table/MissedMatch.h"

#include <fmt/format.h>

#include "economy/CurrencyManager.h"
#include "economy/ProgressManager.h"
#include "platform/device/Preferences.h"
#include "server_client/core/QuarnServer.h"
#include "table/TableLogic.h"

namespace table::MissedMatch {
namespace {

constexpr char kNote[] = "MatchUnderWay";

struct Count {
  const char* name;
  int32_t now;
};

std::array<Count, 6> Counts() {
  FlexData stats = QuarnServer::ProfileFlexData()["Stats"];
  return {{{"TotalGames", stats["TotalGames"].asInt()},
           {"TotalWins", stats["TotalWins"].asInt()},
           {"سکه", economy::CurrencyManager::Coin()},
           {"اسکناس", economy::CurrencyManager::Cash()},
           {"XP", economy::ProgressManager::XP()},
           {"کاپ", economy::ProgressManager::Trophy()}}};
}

}  // namespace

void Note() {
  JsonObject note{{"Account", QuarnServer::AccountId()}};
  for (auto& [name, now] : Counts()) note[name] = now;
  Preferences::SetText(kNote, WriteJson(note));
}

void Forget() { Preferences::Delete(kNote); }

std::string Tell() {
  JsonObject note = ParseJsonObject(Preferences::GetText(kNote));
  Forget();
  if (TextOf(Find(note, "Account")) != QuarnServer::AccountId()) return "";
  auto counts = Counts();
  auto gained = [&](const Count& count) { return count.now - Int32Of(Find(note, count.name), count.now); };
  if (gained(counts[0]) <= 0)
    return gained(counts[2]) > 0 || gained(counts[3]) > 0 ? "بازی ناتمام ماند و ورودی آن به شما برگشت." : "";
  std::string brought;
  for (size_t i = 2; i < counts.size(); ++i)
    if (int32_t change = gained(counts[i]))
      brought += fmt::format("{} {} {}", brought.empty() ? ":" : "،",
                             Signed(change > 0 ? "+" : "−", std::abs(change)), counts[i].name);
  return fmt::format("بازی در نبود شما به پایان رسید و {}{}.", gained(counts[1]) > 0 ? "بردید" : "باختید",
                     brought);
}

}  // namespace table::MissedMatch
