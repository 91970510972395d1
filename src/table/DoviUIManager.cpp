#include "table/DoviUIManager.h"

#include "card_core/rules/DoviMatchConfig.h"
#include "economy/ProgressManager.h"
#include "platform/device/Preferences.h"
#include "platform/motion/Tween.h"
#include "platform/text/Utf.h"
#include "platform/time/Clock.h"
#include "profile/Friendship.h"
#include "server_client/core/QuarnServer.h"
#include "server_client/services/Friends.h"
#include "table/BiddingUILogic.h"
#include "table/DealAndTurnUILogic.h"
#include "table/MatchResultUILogic.h"
#include "table/ModeUILogic.h"
#include "table/PlayerProfileUILogic.h"
#include "table/ShelemUILogic.h"
#include "table/SystemAndChatUILogic.h"
#include "table/TrumpUILogic.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace table {

namespace Friends = QuarnServer::Friends;

// --- Parts

void TableSeat::SetGolden(bool isPremium) {
  playerName.Show(playerName.plain->Text(), isPremium);
  playerProfileGoldPattern->SetActive(isPremium);
}

void TableSeat::SetAge(std::string_view text) {
  if (!playerAgeText) return;
  playerAgeText->SetText(text);
  plate->SetSize({plate->Size().x, kPlateHeight + (text.empty() ? 0 : kAgeHeight)});
}

void TableSeat::SetHakem(bool isHakem, bool animated) {
  if (crown->IsActive() == isHakem) return;
  CancelTweens(*crown);
  crown->SetScale(1).SetActive(isHakem);
  if (isHakem && animated) Tween(*crown).Scale(1.25f, 0.12f).Ease(Ease::OutQuad).ThereAndBack(1);
}

void TableToast::Show(std::string_view newTitle, std::string_view newText, float seconds) const {
  if (title) title->SetText(newTitle);
  text->SetText(newText);
  CancelTweens(*panel);  // a new one stays its full time
  panel->SetScale(panel->IsActive() ? 1 : 0.85f);
  panel->GetOrAdd<FadeGroup>().SetAlpha(1);
  panel->SetActive(true);
  Tween(*panel).Scale(1, 0.2f).Ease(Ease::OutBack);
  Hide(seconds);
}

bool TableToast::IsShowing(std::string_view ownTitle, std::string_view ownText) const {
  return panel->IsActive() && text->Text() == ownText && (!title || title->Text() == ownTitle);
}

void TableToast::Hide(float delay) const {
  Tween(*panel).Delay(delay).Fade(0, 0.2f).Then([panel = panel] { panel->SetActive(false); });
}

void ModeLine::Show(bool isShown, const std::string& words) const {
  panel->SetActive(isShown);
  if (isShown) text->SetText(PersianDigits(words));
}

// --- The manager

DoviUIManager::DoviUIManager() = default;
DoviUIManager::~DoviUIManager() = default;

void DoviUIManager::OnStart() {
  DoviUIManager& ui = *this;
  DoviGameSession& match = *session;
  match.menuScene = mainMenuSceneName;
  logic.push_back(std::make_unique<UpsideUILogic>(ui, match));
  logic.push_back(std::make_unique<TreasureUILogic>(ui, match, modeLine));
  logic.push_back(std::make_unique<ThunderUILogic>(ui, match, modeLine));
  logic.push_back(std::make_unique<BiddingUILogic>(ui, match, tarneebBids, false));
  logic.push_back(std::make_unique<BiddingUILogic>(ui, match, shelemBids, true));
  logic.push_back(std::make_unique<ShelemKittyUILogic>(ui, match, kitty));
  logic.push_back(std::make_unique<ShelemScoreUILogic>(ui, match, modeLine));
  logic.push_back(std::make_unique<TrumpUILogic>(ui, match, trump));
  logic.push_back(std::make_unique<MatchResultUILogic>(ui, match, result));
  logic.push_back(std::make_unique<PlayerProfileUILogic>(ui, match, person));
  logic.push_back(std::make_unique<DealAndTurnUILogic>(ui, match, score));
  logic.push_back(std::make_unique<SystemAndChatUILogic>(ui, match, giveUp));
  for (auto& part : logic) part->Initialize();
  Listen(leaveButton->onTap, [this] { session->Leave(); });
  Listen(match.OnThrowableReceived, [this](int sender, int target, const std::string& item) {
    HandleThrowableReceived(sender, target, item);
  });
}

