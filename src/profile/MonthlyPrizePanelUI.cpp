#include "profile/MonthlyPrizePanelUI.h"

#include <fmt/format.h>

#include "economy/CurrencyManager.h"
#include "platform/Log.h"
#include "server_client/core/ManagerCall.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/CurrencyVFXManager.h"
#include "ui_kit/Goods.h"
#include "ui_kit/PopupTurns.h"

namespace profile {
namespace {

constexpr const char* kRankNames[] = {"اول", "دوم",  "سوم",  "چهارم", "پنجم",
                                      "ششم", "هفتم", "هشتم", "نهم",   "دهم"};
constexpr const char* kMonthNames[] = {"فروردین", "اردیبهشت", "خرداد", "تیر", "مرداد", "شهریور",
                                       "مهر",     "آبان",     "آذر",   "دی",  "بهمن",  "اسفند"};

int64_t CashIn(const JsonArray& prizes) {
  int64_t cash = 0;
  for (const Json& prize : prizes) cash += std::clamp<int64_t>(IntOf(Find(prize, "Cash")), 0, 1'000'000'000);
  return cash;
}

// "monthly-1404-7" is a board of Mehr.
const char* MonthOf(const std::string& board) {
  size_t dash = board.rfind('-');
  if (dash == std::string::npos) return "";
  Json number(board.substr(dash + 1));
  int64_t month = IntOf(&number);
  return month >= 1 && month <= 12 ? kMonthNames[month - 1] : "";
}

// What was collected; none when it failed.
std::optional<int64_t> TryReadCollectedCash(const RPCCallBack& result) {
  if (!result.Success || result.Value.empty()) return {};
  auto reply = ParseJson(result.Value);
  if (!reply || !reply->is_object()) {
    Log::Error("[MonthlyPrizePanelUI] Response error: no JSON object");
    return {};
  }
  if (TextOf(Find(*reply, "Status")) != "Success") return {};
  const Json* prizes = Find(*reply, "MonthlyPrizes");
  return prizes && prizes->is_array() ? CashIn(prizes->get_array()) : 0;
}

}  // namespace

std::string MonthlyPrizePanelUI::BuildMessage(const JsonArray& prizes) {
  if (prizes.size() > 1) return "جوایز رقابت ماهانه شما آماده است!";
  int64_t rank = IntOf(Find(prizes[0], "Rank"));
  return fmt::format("شما نفر {} رقابت ماه {} شدید!",
                     rank >= 1 && rank <= 10 ? kRankNames[rank - 1] : std::to_string(rank),
                     MonthOf(TextOf(Find(prizes[0], "Board"))));
}

void MonthlyPrizePanelUI::ShowIfAny(const JsonArray& prizes) {
  if (prizes.empty() || claiming || node.IsVisible()) return;
  if (int64_t cash = CashIn(prizes)) Show(cash, BuildMessage(prizes));
}

void MonthlyPrizePanelUI::Show(int64_t totalCash, std::string_view message) {
  messageText->SetText(message);
  amountText->SetText(Amount(totalCash));
  SetClaimState("دریافت جایزه", true);
  claimButton->SetTap(Bind(this, [this] { OnClaimClicked(); }));
  OpenInTurn(node);
}

void MonthlyPrizePanelUI::SetClaimState(std::string_view label, bool interactable) {
  claimButtonText->SetText(label);
  claimButton->SetInteractable(interactable);
}

void MonthlyPrizePanelUI::OnClaimClicked() {
  if (claiming) return;
  claiming = true;
  SetClaimState("در حال دریافت", false);
  auto answered = [this](const RPCCallBack& result) {
    claiming = false;
    if (auto collected = TryReadCollectedCash(result))
      PlayCollected(*collected);
    else
      SetClaimState("تلاش دوباره", true);
  };
  QuarnServer::EntityManager::Call("Manager>Leaderboard", "CollectMonthlyPrizes", Bind(this, answered),
                                   {FlexData()});
}

void MonthlyPrizePanelUI::PlayCollected(int64_t collected) {
  if (collected > 0 && node.IsVisible()) LetFly(claimButton->node, static_cast<int>(collected), Token::Cash);
  economy::CurrencyManager::Refresh();
  AutoPanelAnimator::ClosePopup(&node);
}

}  // namespace profile
