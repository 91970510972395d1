#include "shell/menu/FriendlyMatchUIManager.h"

#include <fmt/format.h>

#include "economy/ProgressManager.h"
#include "platform/Log.h"
#include "platform/motion/Tween.h"
#include "platform/text/Utf.h"
#include "server_client/core/QuarnServer.h"
#include "shell/menu/FooterMenu.h"
#include "shell/menu/MainMenuButtons.h"
#include "social/ChatRoomUI.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Say.h"
#include "ui_kit/localization/Localization.h"

namespace shell {
namespace {

using server_client::RPCCallBack;
namespace QuarnServer = server_client::QuarnServer;

constexpr int kFreeRooms = 5;
constexpr size_t kCodeLength = 4;
constexpr char kNeedsPremium[] = "میز رایگان باقی نمانده است؛ اشتراک طلایی لازم است.";

// None where the answer was lost or can't be read; without a code where the room is closed.
std::optional<FriendlyRoom> ReadRoom(const RPCCallBack& answer, const std::string& code) {
  JsonObject json = ParseJsonObject(answer.Value);
  auto isOpen = TryBool(Find(json, "success"));
  if (!answer.Success || !isOpen) return std::nullopt;
  return FriendlyRoom{*isOpen ? code : "", Int32Of(Find(json, "handsCount"), FriendlyRoom::kUsualHands),
                      TextOf(Find(json, "host"))};
}

bool IsPremium() { return QuarnServer::ProfileFlexData()["ZiviveRaru"]["IsPremium"].asInt() > 0; }
int FreeRoomsCreated() { return QuarnServer::ClientFlexData()["FriendlyRoom"]["FreeRoomsCreated"].asInt(); }

MainMenuButtons* Home() {
  auto* menu = FooterMenu::Instance.Get();
  return menu ? menu->mainMenuButtons.Get() : nullptr;
}

}  // namespace

void FriendlyMatchUIManager::OnCreate() { Instance = this; }

void FriendlyMatchUIManager::OnStart() {
  resumeRoomPanel->SetActive(false);
  if (auto* home = Home()) Listen(home->privateTableButton->onTap, [this] { ShowPage(); });
  Listen(createButton->onTap, [this] { CreateRoom(createButton, lobby->ChosenHands()); });
  Listen(joinButton->onTap, [this] { Join(std::string(Trim(joinCodeInput->Text()))); });
  Listen(resumeRoomButton->onTap, [this] { OnResumeRoomClicked(); });
  Listen(clearResumeButton->onTap, [this] { ClearActiveRoom(); });
  Listen(lobby->onLeft, [this](bool mayReturn, std::string_view why) {
    if (!mayReturn) ClearActiveRoom();
    CloseFriendlyMenu();
    if (!why.empty()) ShowChatActionNotice(why);
  });
}

// --- The page to create or join

void FriendlyMatchUIManager::OpenFriendlyMenu() {
  if (auto* home = Home()) home->OnPrivateTableClicked();
  ShowPage();
}

void FriendlyMatchUIManager::CloseFriendlyMenu() {
  lobby->Close();
  if (auto* home = Home(); home && home->IsSubPanelOpen()) home->OnBackClicked();
}

void FriendlyMatchUIManager::ShowPage() {
  joinCodeInput->SetText("");
  UpdateFreeRoomsDisplay();
  CheckForActiveRoom();
}

void FriendlyMatchUIManager::UpdateFreeRoomsDisplay() {
  int left = std::max(kFreeRooms - FreeRoomsCreated(), 0);
  freeRoomsCountText->SetText(
      IsPremium() ? "" : fmt::format("میزهای رایگان باقی‌مانده: {}", left));
}

Task<RPCCallBack> FriendlyMatchUIManager::Call(const char* procedure, server_client::Arguments arguments,
                                               Ref<Button> asker) {
  if (asker) asker->SetInteractable(false);
  Completion<RPCCallBack> answer;
  QuarnServer::EntityManager::Call(
      FriendlyRoom::kServer, procedure, Bind(this, [answer](const RPCCallBack& got) { answer.Set(got); }),
      arguments, asker ? server_client::kShortPatience : server_client::kLongPatience);
  RPCCallBack result = co_await answer;
  if (asker) asker->SetInteractable(true);
  co_return result;
}

// --- The room that the player may return to

Task<> FriendlyMatchUIManager::CheckForActiveRoom() {
  int asked = visit;
  RPCCallBack answer = co_await Call("GetActiveRoomCode");
  if (asked != visit) co_return;
  if (!answer.Success) co_return Log::Error("خطا در دریافت کد میز از سرور: " + answer.Error);
  JsonObject json = ParseJsonObject(answer.Value);
  if (!BoolOf(Find(json, "success"))) co_return;
  std::string code = lastActiveRoomCode = TextOf(Find(json, "roomCode"));
  if (auto isHost = TryBool(Find(json, "isHost"))) isHostActiveRoom = *isHost;
  if (code.empty()) co_return resumeRoomPanel->SetActive(false);

  auto room = ReadRoom(co_await Call("ValidateRoomCode", {code}), code);
  if (!room || asked != visit) co_return;
  if (room->code.empty()) {
    isHostActiveRoom = false;  // nothing is left to take along
    co_return ClearActiveRoom();
  }
  resumeRoomPanel->SetActive(true);
  resumeRoomCodeText->SetText("کد میز: " + code);
}

Task<> FriendlyMatchUIManager::OnResumeRoomClicked() {
  std::string code = lastActiveRoomCode;
  if (code.empty()) co_return;
  auto room = ReadRoom(co_await Call("ValidateRoomCode", {code}, resumeRoomButton), code);
  if (!room || code != lastActiveRoomCode) co_return;
  room->isOwn = isHostActiveRoom;
  room->code.empty() ? ClearActiveRoom() : Enter(*room);
}

// The creator takes the room along; the others only forget it.
void FriendlyMatchUIManager::ClearActiveRoom() {
  ++visit;
  if (isHostActiveRoom && !lastActiveRoomCode.empty())
    Call("DestroyRoom", {lastActiveRoomCode});
  else
    Call("ClearActiveRoomCode");
  lastActiveRoomCode.clear();
  isHostActiveRoom = false;
  resumeRoomPanel->SetActive(false);
}

void FriendlyMatchUIManager::Enter(const FriendlyRoom& room) {
  if (networkManager->IsMatching()) return;
  ++visit;
  lastActiveRoomCode = room.code;
  isHostActiveRoom = room.isOwn;
  resumeRoomPanel->SetActive(false);
  lobby->Enter(room);
}

// --- Creating

Task<> FriendlyMatchUIManager::CreateRoom(Ref<Button> asker, int hands,
                                          Callback<const std::string&> publishInvite, Callback<> completed) {
  if (creatingRoom) co_return completed();
  if (std::string refusal = WhyNoRoom(); !refusal.empty()) {
    Refuse(refusal);
    co_return completed();
  }
  creatingRoom = true;
  std::string before = lastActiveRoomCode;
  RPCCallBack answer = co_await Call("GenerateRoomCode", {hands}, asker);
  std::string code = answer.Success ? ReadNewRoom(answer) : co_await FindLostRoom(asker, before);
  if (!code.empty()) {
    Enter({code, hands, QuarnServer::AccountId(), true});
    if (publishInvite) Invite(code, publishInvite);  // what became of it can be read above the room
  }
  UpdateFreeRoomsDisplay();
  creatingRoom = false;
  completed();
}

std::string FriendlyMatchUIManager::WhyNoRoom() const {
  if (QuarnServer::IsConnected() && !IsPremium() && FreeRoomsCreated() >= kFreeRooms) return kNeedsPremium;
  if (economy::ProgressManager::CurrentLevel() < requiredLevel)
    return fmt::format("ساخت میز دوستانه در سطح {} باز می‌شود.", requiredLevel);
  if (!QuarnServer::IsConnected() || !networkManager || networkManager->IsMatching())
    return "برای ساخت میز به سرور متصل باشید و ابتدا از میز فعلی خارج شوید.";
  bool hasRooms = QuarnServer::EntityManager::GetEntity("FriendlyMatch", "Manager") != nullptr;
  return hasRooms ? "" : "ارتباط با بخش بازی دوستانه برقرار نشد.";
}

void FriendlyMatchUIManager::Refuse(const std::string& why) {
  if (why != kNeedsPremium || !ziviveRaruPanel) return ShowChatActionNotice(why);
  AutoPanelAnimator::OpenPopup(ziviveRaruPanel);
  Say(why);
}

std::string FriendlyMatchUIManager::ReadNewRoom(const RPCCallBack& answer) {
  JsonObject json = ParseJsonObject(answer.Value);
  auto success = TryBool(Find(json, "success"));
  std::string code = TextOf(Find(json, "roomCode"));
  if (success == true && !code.empty()) return code;
  if (!success) Log::Error("[FriendlyMatch] The answer to a new room can't be read.");
  bool needsPremium = TextOf(Find(json, "error")) == "PremiumRequired";
  Refuse(!success       ? "پاسخ ساخت میز قابل پردازش نبود؛ پیش از تکرار، میز فعال را بررسی کنید."
         : *success     ? "کد میز از سرور دریافت نشد."
         : needsPremium ? kNeedsPremium
                        : "ساخت میز انجام نشد.");
  return "";
}

// Only the answer may have been lost: the server knows which room is the player's.
Task<std::string> FriendlyMatchUIManager::FindLostRoom(Ref<Button> asker, std::string before) {
  JsonObject json = ParseJsonObject((co_await Call("GetActiveRoomCode", {}, asker)).Value);
  std::string code = TextOf(Find(json, "roomCode"));
  if (!code.empty() && code != before && BoolOf(Find(json, "isHost"))) co_return code;
  ShowChatActionNotice("ساخت میز انجام نشد؛ اتصال را بررسی کنید.");
  co_return "";
}

void FriendlyMatchUIManager::Invite(const std::string& code, const Callback<const std::string&>& publish) {
  try {
    publish(code);
  } catch (const std::exception& error) {
    Log::Error(std::string("[FriendlyMatch] The invitation could not be posted: ") + error.what());
    ShowChatActionNotice("دعوت ارسال نشد. کد میز: " + code);
  }
  if (auto& chat = social::ChatRoomUI::Instance) chat->HideForFriendlyRoom();
  if (FooterMenu::Instance) FooterMenu::Instance->OpenTab(FooterMenu::kHome);
}

void FriendlyMatchUIManager::ShowChatActionNotice(std::string_view message) {
  lockedTitleText->SetText("بازی دوستانه");
  lockedStatusText->SetText(message);
  AutoPanelAnimator::OpenPopup(lockedWarningPanel);
}

// --- Joining

void FriendlyMatchUIManager::JoinFromInvite(const std::string& code) {
  if (auto& chat = social::ChatRoomUI::Instance) chat->CloseChatUI();
  if (FooterMenu::Instance) FooterMenu::Instance->OpenTab(FooterMenu::kHome);
  if (networkManager->IsMatching()) {  // in a room, which now shows again
    if (code != lastActiveRoomCode) ShowChatActionNotice("ابتدا از میز فعلی خارج شوید.");
    return;
  }
  OpenFriendlyMenu();
  joinCodeInput->SetText(code);
  Join(code, true);
}

Task<> FriendlyMatchUIManager::Join(std::string code, bool isInvited) {
  if (Utf16Length(code) != kCodeLength) co_return;
  RPCCallBack answer = co_await Call("ValidateRoomCode", {code}, joinButton);
  auto room = ReadRoom(answer, code);
  if (room && room->code.empty() && isInvited) {
    joinCodeInput->SetText("");
    bool hasBegun = TextOf(Find(ParseJsonObject(answer.Value), "error")) == "Begun";
    co_return ShowChatActionNotice(
        hasBegun ? "بازی این میز شروع شده است. بعد از بازی دوباره سر بزنید."
                 : "این میز بسته شده یا بازی‌اش شروع شده است.");
  }
  if (!room || room->code.empty()) {
    // Keyboards begin with small letters and may have Persian digits, codes have neither.
    std::string plain = UpperAscii(Localization::FormatDigits(code, DigitStyle::Latin));
    if (room && plain != code) co_return co_await Join(plain);
    Tween(joinCodeInput->node).Shake(14, 0.4f);
    co_return;
  }
  // At a table by now, or gone elsewhere.
  if (networkManager->IsMatching() || !joinButton->node.IsVisible()) co_return;
  room->isOwn = isHostActiveRoom && code == lastActiveRoomCode;
  if (!room->isOwn) Call("SaveActiveRoomCode", {code, false});
  Enter(*room);
}

}  // namespace shell
