#include "social/MatchVoiceController.h"

#include <fmt/format.h>

#include "economy/CurrencyManager.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "match/DoviGameSession.h"
#include "platform/Log.h"
#include "platform/objects/Frame.h"
#include "platform/text/TextBlock.h"
#include "platform/time/Clock.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/QuarnServer.h"
#include "social/ChatRoomUI.h"
#include "social/VoiceChatManager.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Say.h"

namespace social {
namespace {

VoiceChatManager* Voice() { return VoiceChatManager::Instance; }

std::string RoomOf(const std::string& match) {
  return "voice_match_" + (match.starts_with("match_") ? match.substr(6) : match);
}

bool IsChatOpen() {
  auto& chats = ChatRoomUI::Instance;
  return chats && chats->IsMatchChatOpen();
}

constexpr ManagerTexts kTexts{.noEntityLog = "Server Entity not found for Voice Chat Payment!",
                              .parseLog = "JSON Parse Error: "};

}  // namespace

void MatchVoiceController::OnCreate() {
  Instance = *this;
  Listen(sceneBtnJoinVoice->onTap, [this] { Join(); });
  for (Controls& own : controls) {
    Listen(own.leave->onTap, [] {
      if (Voice()) Voice()->Disconnect();
    });
    Listen(own.toggleMic->onTap, [] {
      if (Voice()) Voice()->ToggleMicrophone(!Voice()->IsMuted());
    });
  }
  Listen(btnPayCoin->onTap, [this] { Pay(); });
  Listen(btnCancelPay->onTap, [this] { SafeDisconnectAndLeave(); });
  UpdateScreen();
}

void MatchVoiceController::OnStart() {
  if (!Voice()) return;
  Listen(Voice()->OnStateChanged, [this](auto) { StateChanged(); });
  Listen(Voice()->OnMicrophoneMuted, [this](bool) { UpdateScreen(); });
}

void MatchVoiceController::OnDestroy() {
  if (Voice() && !Voice()->IsGameplayVoice) Voice()->LeaveUnseen();
}

void MatchVoiceController::SetupMatchVoice(const std::string& sessionId) {
  matchVoiceRoomId = RoomOf(sessionId);
  hasPaid = false;
  payer.clear();
  UpdateScreen();
}

void MatchVoiceController::Offer(const std::string& match) {
  if (matchVoiceRoomId == RoomOf(match)) return;
  if (Voice() && !Voice()->IsGameplayVoice) Voice()->LeaveUnseen();
  SetupMatchVoice(match);
}

void MatchVoiceController::ActivateVoiceChatInScene(const std::string& roomId) {
  if (IsChatOpen()) Offer(roomId);
}

void MatchVoiceController::RegisterChatInviteUI(Node& invitePanel, Button& joinButton,
                                                const std::string& roomId) {
  chatInvitePanel = invitePanel;
  chatBtnJoin = joinButton;
  joinButton.SetTap(Bind(this, [this] { Join(); }));
  Offer(roomId);
  UpdateScreen();
}

void MatchVoiceController::JoinFromChatInvite(const std::string& matchId) {
  ActivateVoiceChatInScene(matchId);
  Join();
}

void MatchVoiceController::Join() {
  if (!Voice() || matchVoiceRoomId.empty() || !IsChatOpen()) return;
  OfferJoining(false);
  Voice()->ConnectToRoom(matchVoiceRoomId);
}

void MatchVoiceController::OfferJoining(bool on) {
  for (auto& button : {sceneBtnJoinVoice, chatBtnJoin})
    if (button) button->SetInteractable(on);
}

void MatchVoiceController::UpdateScreen() {
  for (auto& panel : {sceneVoiceInvitePanel, chatInvitePanel})
    if (panel) panel->SetActive(!isVoiceConnected && !matchVoiceRoomId.empty());
  OfferJoining(!isVoiceConnected);
  TextOf(*btnPayCoin).SetText(std::to_string(coinCost));
  for (Controls& own : controls) {
    own.panel->SetActive(isVoiceConnected);
    own.micIcon->SetPicture(Picture::Load(VoiceChatManager::MicrophoneSign()));
  }
  invitation->SetText(!hasPaid        ? "یک دقیقه رایگان"
                      : payer.empty() ? "۵ دقیقه، مهمان شما"
                                      : "۵ دقیقه، مهمان " + IsolateName(payer));
}

void MatchVoiceController::StateChanged() {
  if (Voice()->IsGameplayVoice) return;  // the Zodar table's own talk
  bool isConnecting = Voice()->CurrentState() == VoiceConnectionState::ConnectingToQuarn ||
                      Voice()->CurrentState() == VoiceConnectionState::ConnectingToLiveKit;
  if (std::exchange(isVoiceConnected, Voice()->IsConnected()) != isVoiceConnected) {
    for (auto& panel : hiddenWhileTalking) panel->SetActive(!isVoiceConnected);
    if (isVoiceConnected) StartCountdown();
  }
  UpdateScreen();
  if (isConnecting) OfferJoining(false);
}

// --- The time that is left

void MatchVoiceController::StartCountdown() {
  endTime = Clock::Time() + (hasPaid ? extendedTimeSeconds : freeTimeSeconds);
  hasWarned = false;
}

void MatchVoiceController::OnFrame() {
  if (isLeaving || !isVoiceConnected) return;
  double left = endTime - Clock::Time();
  // The talk may last a little longer while the payment for more time has no answer yet.
  constexpr double kPaymentPatience = 10;
  if (left <= (isPaying ? -kPaymentPatience : 0)) {
    Say("وقت گفت‌وگوی صوتی تمام شد");
    return SafeDisconnectAndLeave();
  }
  auto seconds = static_cast<int>(std::max(left, 0.0));
  bool isLate = left <= warningTimeSeconds;
  for (Controls& own : controls) {
    own.timer->SetText(fmt::format("{:02}:{:02}", seconds / 60, seconds % 60));
    own.timer->SetTextColor(isLate ? Color{1, 0.35f, 0.35f} : Color{1, 1, 1});
  }
  if (!isLate) return;
  if (hasPaid) {
    if (!std::exchange(hasWarned, true))
      Say("گفت‌وگوی صوتی تا چند لحظهٔ دیگر تمام می‌شود");
    return;
  }
  paywallWarningText->SetText(fmt::format(
      "تنها {} ثانیه تا پایان گفت‌وگوی صوتی باقی‌ست!\nبا پرداخت {} سکه، ۵ دقیقه تمدید کنید.",
      seconds, coinCost));
  if (!std::exchange(hasWarned, true)) AutoPanelAnimator::ArrivePopup(paywallPanel);
}

void MatchVoiceController::Pay() {
  isPaying = true;
  btnPayCoin->SetInteractable(false);
  auto answered = [this](const RPCCallBack& result) {
    ManagerReply reply = ReadReply(result, kTexts);
    isPaying = false;
    btnPayCoin->SetInteractable(true);
    if (reply.succeeded)
      Paid(TextOf(Find(reply.json, "PaidBy")));
    else if (!reply.isLost)
      PaymentFailed();
  };
  QuarnServer::EntityManager::Call(entityGroup + ">" + entityName, "PayForVoiceChat", Bind(this, answered),
                                   {Tree({})});
}

// `other`: somebody else has paid just before; then the server took nothing from this player.
void MatchVoiceController::Paid(const std::string& other) {
  economy::CurrencyManager::Refresh();
  ApplyGlobalExtension(other);
  auto* session = Scenes::Find<match::DoviGameSession>();
  if (session && other.empty()) session->RequestExtendVoiceChatGlobal();
  if (!Voice() || isLeaving) return;
  if (!isVoiceConnected)
    Voice()->ConnectToRoom(matchVoiceRoomId);  // PaymentFailed() has left the room
  else if (Voice()->IsMuted())
    Voice()->ToggleMicrophone(false);
}

void MatchVoiceController::PaymentFailed() {
  AutoPanelAnimator::ClosePopup(paywallPanel);
  if (auto& shortage = economy::NotEnoughCurrencyManager::Instance)
    shortage->HandleCoinShortage(coinCost, Bind(this, [this](int32_t cash) { PayWithCash(cash); }), {});
  if (!Voice()) return;
  Voice()->Disconnect();
  Say("پرداخت انجام نشد و گفت‌وگو تمام شد");
}

void MatchVoiceController::PayWithCash(int32_t cash) {
  economy::CurrencyManager::ExchangeCashForCoin(
      cash, Bind(this, [this] { Pay(); }),
      [](const std::string& error) { Log::Error("[MatchVoice] No coins for notes: " + error); });
}

void MatchVoiceController::ApplyGlobalExtension(const std::string& newPayer) {
  payer = newPayer;
  if (!std::exchange(hasPaid, true))
    Say(payer.empty()
            ? "۵ دقیقهٔ دیگر برای همه باز شد"
            : IsolateName(payer) + " گفت‌وگو را ۵ دقیقه برای همه باز کرد");
  AutoPanelAnimator::ClosePopup(paywallPanel);
  if (isVoiceConnected) StartCountdown();
  UpdateScreen();
}

void MatchVoiceController::SafeDisconnectAndLeave() {
  if (!std::exchange(isLeaving, true)) Run(Leave());
}

Routine MatchVoiceController::Leave() {
  paywallPanel->SetActive(false);
  if (Voice() && Voice()->CurrentState() != VoiceConnectionState::Disconnected) {
    Voice()->Disconnect();
    co_await RealSeconds(0.5);
  }
  Scenes::Load("Menu");
}

}  // namespace social