void DoviUIManager::OnDestroy() { logic.clear(); }

// --- Who sits where

constexpr char kRobot[] = "ربات";

const SessionMember* DoviUIManager::Member(int playerIndex) const {
  bool isKnown = playerIndex >= 0 && playerIndex < static_cast<int>(session->Members.size());
  return isKnown ? &session->Members[static_cast<size_t>(playerIndex)] : nullptr;
}

bool DoviUIManager::IsReplaced(int playerIndex) const {
  // Who comes back sees the own face. The result shows the people. Nobody plays for who is out.
  if (playerIndex == session->MyPlayerIndex() || session->CurrentPhase() == GamePhase::MatchOver ||
      session->IsZodarGhost(playerIndex))
    return false;
  match::Sitter sitter = session->SitterAt(playerIndex);
  return sitter != match::Sitter::Player && sitter != match::Sitter::Bot;
}

std::string DoviUIManager::GetPlayerNickname(int playerIndex) const {
  if (IsReplaced(playerIndex)) return kRobot;
  std::string name = "P" + std::to_string(playerIndex);
  if (const SessionMember* member = Member(playerIndex))
    name = member->Nickname;
  else if (playerIndex >= 0 && playerIndex < static_cast<int>(session->Players().size()))
    name = session->Players()[static_cast<size_t>(playerIndex)].DisplayName;
  bool isFriendly = Preferences::GetText(DoviMatchConfig::ActiveModePrefKey) == "Friendly";
  return isFriendly && LowerAscii(name).starts_with("player") ? kRobot : name;
}

std::string DoviUIManager::GetPlayerAccountId(int playerIndex) const {
  const SessionMember* member = Member(playerIndex);
  return member ? member->AccountId : "";
}

Picture DoviUIManager::GetPlayerAvatarSprite(int playerIndex) const {
  const SessionMember* member = Member(playerIndex);
  bool isRobot = !member || IsReplaced(playerIndex);
  return isRobot ? AvatarPicture("Avatar24") : AvatarOf(member->Avatar);  // as in the rooms for friends
}

// --- What the table says

void DoviUIManager::ShowActivePlayer(int playerIndex) {
  int active = playerIndex < 0 ? -1 : ToSeatIndex(playerIndex);  // nobody is no seat
  turnTimerUI->SetCurrentPlayer(active);
  GamePhase phase = session->CurrentPhase();
  bool hasPanel = phase != GamePhase::Playing && phase != GamePhase::ZodarPlaying;  // which tells it
  if (turnAboveSheet) turnAboveSheet->SetActive(active == 0 && !hasPanel);
  for (int seat = 0; seat < kSeatCount; ++seat) {
    const TableSeat& place = *seats[static_cast<size_t>(seat)];
    for (auto& sign : {place.turnLight, place.turnFrame}) sign->SetActive(seat == active);
  }
}

void DoviUIManager::ShowToastMessage(std::string_view message) {
  Show(toastMessage, {}, std::string(message), 3);
}
void DoviUIManager::ShowBidToast(std::string_view title, std::string_view message) {
  Show(bidToast, std::string(title), std::string(message), 3);
}
void DoviUIManager::ShowWarningToast(std::string_view message) {
  warningToast.panel->BringToFront();  // it may answer a tap in a popup
  Show(warningToast, {}, std::string(message), 2);
}

void DoviUIManager::Show(const TableToast& toast, std::string title, std::string text, float seconds) {
  if (toast.IsShowing(title, text)) return toast.Show(title, text, seconds);  // longer
  SayInTurn(Utf16Length(title + text), [=] { toast.Show(title, text, seconds); });
}

std::array<Ref<Node>, 4> DoviUIManager::WhatIsSaid() const {
  return {toastMessage.panel, bidToast.panel, warningToast.panel, seats[2]->chatBubble->node};
}

bool DoviUIManager::IsSayingSomething() const {
  return !unsaid.empty() || std::ranges::any_of(WhatIsSaid(), [](auto& words) { return words->IsActive(); });
}

void DoviUIManager::SayInTurn(size_t letters, std::function<void()> say) {
  unsaid.push_back({letters, Clock::Time(), std::move(say)});
  SayNext();
}

