#include "table/PlayerProfileUILogic.h"

#include "economy/ProgressManager.h"
#include "platform/text/TextBlock.h"
#include "profile/ProfilePanelUI.h"
#include "server_client/core/News.h"
#include "server_client/core/QuarnServer.h"
#include "server_client/services/Friends.h"
#include "table/ThrowablePanelUI.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace table {
namespace {

// {"success", "user": {"day_old", "profile": {"ZiviveRaru": {"IsPremium"}}}}
void ShowAge(TableSeat& seat, const JsonObject& answer) {
  static const JsonObject kNone;
  auto object = [](const JsonObject& in, std::string_view key) -> const JsonObject& {
    const Json* found = Find(in, key);
    return found && found->is_object() ? found->get_object() : kNone;
  };
  const JsonObject& user = object(answer, "user");
  seat.SetGolden(IntOf(Find(object(object(user, "profile"), "ZiviveRaru"), "IsPremium")) == 1);
  int days = Int32Of(Find(user, "day_old"), 1);
  seat.SetAge(user.empty() ? "" : PlayerProfileUILogic::GetFormattedAgeText(days));
}

}  // namespace

void PlayerProfileUILogic::Initialize() {
  parts.question->SetActive(false);
  for (int seat = 1; seat < kSeatCount; ++seat)
    Listen(ui.seats[static_cast<size_t>(seat)]->face->onTap, [this, seat] { OnAvatarClicked(seat); });
  Listen(parts.profile->onTap, [this] {
    parts.panel->ClosePanel();
    profile::OpenProfile(ui.GetPlayerAccountId(shown));
  });
  Listen(parts.befriend->onTap, [this] {
    parts.panel->ClosePanel();
    // Whoever sat down there is asked, also where a robot plays meanwhile.
    std::string name = ui.IsReplaced(shown) ? ui.Member(shown)->Nickname : ui.GetPlayerNickname(shown);
    parts.questionText->SetText("برای " + InWords(name) + " درخواست دوستی بفرستید؟");
    AutoPanelAnimator::OpenPopup(parts.question);
  });
  Listen(parts.cancel->onTap, [this] { AutoPanelAnimator::ClosePopup(parts.question); });
  Listen(parts.confirm->onTap, [this] {
    AutoPanelAnimator::ClosePopup(parts.question);
    ExecuteSendFriendRequest();
  });
  Listen(session.OnSitterChanged, [this](int player, Sitter) { HandleSitterChanged(player); });
  Listen(OnNews(), [this](News news) {
    bool isDressed = !ui.seats[0]->playerName.plain->Text().empty();
    if (isDressed && Touch(news, News::Own))
      ui.seats[0]->SetGolden(QuarnServer::ProfileFlexData()["ZiviveRaru"]["IsPremium"].asInt() == 1);
  });
  ui.Run(SetupSeats());
}

Routine PlayerProfileUILogic::SetupSeats() {
  // Once the match has begun nobody else comes: bots take the seats that are left.
  while (session.MyPlayerIndex() < 0 || (session.Members.size() < kSeatCount && !session.HasSessionStarted()))
    co_await NextFrame();
  for (int player = 0; player < kSeatCount; ++player) {
    ShowPlayer(player);
    wasReplaced[static_cast<size_t>(player)] = ui.IsReplaced(player);
  }
  co_await Seconds(1);
  for (int player = 0; player < kSeatCount; ++player) FetchAge(player);
}

void PlayerProfileUILogic::ShowPlayer(int player) {
  TableSeat& place = ui.SeatOf(player);
  bool isRobot = ui.IsReplaced(player);
  place.playerName.Show(ui.GetPlayerNickname(player), place.playerProfileGoldPattern->IsActive() && !isRobot);
  place.playerAvatarImage->SetPicture(ui.GetPlayerAvatarSprite(player));
  const SessionMember* member = ui.Member(player);
  int xp = member ? member->Avatar["Stats"]["XP"].asInt() : 0;
  place.playerLevelText->SetText(Shown(xp > 0 ? economy::ProgressManager::GetLevelFromTotalXP(xp) : 1));
  place.playerLevelText->node.Parent()->SetActive(!isRobot);
}

