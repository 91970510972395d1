#include "shell/menu/FriendlyLobby.h"

#include <fmt/format.h>

#include "platform/device/Device.h"
#include "platform/text/Utf.h"
#include "server_client/core/Entity.h"
#include "server_client/core/QuarnServer.h"
#include "social/ChatRoomUI.h"
#include "social/FriendsPanelUI.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Players.h"

namespace shell {
namespace {

namespace QuarnServer = server_client::QuarnServer;

constexpr char kBot[] = "ربات", kRobot[] = "Avatar24";
constexpr char kHostDecides[] = "میزبان بازی را شروع می‌کند";
constexpr char kBotsFillUp[] = "جای خالی را ربات‌ها پر می‌کنند";
constexpr char kStorePages[] =
    "📥 دانلود «زروانه» از بازار:\nhttps://cafebazaar.ir/app/{0}\n\n"
    "📥 دانلود «زروانه» از مایکت:\nhttps://myket.ir/app/{0}";

void Share(const std::string& code) {
  Device& device = Device::I();
  device.shareSheet->Share("دعوت به بازی زروانه 🃏",
                           "🎮 سلام! بیا تو میز من با هم یه دست حکم مشتی بزنیم! 🃏\n\n"
                           "✨ کد میز دوستانه من: " +
                               code + "\n\nمنتظرتم، زود بیا! 🏃‍♂️\n\n" +
                               fmt::format(kStorePages, device.info().packageId));
}

// Without a player a bot sits there.
void ShowSeat(PlayerLobbySlot& slot, const QuarnServer::AccountInfo* player = nullptr, bool isHost = false) {
  bool isPerson =
      player && !LowerAscii(player->Nickname).starts_with("player");  // so servers name their robots
  slot.playerNameText->SetText(!isPerson ? kBot : player->Nickname.empty() ? "بازیکن" : player->Nickname);
  slot.playerAvatarImage->SetPicture(isPerson ? AvatarOf(player->Avatar) : AvatarPicture(kRobot));
  slot.factsRow->SetActive(isPerson);
  slot.hostIcon->SetActive(isHost);
  if (!isPerson) return;
  slot.trophyText->SetText(Amount(player->Avatar["Stats"]["Trophy"].asInt()));
  slot.xpText->SetText(fmt::format("XP: {}", Amount(player->Avatar["Stats"]["XP"].asInt())));
}

}  // namespace

void FriendlyLobby::OnStart() {
  lobbyPanel->SetActive(false);
  Listen(leaveRoomButton->onTap, [this] { Leave(); });
  Listen(startGameButton->onTap, [this] { OnStartGameClicked(); });
  Listen(shareCodeButton->onTap, [this] { Share(room.code); });
  Listen(shareToInGameChatButton->onTap, [this] {
    if (auto& chat = social::ChatRoomUI::Instance) chat->OpenChatWithInvite(room.code);
  });
  for (auto& [type, button] : {std::pair{1, swapButtonRight}, {2, swapButtonLeft}})
    Listen(button->onTap, [this, type = type] {
      if (!room.isOwn) return;
      networkManager->SendLobbyMessage(fmt::format("SWAP_PLAYERS_{}", type));
      networkManager->ProcessLocalSwap(type);
    });
  for (auto& [hands, toggle] : handsToggles)
    Listen(toggle->onChange, [this, count = hands](bool on) {
      if (on && room.isOwn) networkManager->SendLobbyMessage(fmt::format("SYNC_HANDS_{}", count));
    });
  Listen(networkManager->onHandsChosen, [this](int hands) { SyncHandsUI(hands); });
  Listen(networkManager->onMatchBegins, [this] { MatchBegins(); });
}

void FriendlyLobby::Enter(const FriendlyRoom& entered) {
  room = entered;
  startAsked = false;
  roomCodeDisplay->SetText(room.code);
  startGameButton->node.SetActive(room.isOwn);
  waitingText->SetText(room.isOwn ? kBotsFillUp : kHostDecides);
  for (auto& [count, toggle] : handsToggles) toggle->SetOn(count == room.hands, false);
  LetHostDecide(false);  // nobody hears him before the lobby is there
  for (auto& slot : playerSlots) ShowSeat(slot);
  AutoPanelAnimator::OpenPopup(lobbyPanel);
  networkManager->StartFriendlyMatchNetwork(
      room.code, room.hands, Bind(this, [this](const LobbyRef& lobby) { OnLobbyUpdated(lobby); }));
}

void FriendlyLobby::OnLobbyUpdated(const LobbyRef& lobby) {
  // The server has not let this player in.
  if (!lobby)
    return onLeft(
        room.isOwn,
        "ورود به میز انجام نشد. شاید پر یا بسته شده، یا بازی‌اش شروع شده باشد.");
  ShowSeats(*lobby);
  LetHostDecide(room.isOwn && !startAsked);
  auto look = [this, code = room.code](const server_client::RPCCallBack& result) {
    if (!result.Success || code != room.code) return;
    JsonObject json = ParseJsonObject(result.Value);
    // The host may have chosen anew while this player was on the way.
    if (!room.isOwn) SyncHandsUI(Int32Of(Find(json, "handsCount")));
    if (TryBool(Find(json, "success")) == false && !startAsked) Leave("میزبان این میز را بسته است.");
  };
  QuarnServer::EntityManager::Call(FriendlyRoom::kServer, "ValidateRoomCode", Bind(this, look), {room.code});
}

// The room stays its creator's, also while he is away and somebody else is the first in the lobby.
void FriendlyLobby::ShowSeats(const QuarnServer::Lobby& lobby) {
  for (auto& slot : playerSlots) ShowSeat(slot);
  bool isHostThere = false;
  for (size_t i = 0; i < lobby.Members.size(); ++i) {
    const QuarnServer::AccountInfo& player = lobby.Members[i].AccountInfo;
    bool isHost = room.host.empty() ? i == 0 : player.AccountId == room.host;
    isHostThere |= isHost;
    auto seat = static_cast<size_t>(SeatOf(lobby, i));
    if (seat >= playerSlots.size()) seat = i;
    if (seat < playerSlots.size()) ShowSeat(playerSlots[seat], &player, isHost);
  }
  if (startAsked) return;
  waitingText->SetText(
      !isHostThere
          ? "میزبان از میز دور شده است؛ با برگشتنش بازی شروع می‌شود"
      : !room.isOwn                               ? kHostDecides
      : lobby.Members.size() < playerSlots.size() ? kBotsFillUp
                                                  : "همه سر میز نشسته‌اند");
}

void FriendlyLobby::LetHostDecide(bool flag) {
  startGameButton->SetInteractable(flag);
  // Each exchanges its seat with the one on the right, which two robots don't need.
  auto isPerson = [this](size_t seat) { return playerSlots[seat].factsRow->IsActive(); };
  swapButtonRight->node.SetActive(flag && (isPerson(1) || isPerson(2)));
  swapButtonLeft->node.SetActive(flag && (isPerson(1) || isPerson(3)));
  for (auto& [hands, toggle] : handsToggles) toggle->SetInteractable(flag);
}

int FriendlyLobby::ChosenHands() const {
  for (auto& [hands, toggle] : handsToggles)
    if (toggle->IsOn()) return hands;
  return FriendlyRoom::kUsualHands;
}

void FriendlyLobby::SyncHandsUI(int hands) {
  if (handsToggles.contains(hands)) handsToggles[hands]->SetOn(true, false);
}

void FriendlyLobby::OnStartGameClicked() {
  networkManager->SendLobbyMessage("PLAY_WITH_BOT");
  if (room.isOwn) QuarnServer::EntityManager::Call(FriendlyRoom::kServer, "DestroyRoom", {}, {room.code});
  MatchBegins();
}

void FriendlyLobby::MatchBegins() {
  startAsked = true;
  networkManager->ExpectMatch();
  LetHostDecide(false);
}

void FriendlyLobby::OnFrame() {
  if (startAsked)
    waitingText->SetText(QuarnServer::IsLowConnection() ? "اینترنت وصل نیست؛ منتظر وصل شدنش هستیم…"
                                                        : "بازی شروع می‌شود…");
}

void FriendlyLobby::Leave(std::string_view why) {
  networkManager->CancelMatchmaking();
  onLeft(false, why);
}

// With whatever invites to the room, as the global chat above it does.
void FriendlyLobby::Close() {
  room = {};
  AutoPanelAnimator::ClosePopup(lobbyPanel);
  AutoPanelAnimator::ClosePopup(social::FriendsButtonUI::Popup);
  auto& chat = social::ChatRoomUI::Instance;
  if (chat && (chat->globalChatMenuUI->IsActive() || chat->privateChat->Composer->Invitation->IsVisible()))
    chat->CloseChatUI();
}

}  // namespace shell
