#include "shell/menu/FriendlyMatchUIManager.h"

#include <fmt/format.h>

#include "economy/ProgressManager.h"
#include "platform/Log.h"
#include "platform/device/Preferences.h"
#include "platform/input/Input.h"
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
constexpr char kBusy[] = "برای ساخت میز به سرور متصل باشید و ابتدا از میز فعلی خارج شوید.";
constexpr char kNoAnswer[] = "ساخت میز انجام نشد؛ اتصال را بررسی کنید.";
constexpr char kWayBack[] = "میز دوستانه باز است. از «میز خصوصی» وارد شوید.";
constexpr char kIsClosed[] =
    "میز دوستانه بسته شده یا بازی‌اش شروع شده است.";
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

// Set in a room: whoever was taken from it, or closed the app, hears in the next menu if it is still open.
constexpr char kWasInRoom[] = "WasInFriendlyRoom";

// Neither gone nor going.
bool IsOpen(const Node& node) { return node.IsVisible() && Input::IsInteractable(node); }

// The tab, and where messages can be written: the clan's chat stays open beside the screen.
std::pair<int, std::vector<Ref<Node>>> OpenChats() {
  std::pair<int, std::vector<Ref<Node>>> open;
  if (FooterMenu::Instance) open.first = FooterMenu::Instance->CurrentTab();
  for (auto& composer : Scenes::Root().GetAllInChildren<social::ChatComposerView>(false))
    if (IsOpen(composer->node)) open.second.push_back(composer->node);
  return open;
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
  if (Preferences::Has(kWasInRoom)) TellOfLastRoom();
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

Task<bool> FriendlyMatchUIManager::CheckForActiveRoom(Ref<Button> asker) {
  int asked = visit;
  RPCCallBack answer = co_await Call("GetActiveRoomCode", {}, asker);
  if (!answer.Success) {
    Log::Error("خطا در دریافت کد میز از سرور: " + answer.Error);
    co_return false;
  }
  JsonObject json = ParseJsonObject(answer.Value);
  std::string code = BoolOf(Find(json, "success")) ? TextOf(Find(json, "roomCode")) : "";
  std::optional<FriendlyRoom> room = FriendlyRoom();
  if (!code.empty()) room = ReadRoom(co_await Call("ValidateRoomCode", {code}, asker), code);
  if (asked != visit) co_return true;  // the player has entered or left one: `lastRoom` is newer
  if (!room) co_return false;
  bool isOpen = !room->code.empty();
  if (!isOpen && !code.empty()) Call("ClearActiveRoomCode");
  room->isOwn = isOpen && BoolOf(Find(json, "isHost"), lastRoom.isOwn && code == lastRoom.code);
  Offer(*room);
  co_return true;
}

void FriendlyMatchUIManager::Offer(const FriendlyRoom& room) {
  lastRoom = room;
  resumeRoomPanel->SetActive(!room.code.empty());
  resumeRoomCodeText->SetText("کد میز: " + room.code);
}

Task<> FriendlyMatchUIManager::TellOfLastRoom() {
  if (!co_await CheckForActiveRoom() || networkManager->IsMatching()) co_return;  // the next menu will
  Preferences::Delete(kWasInRoom);
  if (!lastRoom.code.empty()) Say(kWayBack);
}

Task<> FriendlyMatchUIManager::OnResumeRoomClicked() {
  int asked = visit;
  if (!co_await CheckForActiveRoom(resumeRoomButton) || asked != visit) co_return;
  if (lastRoom.code.empty()) co_return Say(kIsClosed);
  if (IsOpen(resumeRoomButton->node)) Enter(lastRoom);
}

// The creator takes the room along; the others only forget it.
void FriendlyMatchUIManager::ClearActiveRoom() {
  ++visit;
  if (lastRoom.isOwn)
    Call("DestroyRoom", {lastRoom.code});
  else
    Call("ClearActiveRoomCode");
  Offer({});
}

void FriendlyMatchUIManager::Enter(const FriendlyRoom& room) {
  if (networkManager->IsMatching()) return;
  ++visit;
  lastRoom = room;
  Preferences::SetInt(kWasInRoom, 1);
  resumeRoomPanel->SetActive(false);
  lobby->Enter(room);
}

// --- Creating

Task<> FriendlyMatchUIManager::CreateRoom(Ref<Button> asker, int hands,
                                          Callback<const std::string&> publishInvite, Callback<> completed) {
  if (publishInvite && !RoomCode().empty()) {  // friends come to where the player already waits
    publishInvite(RoomCode());
    co_return completed();
  }
  if (creatingRoom) co_return completed();
  creatingRoom = true;
  auto chats = OpenChats();
  auto [room, refusal] = co_await OwnRoom(asker, hands);
  bool isThere =
      !networkManager->IsMatching() && (publishInvite ? OpenChats() == chats : IsOpen(asker->node));
  if (!refusal.empty()) {
    isThere ? Refuse(refusal) : Say(refusal);
  } else if (isThere) {
    Enter(room);
    if (publishInvite) Invite(room.code, publishInvite);  // what became of it can be read above the room
  } else if (RoomCode().empty()) {
    // Whoever has gone elsewhere isn't taken from there.
    Offer(room);
    Say(kWayBack);
  }
  UpdateFreeRoomsDisplay();
  creatingRoom = false;
  completed();
}

Task<FriendlyMatchUIManager::Created> FriendlyMatchUIManager::OwnRoom(Ref<Button> asker, int hands) {
  auto no = [](std::string why) { return Created{{}, std::move(why)}; };
  if (economy::ProgressManager::CurrentLevel() < requiredLevel)
    co_return no(
        fmt::format("ساخت میز دوستانه در سطح {} باز می‌شود.", requiredLevel));
  if (!QuarnServer::IsConnected() || networkManager->IsMatching()) co_return no(kBusy);
  if (!QuarnServer::EntityManager::GetEntity("FriendlyMatch", "Manager"))
    co_return no("ارتباط با بخش بازی دوستانه برقرار نشد.");

  if (!co_await CheckForActiveRoom(asker)) co_return no(kNoAnswer);
  if (lastRoom.isOwn) co_return Created{lastRoom, ""};
  if (networkManager->IsMatching()) co_return no(kBusy);  // by now
  if (!IsPremium() && FreeRoomsCreated() >= kFreeRooms) co_return no(kNeedsPremium);
  RPCCallBack answer = co_await Call("GenerateRoomCode", {hands}, asker);
  if (answer.Success) co_return ReadNewRoom(answer, hands);
  co_await CheckForActiveRoom(asker);  // only the answer may have been lost
  co_return lastRoom.isOwn ? Created{lastRoom, ""} : no(kNoAnswer);
}

FriendlyMatchUIManager::Created FriendlyMatchUIManager::ReadNewRoom(const RPCCallBack& answer, int hands) {
  JsonObject json = ParseJsonObject(answer.Value);
  auto success = TryBool(Find(json, "success"));
  std::string code = TextOf(Find(json, "roomCode"));
  if (success == true && !code.empty()) return {{code, hands, QuarnServer::AccountId(), true}, ""};
  if (!success) Log::Error("[FriendlyMatch] The answer to a new room can't be read.");
  bool needsPremium = TextOf(Find(json, "error")) == "PremiumRequired";
  return {{},
          !success       ? "پاسخ ساخت میز قابل پردازش نبود؛ پیش از تکرار، میز فعال را بررسی کنید."
          : *success     ? "کد میز از سرور دریافت نشد."
          : needsPremium ? kNeedsPremium
                         : "ساخت میز انجام نشد."};
}

void FriendlyMatchUIManager::Refuse(const std::string& why) {
  if (why != kNeedsPremium || !ziviveRaruPanel) return ShowChatActionNotice(why);
  AutoPanelAnimator::OpenPopup(ziviveRaruPanel);
  Say(why);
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
  AutoPanelAnimator::ArrivePopup(lockedWarningPanel);  // mostly after a late answer
}

// --- Joining

void FriendlyMatchUIManager::JoinFromInvite(const std::string& code) {
  if (auto& chat = social::ChatRoomUI::Instance) chat->CloseChatUI();
  if (FooterMenu::Instance) FooterMenu::Instance->OpenTab(FooterMenu::kHome);
  if (networkManager->IsMatching()) {  // in a room, which now shows again
    if (code != RoomCode()) ShowChatActionNotice("ابتدا از میز فعلی خارج شوید.");
    return;
  }
  OpenFriendlyMenu();
  joinCodeInput->SetText(code);
  Join(code, true);
}

Task<> FriendlyMatchUIManager::Join(std::string code, bool isInvited) {
  if (Utf16Length(code) != kCodeLength) co_return;
  RPCCallBack answer = co_await Call("ValidateRoomCode", {code}, joinButton);
  // At a table by now, or gone elsewhere.
  if (networkManager->IsMatching() || !IsOpen(joinButton->node)) co_return;
  auto room = ReadRoom(answer, code);
  if (room && room->code.empty() && isInvited) {
    joinCodeInput->SetText("");
    co_return ShowChatActionNotice(kIsClosed);
  }
  if (!room || room->code.empty()) {
    // Keyboards begin with small letters and may have Persian digits, codes have neither.
    std::string plain = UpperAscii(Localization::FormatDigits(code, DigitStyle::Latin));
    if (room && plain != code) co_return co_await Join(plain);
    Tween(joinCodeInput->node).Shake(14, 0.4f);
    co_return;
  }
  bool isKnown = code == lastRoom.code;
  room->isOwn = room->host.empty() ? isKnown && lastRoom.isOwn : room->host == QuarnServer::AccountId();
  if (!isKnown) Call("SaveActiveRoomCode", {code, false});
  Enter(*room);
}

}  // namespace shell
