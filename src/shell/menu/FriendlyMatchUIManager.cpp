#include "shell/menu/FriendlyMatchUIManager.h"

#include <fmt/format.h>

#include "card_core/rules/DoviMatchConfig.h"
#include "economy/ProgressManager.h"
#include "platform/Log.h"
#include "platform/device/Device.h"
#include "platform/motion/Tween.h"
#include "platform/text/Utf.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/QuarnServer.h"
#include "shell/menu/FooterMenu.h"
#include "shell/menu/MainMenuButtons.h"
#include "social/ChatRoomUI.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Players.h"
#include "ui_kit/Say.h"
#include "ui_kit/localization/Localization.h"

namespace shell {
namespace {

using card_core::DoviMatchConfig;
using server_client::RPCCallBack;
namespace QuarnServer = server_client::QuarnServer;

constexpr int kFreeRooms = 5;
constexpr size_t kCodeLength = 4;
constexpr char kBot[] = "ربات";
constexpr char kHostDecides[] = "میزبان بازی را شروع می‌کند";
constexpr char kBotsFillUp[] = "جای خالی را ربات‌ها پر می‌کنند";
constexpr char kNeedsPremium[] = "میز رایگان باقی نمانده است؛ اشتراک طلایی لازم است.";
constexpr char kStorePages[] =
    "📥 دانلود «زروانه» از بازار:\nhttps://cafebazaar.ir/app/{0}\n\n"
    "📥 دانلود «زروانه» از مایکت:\nhttps://myket.ir/app/{0}";

void Call(const char* procedure, const server_client::Arguments& arguments = {},
          const Callback<const RPCCallBack&>& done = {}, float patience = server_client::kLongPatience) {
  QuarnServer::EntityManager::Call("Manager>FriendlyMatch", procedure, done, arguments, patience);
}

// A reply that names a room which exists.
struct Room {
  bool success = false;
  int hands = FriendlyMatchUIManager::kUsualHands;
  std::string host;  // by account; empty where the server doesn't tell
};
std::optional<Room> ReadRoom(const RPCCallBack& result) {
  if (!result.Success) return std::nullopt;
  JsonObject json = ParseJsonObject(result.Value);
  auto success = TryBool(Find(json, "success"));
  if (!success) return std::nullopt;
  return Room{*success, Int32Of(Find(json, "handsCount"), FriendlyMatchUIManager::kUsualHands),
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
  lobbyPanel->SetActive(false);
  resumeRoomPanel->SetActive(false);
  if (auto* home = Home()) Listen(home->privateTableButton->onTap, [this] { ShowPage(); });
  Listen(createButton->onTap, [this] { CreateRoom(*createButton, ChosenHands()); });
  Listen(joinButton->onTap, [this] { OnJoinClicked(); });
  Listen(leaveRoomButton->onTap, [this] { OnLeaveClicked(); });
  Listen(startGameButton->onTap, [this] { OnStartGameClicked(); });
  Listen(shareCodeButton->onTap, [this] { OnShareClicked(); });
  Listen(shareToInGameChatButton->onTap, [this] { OnShareToInGameChatClicked(); });
  Listen(resumeRoomButton->onTap, [this] { OnResumeRoomClicked(); });
  Listen(clearResumeButton->onTap, [this] { ClearActiveRoom(); });
  Listen(swapButtonRight->onTap, [this] { OnSwapClicked(1); });
  Listen(swapButtonLeft->onTap, [this] { OnSwapClicked(2); });
  for (auto& [hands, toggle] : HandsToggles())
    Listen(toggle->onChange, [this, count = hands](bool on) {
      if (on && isHostActiveRoom) networkManager->SendLobbyMessage(fmt::format("SYNC_HANDS_{}", count));
    });
}

// Another device has taken the account, or the link was away for too long.
void FriendlyMatchUIManager::OnDestroy() {
  if (!roomCode.empty() && !startAsked && !QuarnServer::HasGameSession())
    Say("از میز دوستانه دور شدید. از «میز خصوصی» می‌توانید برگردید.");
}

// --- The page to create or join

void FriendlyMatchUIManager::OpenFriendlyMenu() {
  if (auto* home = Home()) home->OnPrivateTableClicked();
  ShowPage();
}

void FriendlyMatchUIManager::CloseFriendlyMenu() {
  roomCode.clear();
  AutoPanelAnimator::ClosePopup(lobbyPanel);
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

void FriendlyMatchUIManager::CheckForActiveRoom() {
  Call("GetActiveRoomCode", {}, Bind(this, [this, asked = visit](const RPCCallBack& result) {
         if (asked != visit) return;
         if (!result.Success) return Log::Error("خطا در دریافت کد میز از سرور: " + result.Error);
         JsonObject json = ParseJsonObject(result.Value);
         if (!BoolOf(Find(json, "success"))) return;
         lastActiveRoomCode = TextOf(Find(json, "roomCode"));
         if (auto isHost = TryBool(Find(json, "isHost"))) isHostActiveRoom = *isHost;
         lastActiveRoomCode.empty() ? resumeRoomPanel->SetActive(false) : OfferRoom(lastActiveRoomCode);
       }));
}

void FriendlyMatchUIManager::OfferRoom(const std::string& code) {
  Call("ValidateRoomCode", {code}, Bind(this, [this, code, asked = visit](const RPCCallBack& result) {
         auto room = ReadRoom(result);
         if (!room || asked != visit) return;
         resumeRoomPanel->SetActive(room->success);
         if (room->success) return resumeRoomCodeText->SetText("کد میز: " + code);
         Call("ClearActiveRoomCode");
         lastActiveRoomCode.clear();
         isHostActiveRoom = false;
       }));
}

void FriendlyMatchUIManager::Ask(const char* procedure, const server_client::Arguments& arguments,
                                 Ref<Button> asker, float patience, Callback<const RPCCallBack&> onAnswer) {
  asker->SetInteractable(false);
  auto done = Bind(this, [asker, onAnswer](const RPCCallBack& result) {
    if (asker) asker->SetInteractable(true);
    onAnswer(result);
  });
  Call(procedure, arguments, done, patience);
}

// --- Creating

std::array<std::pair<int, Ref<Toggle>>, 4> FriendlyMatchUIManager::HandsToggles() const {
  return {{{1, toggle1Hands}, {3, toggle3Hands}, {5, toggle5Hands}, {7, toggle7Hands}}};
}

int FriendlyMatchUIManager::ChosenHands() const {
  if (toggle7Hands->IsOn()) return 7;
  return toggle1Hands->IsOn() ? 1 : toggle3Hands->IsOn() ? 3 : kUsualHands;
}

void FriendlyMatchUIManager::SyncHandsUI(int hands) {
  for (auto& [count, toggle] : HandsToggles())
    if (count == hands) toggle->SetOn(true, false);
}

void FriendlyMatchUIManager::CreateRoomFromChat(Callback<const std::string&> publishInvite,
                                                Callback<> completed) {
  CreateRoom(*createButton, kUsualHands, std::move(publishInvite), std::move(completed));
}

void FriendlyMatchUIManager::CreateRoom(Button& asker, int hands, Callback<const std::string&> publishInvite,
                                        Callback<> completed) {
  if (creatingRoom) return completed();
  if (QuarnServer::IsConnected() && !IsPremium() && FreeRoomsCreated() >= kFreeRooms) {
    ShowPremiumOffer();
    return completed();
  }
  if (std::string refusal = WhyNoRoom(); !refusal.empty()) {
    ShowChatActionNotice(refusal);
    return completed();
  }
  creatingRoom = true;
  auto finish = [this, completed] {
    UpdateFreeRoomsDisplay();
    creatingRoom = false;
    completed();
  };
  // Only the answer may have been lost: the server knows which room is the player's.
  auto lookForLostRoom = [=, this, asker = Ref(asker), before = lastActiveRoomCode] {
    auto found = [=, this](const RPCCallBack& result) {
      JsonObject json = ParseJsonObject(result.Value);
      std::string code = TextOf(Find(json, "roomCode"));
      if (networkManager->IsMatching())
        CheckForActiveRoom();
      else if (!code.empty() && code != before && BoolOf(Find(json, "isHost")))
        HaveRoom(code, hands, publishInvite);
      else
        ShowChatActionNotice("ساخت میز انجام نشد؛ اتصال را بررسی کنید.");
      finish();
    };
    Ask("GetActiveRoomCode", {}, asker, server_client::kShortPatience, Bind(this, found));
  };
  Ask("GenerateRoomCode", {hands}, asker, server_client::kShortPatience,
      Bind(this, [=, this](const RPCCallBack& result) {
        if (!result.Success) return lookForLostRoom();
        OnRoomCreated(result, hands, publishInvite);
        finish();
      }));
}

std::string FriendlyMatchUIManager::WhyNoRoom() const {
  if (economy::ProgressManager::CurrentLevel() < requiredLevel)
    return fmt::format("ساخت میز دوستانه در سطح {} باز می‌شود.", requiredLevel);
  if (!QuarnServer::IsConnected() || !networkManager || networkManager->IsMatching())
    return "برای ساخت میز به سرور متصل باشید و ابتدا از میز فعلی خارج شوید.";
  bool hasRooms = QuarnServer::EntityManager::GetEntity("FriendlyMatch", "Manager") != nullptr;
  return hasRooms ? "" : "ارتباط با بخش بازی دوستانه برقرار نشد.";
}

void FriendlyMatchUIManager::ShowPremiumOffer() {
  if (!ziviveRaruPanel) return ShowChatActionNotice(kNeedsPremium);
  AutoPanelAnimator::OpenPopup(ziviveRaruPanel);
  Say(kNeedsPremium);
}

void FriendlyMatchUIManager::OnRoomCreated(const RPCCallBack& result, int hands,
                                           const Callback<const std::string&>& publishInvite) {
  JsonObject json = ParseJsonObject(result.Value);
  auto success = TryBool(Find(json, "success"));
  if (!success) {
    Log::Error("[FriendlyMatch] The answer to a new room can't be read.");
    return ShowChatActionNotice("پاسخ ساخت میز قابل پردازش نبود؛ پیش از تکرار، میز فعال را بررسی کنید.");
  }
  if (!*success) {
    if (TextOf(Find(json, "error")) == "PremiumRequired") return ShowPremiumOffer();
    return ShowChatActionNotice("ساخت میز انجام نشد.");
  }
  std::string code = TextOf(Find(json, "roomCode"));
  if (code.empty()) return ShowChatActionNotice("کد میز از سرور دریافت نشد.");
  HaveRoom(code, hands, publishInvite);
}

void FriendlyMatchUIManager::HaveRoom(const std::string& code, int hands,
                                      const Callback<const std::string&>& publishInvite) {
  if (publishInvite) {
    try {
      publishInvite(code);
    } catch (const std::exception& error) {
      Log::Error(std::string("[FriendlyMatch] The invitation could not be posted: ") + error.what());
      ShowChatActionNotice("دعوت ارسال نشد. کد میز: " + code);
    }
    if (auto& chat = social::ChatRoomUI::Instance) chat->HideForFriendlyRoom();
    if (FooterMenu::Instance) FooterMenu::Instance->OpenTab(FooterMenu::kHome);
  }
  Enter(code, hands, QuarnServer::AccountId(), true);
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

void FriendlyMatchUIManager::OnJoinClicked() { Join(std::string(Trim(joinCodeInput->Text()))); }

void FriendlyMatchUIManager::Join(const std::string& code, bool isInvited) {
  if (Utf16Length(code) != kCodeLength) return;
  Ask("ValidateRoomCode", {code}, joinButton, server_client::kShortPatience,
      Bind(this, [this, code, isInvited](const RPCCallBack& result) {
        auto room = ReadRoom(result);
        if (room && !room->success && isInvited) {
          joinCodeInput->SetText("");
          if (TextOf(Find(ParseJsonObject(result.Value), "error")) == "Begun")
            return ShowChatActionNotice("بازی این میز شروع شده است. بعد از بازی دوباره سر بزنید.");
          return ShowChatActionNotice(
              "این میز بسته شده یا بازی‌اش شروع شده است.");
        }
        if (!room || !room->success) {
          // Keyboards begin with small letters and may have Persian digits, codes have neither.
          std::string plain = UpperAscii(Localization::FormatDigits(code, DigitStyle::Latin));
          if (room && plain != code) return Join(plain);
          Tween(joinCodeInput->node).Shake(14, 0.4f);
          return;
        }
        // At a table by now, or gone elsewhere.
        if (networkManager->IsMatching() || !joinButton->node.IsVisible()) return;
        bool isOwn = isHostActiveRoom && code == lastActiveRoomCode;
        if (!isOwn) Call("SaveActiveRoomCode", {code, false});
        Enter(code, room->hands, room->host, isOwn);
      }));
}

void FriendlyMatchUIManager::OnResumeRoomClicked() {
  if (lastActiveRoomCode.empty()) return;
  Ask("ValidateRoomCode", {lastActiveRoomCode}, resumeRoomButton, server_client::kShortPatience,
      Bind(this, [this, code = lastActiveRoomCode](const RPCCallBack& result) {
        auto room = ReadRoom(result);
        if (!room || code != lastActiveRoomCode) return;
        room->success ? Enter(code, room->hands, room->host, isHostActiveRoom) : ClearActiveRoom();
      }));
}

// --- In the room

void FriendlyMatchUIManager::Enter(const std::string& code, int hands, const std::string& roomHost,
                                   bool asHost) {
  if (networkManager->IsMatching()) return;
  ++visit;
  startAsked = false;
  lastActiveRoomCode = roomCode = code;
  isHostActiveRoom = asHost;
  host = roomHost;
  roomCodeDisplay->SetText(code);
  startGameButton->node.SetActive(asHost);
  waitingText->SetText(asHost ? kBotsFillUp : kHostDecides);
  for (auto& [count, toggle] : HandsToggles()) toggle->SetOn(count == hands, false);
  LetHostDecide(false);  // nobody hears him before the lobby is there
  resumeRoomPanel->SetActive(false);
  for (auto& slot : playerSlots) ShowSeat(slot, nullptr, false);
  AutoPanelAnimator::OpenPopup(lobbyPanel);
  networkManager->StartFriendlyMatchNetwork(
      code, hands, Bind(this, [this](const LobbyRef& lobby) { OnLobbyUpdated(lobby); }));
}

void FriendlyMatchUIManager::LetHostDecide(bool flag) {
  startGameButton->SetInteractable(flag);
  for (auto& [count, toggle] : HandsToggles()) toggle->SetInteractable(flag);
}

void FriendlyMatchUIManager::OnLobbyUpdated(const LobbyRef& lobby) {
  if (!lobby) {  // the server has not let this player in
    ShowChatActionNotice("ورود به میز انجام نشد. شاید پر یا بسته شده باشد.");
    if (!isHostActiveRoom) ClearActiveRoom();
    return CloseFriendlyMenu();
  }
  LetHostDecide(isHostActiveRoom && !startAsked);
  ShowSeats(*lobby);
  Call("ValidateRoomCode", {lastActiveRoomCode}, Bind(this, [this, asked = visit](const RPCCallBack& result) {
         auto room = ReadRoom(result);
         if (!room || room->success || asked != visit || startAsked) return;
         OnLeaveClicked();
         ShowChatActionNotice("میزبان این میز را بسته است.");
       }));
}

// The room stays its creator's, also while he is away and somebody else is the first in the lobby.
void FriendlyMatchUIManager::ShowSeats(const QuarnServer::Lobby& lobby) {
  for (auto& slot : playerSlots) ShowSeat(slot, nullptr, false);
  bool isHostThere = false;
  for (size_t i = 0; i < lobby.Members.size(); ++i) {
    const QuarnServer::AccountInfo& player = lobby.Members[i].AccountInfo;
    bool isHost = host.empty() ? i == 0 : player.AccountId == host;
    isHostThere |= isHost;
    auto seat = static_cast<size_t>(SeatOf(lobby, i));
    if (seat >= playerSlots.size()) seat = i;
    if (seat < playerSlots.size()) ShowSeat(playerSlots[seat], &player, isHost);
  }
  if (startAsked) return;
  waitingText->SetText(
      !isHostThere
          ? "میزبان از میز دور شده است؛ با برگشتنش بازی شروع می‌شود"
      : !isHostActiveRoom                         ? kHostDecides
      : lobby.Members.size() < playerSlots.size() ? kBotsFillUp
                                                  : "همه سر میز نشسته‌اند");
}

void FriendlyMatchUIManager::ShowSeat(PlayerLobbySlot& slot, const QuarnServer::AccountInfo* player,
                                      bool isHost) {
  bool isPerson =
      player && !LowerAscii(player->Nickname).starts_with("player");  // so servers name their robots
  slot.playerNameText->SetText(!isPerson ? kBot : player->Nickname.empty() ? "بازیکن" : player->Nickname);
  slot.playerAvatarImage->SetPicture(isPerson ? AvatarOf(player->Avatar) : defaultAvatar);
  slot.factsRow->SetActive(isPerson);
  slot.hostIcon->SetActive(isHost);
  if (!isPerson) return;
  slot.trophyText->SetText(std::to_string(player->Avatar["Stats"]["Trophy"].asInt()));
  slot.xpText->SetText(fmt::format("XP: {}", player->Avatar["Stats"]["XP"].asInt()));
}

void FriendlyMatchUIManager::MatchBegins() {
  startAsked = true;
  LetHostDecide(false);
  waitingText->SetText("بازی شروع می‌شود…");
}

void FriendlyMatchUIManager::OnStartGameClicked() {
  MatchBegins();
  networkManager->SendLobbyMessage("PLAY_WITH_BOT");
  if (isHostActiveRoom) Call("DestroyRoom", {lastActiveRoomCode});
}

void FriendlyMatchUIManager::OnSwapClicked(int swapType) {
  if (!isHostActiveRoom) return;
  networkManager->SendLobbyMessage(fmt::format("SWAP_PLAYERS_{}", swapType));
  networkManager->ProcessLocalSwap(swapType);
}

void FriendlyMatchUIManager::OnLeaveClicked() {
  networkManager->CancelMatchmaking();
  ClearActiveRoom();
  CloseFriendlyMenu();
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

// --- Calling others

void FriendlyMatchUIManager::OnShareClicked() {
  if (lastActiveRoomCode.empty()) return;
  Device& device = Device::I();
  device.shareSheet->Share("دعوت به بازی زروانه 🃏",
                           "🎮 سلام! بیا تو میز من با هم یه دست حکم مشتی بزنیم! 🃏\n\n"
                           "✨ کد میز دوستانه من: " +
                               lastActiveRoomCode + "\n\nمنتظرتم، زود بیا! 🏃‍♂️\n\n" +
                               fmt::format(kStorePages, device.info().packageId));
}

void FriendlyMatchUIManager::OnShareToInGameChatClicked() {
  if (auto& chat = social::ChatRoomUI::Instance) chat->OpenChatWithInvite(roomCode);
}

void FriendlyMatchUIManager::ShowChatActionNotice(std::string_view message) {
  lockedTitleText->SetText("بازی دوستانه");
  lockedStatusText->SetText(message);
  AutoPanelAnimator::OpenPopup(lockedWarningPanel);
}

}  // namespace shell