void DoviUIManager::SayNext() {
  constexpr double kGlance = 0.5, kLetter = 0.04, kOutdated = 3;
  double now = Clock::Time();
  // The result lies there, or what was to be said is long over.
  if (session->CurrentPhase() == GamePhase::MatchOver || session->IsCatchingUp()) unsaid.clear();
  if (unsaid.empty() || now < readAt) return;
  // Where much came at once, the last of it still counts.
  while (unsaid.size() > 1 && now > unsaid.front().since + kOutdated) unsaid.pop_front();
  Sentence next = std::move(unsaid.front());
  unsaid.pop_front();
  readAt = now + kGlance + kLetter * static_cast<double>(next.letters);
  for (auto& words : WhatIsSaid()) words->SetActive(false);
  next.say();
}

void DoviUIManager::AfterLanding(std::function<void()> tell) { Run(TellAfterLanding(std::move(tell))); }

Routine DoviUIManager::TellAfterLanding(std::function<void()> tell) {
  do co_await NextFrame();  // the card may be thrown only now
  while (dealAnimator->SecondsUntilLanded() > 0);
  if (!session->IsCatchingUp()) tell();
}

void DoviUIManager::PlayCutEffectForPlayer(int playerIndex) {
  TableSeat& seat = SeatOf(playerIndex);
  for (auto& effect : {seat.playerCutSmokeEffect, seat.playerCutEffect}) {
    effect->node.SetActive(true);
    effect->PlayFromStart();
  }
}

void DoviUIManager::HandleThrowableReceived(int senderPlayerIndex, int targetPlayerIndex,
                                            const std::string& itemId) {
  // What flew while the player was away has landed long ago.
  const ThrowableItem* item = ThrowableDatabase::GetItem(itemId);
  if (item && !session->IsCatchingUp())
    throwableAnimator->PlayThrowAnimation(ToSeatIndex(senderPlayerIndex), ToSeatIndex(targetPlayerIndex),
                                          *item);
}

// --- Somebody asks for friendship

void DoviUIManager::HandleIncomingFriendRequest() {
  auto onRequests = [this](const Friends::SearchResult& result) {
    if (result.Items.empty()) return;
    const auto& sender = result.Items[0].Info;
    std::string name = sender.Nickname;
    for (const SessionMember& member : session->Members)
      if (member.AccountId == sender.AccountId && !member.Nickname.empty()) name = member.Nickname;
    ShowIncomingFriendRequest(sender.AccountId, name.empty() ? "یک بازیکن" : name);
  };
  Friends::GetInBoxFriendRequests(Bind(this, onRequests), 1, 10);
}

void DoviUIManager::ShowIncomingFriendRequest(const std::string& senderAccountId,
                                              std::string_view senderName) {
  friendRequest.text->SetText(InWords(senderName) + " می‌خواهد با شما دوست شود.");
  auto answer = [&](Button& button, profile::Friendship step, const char* done) {
    button.SetTap(Bind(this, [this, step, senderAccountId, done] {
      AutoPanelAnimator::ClosePopup(friendRequest.panel);
      profile::Change(step, senderAccountId, Bind(this, [this, done](bool isDone) {
                        if (isDone) ShowToastMessage(done);
                      }));
    }));
  };
  answer(*friendRequest.accept, profile::Friendship::Accept, "درخواست دوستی قبول شد");
  answer(*friendRequest.decline, profile::Friendship::Reject, "درخواست دوستی رد شد");
  AutoPanelAnimator::ArrivePopup(friendRequest.panel);
}

void DoviUIManager::OnFrame() {
  SayNext();
  // Where the link or the match's state is missing for long, players are told; the panel never flickers.
  constexpr float kPatience = 1.25f, kStays = 1, kHopeless = 20, kLongestFrame = 0.25f;
  // Nobody has waited while the app was in the background: whoever is back soon finds the table as it is.
  float step = std::min(Clock::UnscaledDeltaTime(), kLongestFrame);
  stalledSeconds = session->IsCatchingUp() || session->IsServerSilent() ? stalledSeconds + step : 0;
  bool isLinked = session->IsSandboxMode() || session->Link->IsOnline();
  // Without a link others lead away from the table.
  if (isLinked && stalledSeconds >= kHopeless) wayOut->SetActive(true);
  if (!isLinked || stalledSeconds >= kPatience) {
    reconnectHideCooldown = kStays;
    if (reconnectingPanel->IsActive()) return;
    reconnectingPanel->BringToFront();
    reconnectingPanel->SetActive(true);
  } else if (reconnectHideCooldown > 0 && (reconnectHideCooldown -= step) <= 0) {
    reconnectingPanel->SetActive(false);
    wayOut->SetActive(false);
  }
}

}  // namespace table
