// A friendly room from within: who has sat down where, how many hands win, and the start of the match.
#pragma once

#include <map>

#include "card_core/rules/DoviMatchConfig.h"
#include "shell/menu/MatchmakingManager.h"

namespace shell {

struct FriendlyRoom {
  static constexpr char kServer[] = "Manager>FriendlyMatch";  // which keeps the rooms
  static constexpr int kUsualHands = card_core::DoviMatchConfig::UsualFriendlyHands;

  std::string code;
  int hands = kUsualHands;  // to win
  std::string host;         // the account id of its creator; empty where the server doesn't tell
  bool isOwn = false;       // this player has created it
};

// A seat of the room.
struct PlayerLobbySlot {
  Ref<Node> slotRoot;
  Ref<Label> playerNameText;
  Ref<Image> playerAvatarImage;
  Ref<Label> trophyText, xpText;
  Ref<Node> hostIcon;
  Ref<Node> factsRow;  // trophies and XP; hidden for a bot
};

// Fills the screen from Enter to Close.
class FriendlyLobby : public Component {
 public:
  Ref<MatchmakingManager> networkManager;
  Ref<Node> lobbyPanel;
  Ref<Label> roomCodeDisplay, waitingText;
  Ref<Button> startGameButton, leaveRoomButton, shareCodeButton, shareToInGameChatButton;
  std::map<int, Ref<Toggle>> handsToggles;  // by the hands that win
  Ref<Button> swapButtonRight, swapButtonLeft;
  std::array<PlayerLobbySlot, 4> playerSlots;

  // The player is no longer in the room: whether he may return, and what he is told.
  Event<bool, std::string_view> onLeft;

  void Enter(const FriendlyRoom& entered);
  void Close();
  const std::string& RoomCode() const { return room.code; }  // "" outside
  int ChosenHands() const;
  void SyncHandsUI(int hands);

  void OnStart() override;
  void OnFrame() override;

 private:
  using LobbyRef = server_client::QuarnServer::LobbyRef;
  void LetHostDecide(bool flag);
  void OnLobbyUpdated(const LobbyRef& lobby);
  void ShowSeats(const server_client::QuarnServer::Lobby& lobby);
  void OnStartGameClicked();
  void MatchBegins();
  void Leave(std::string_view why = {});

  FriendlyRoom room;
  bool startAsked = false;  // the match is about to begin; the server may have deleted the room
};

}  // namespace shell
