// Friendly rooms: create one or join with its code, and wait there for the others.
#pragma once

#include "platform/ui/TextField.h"
#include "server_client/core/Entity.h"
#include "shell/menu/MatchmakingManager.h"
#include "ui_kit/Doors.h"

namespace shell {

// A seat of the room.
struct PlayerLobbySlot {
  Ref<Node> slotRoot;
  Ref<Label> playerNameText;
  Ref<Image> playerAvatarImage;
  Ref<Label> trophyText, xpText;
  Ref<Node> hostIcon;
  Ref<Node> factsRow;  // trophies and XP; hidden for a bot
};

// The server keeps the rooms and remembers which one a player is in: after a restart of the app it is offered
// again. The page to create or join is the home page's panel "private table"; the room fills the screen.
class FriendlyMatchUIManager : public FriendlyRooms {
 public:
  static inline Ref<FriendlyMatchUIManager> Instance;

  int requiredLevel = 3;  // to create a room
  Ref<Node> lockedWarningPanel;
  Ref<Label> lockedTitleText, lockedStatusText;
  Ref<MatchmakingManager> networkManager;
  Ref<Node> lobbyPanel;
  Ref<TextField> joinCodeInput;
  Ref<Button> joinButton, createButton;
  Ref<Label> roomCodeDisplay, waitingText;
  Ref<Button> startGameButton, leaveRoomButton, shareCodeButton, shareToInGameChatButton;
  Ref<Toggle> toggle1Hands, toggle3Hands, toggle5Hands, toggle7Hands;
  Ref<Button> swapButtonRight, swapButtonLeft;
  Ref<Node> resumeRoomPanel;
  Ref<Label> resumeRoomCodeText;
  Ref<Button> resumeRoomButton, clearResumeButton;
  std::array<PlayerLobbySlot, 4> playerSlots;
  Picture defaultAvatar;
  Ref<Label> freeRoomsCountText;
  Ref<Node> ziviveRaruPanel;  // the golden pass, opened when no free room is left

  static constexpr int kUsualHands = 5;  // to win

  void OpenFriendlyMenu();
  void CloseFriendlyMenu();

  std::string RoomCode() const override { return roomCode; }
  void JoinFromInvite(const std::string& code) override;
  // `asker` is disabled until the server has answered or the call has failed.
  void CreateRoom(Button& asker, int hands = kUsualHands, Callback<const std::string&> publishInvite = {},
                  Callback<> completed = {});
  void CreateRoomFromChat(Callback<const std::string&> publishInvite, Callback<> completed) override;
  void ShowChatActionNotice(std::string_view message) override;

  // From the lobby: the host has chosen another number of hands, or begins the match.
  void SyncHandsUI(int hands);
  void MatchBegins();

  void OnCreate() override;
  void OnStart() override;
  void OnDestroy() override;

 private:
  using LobbyRef = server_client::QuarnServer::LobbyRef;
  // Calls the server's rooms. `asker` is disabled until the answer or the failure.
  void Ask(const char* procedure, const server_client::Arguments& arguments, Ref<Button> asker,
           float patience, Callback<const server_client::RPCCallBack&> onAnswer);
  void ShowPage();
  void UpdateFreeRoomsDisplay();
  void CheckForActiveRoom();
  void OfferRoom(const std::string& code);

  std::string WhyNoRoom() const;
  void HaveRoom(const std::string& code, int hands, const Callback<const std::string&>& publishInvite);
  void OnRoomCreated(const server_client::RPCCallBack& result, int hands,
                     const Callback<const std::string&>& publishInvite);
  void OnJoinClicked();
  void Join(const std::string& code, bool isInvited = false);
  void OnResumeRoomClicked();
  void Enter(const std::string& code, int hands, const std::string& roomHost, bool asHost);

  void LetHostDecide(bool flag);
  void OnLobbyUpdated(const LobbyRef& lobby);
  void ShowSeats(const server_client::QuarnServer::Lobby& lobby);
  void ShowSeat(PlayerLobbySlot& slot, const server_client::QuarnServer::AccountInfo* player, bool isHost);
  void OnStartGameClicked();
  void OnSwapClicked(int swapType);
  void OnLeaveClicked();
  void ClearActiveRoom();
  void OnShareClicked();
  void OnShareToInGameChatClicked();

  std::array<std::pair<int, Ref<Toggle>>, 4> HandsToggles() const;
  int ChosenHands() const;
  void ShowPremiumOffer();

  std::string roomCode;            // of the open lobby
  std::string lastActiveRoomCode;  // the room that the player is in or may return to
  std::string host;                // of the open lobby: the account id of its creator
  bool isHostActiveRoom = false;
  bool creatingRoom = false;
  bool startAsked = false;  // the match is about to begin; the server may have deleted the room
  int visit = 0;            // counts rooms entered and left: answers to an older one are ignored
};

// `place` shows the page to create or join.
FriendlyMatchUIManager& FriendlyMatchLayout(Node& place, Node& screen);

}  // namespace shell