void PlayerProfileUILogic::HandleSitterChanged(int player) {
  if (ui.seats[0]->playerName.plain->Text().empty()) return;  // the seats aren't dressed yet
  ShowPlayer(player);
  FetchAge(player);
  ui.Run(TellWhoPlays(player));
}

// Bids and warnings go first. Whoever is back by then wasn't missed.
Routine PlayerProfileUILogic::TellWhoPlays(int player) {
  // Who returns once the seat is lost gives up within 3 s: "is back" would be wrong.
  co_await Seconds(ui.IsReplaced(player) ? 1 : 3);
  while (ui.IsSayingSomething()) co_await NextFrame();
  bool isReplaced = ui.IsReplaced(player);
  if (std::exchange(wasReplaced[static_cast<size_t>(player)], isReplaced) == isReplaced) co_return;
  if (session.IsCatchingUp() || (!isReplaced && session.IsZodarGhost(player))) co_return;
  ui.ShowToastMessage(InWords(ui.Member(player)->Nickname) +
                      (isReplaced ? " رفت؛ ربات به‌جایش بازی می‌کند" : " برگشت"));
}

void PlayerProfileUILogic::OnAvatarClicked(int seat) {
  shown = ui.ToPlayerIndex(seat);
  if (session.MyPlayerIndex() < 0 || !ui.Member(shown)) return;  // nobody sits there
  parts.profile->SetInteractable(!ui.GetPlayerAccountId(shown).empty());  // else there is none
  parts.befriend->SetInteractable(IsStranger(shown));
  parts.panel->OpenPanel(seat);
}

// --- Friends

bool PlayerProfileUILogic::IsStranger(int player) const {
  auto& friends = QuarnServer::Friends::Members();
  return !wasAsked[static_cast<size_t>(player)] &&
         std::none_of(friends.begin(), friends.end(),
                      [&](auto& known) { return known.Info.AccountId == ui.GetPlayerAccountId(player); });
}

void PlayerProfileUILogic::ExecuteSendFriendRequest() {
  wasAsked[static_cast<size_t>(shown)] = true;
  std::string account = ui.GetPlayerAccountId(shown);
  if (account.empty()) return EndFriendRequest(shown, true);  // a bot, who must not be known as one
  using QuarnServer::Friends::Result;
  QuarnServer::Friends::SendFriendRequest(account, Bind(this, [this, player = shown](const Result& result) {
                                            EndFriendRequest(player,
                                                             result.status == Result::Status::Successful);
                                          }));
}

void PlayerProfileUILogic::EndFriendRequest(int player, bool succeeded) {
  wasAsked[static_cast<size_t>(player)] = succeeded;
  ui.ShowToastMessage(succeeded ? "درخواست دوستی با موفقیت ارسال شد" : "خطا در ارسال درخواست!");
}

// --- For how long they have played

void PlayerProfileUILogic::FetchAge(int player) {
  TableSeat& place = ui.SeatOf(player);
  std::string accountId = ui.GetPlayerAccountId(player);
  place.SetGolden(false);
  if (ui.IsReplaced(player)) return place.SetAge(ui.Member(player)->Nickname);  // whose it is
  place.SetAge(accountId.empty() ? "" : "...");
  if (accountId.empty()) return;
  // Whoever has left by then is not the one that is shown.
  auto onProfile = [this, player](const RPCCallBack& reply) {
    if (!ui.IsReplaced(player)) ShowAge(ui.SeatOf(player), ParseJsonObject(reply.Value));
  };
  if (!session.Link->Call("Profile", "Get", {accountId}, Bind(this, onProfile), kShortPatience))
    ShowAge(place, {});
}

std::string PlayerProfileUILogic::GetFormattedAgeText(int totalDays) {
  auto rounded = [&](double days) { return static_cast<int>(std::nearbyint(totalDays / days)); };
  if (totalDays >= 365) return Shown(rounded(365)) + " سال";
  int months = std::max(rounded(30), 1);
  return months > 11 ? Shown(1) + " سال" : Shown(months) + " ماه";
}

}  // namespace table
