// Friendly rooms: create one or join with its code, and wait there for the others.
#pragma once

#include "platform/ui/TextField.h"
#include "shell/menu/MatchmakingManager.h"

namespace shell {

// A seat of the room.
struct PlayerLobbySlot {
  Ref<Node> slotRoot;
  Ref<Label> playerNameText;
  Ref<Image> playerAvatarImage;
  Ref<Label> trophyText, xpText;
  Ref<Node> hostIcon;
  Ref<Node> factsRow;  // what a robot does not have
};

class FriendlyMatchUIManager : public Component {
 public:
  static inline Ref<FriendlyMatchUIManager> Instance;

  int requiredLevel = 3;
  Ref<Node> lockedWarningPanel;
  Ref<Label> lockedTitleText, lockedStatusText;
  Ref<MatchmakingManager> networkManager;
  Ref<Node> createJoinPanel, lobbyPanel, mainMenuPanel;
  Ref<Button> openFriendlyMenuButton, backToMainMenuButton;
  Ref<TextField> joinCodeInput;
  Ref<Button> joinButton, createButton;
  Ref<Label> roomCodeDisplay;
  Ref<Button> startGameButton, leaveRoomButton, shareCodeButton, shareToInGameChatButton;
  Ref<Toggle> toggle1Hands, toggle3Hands, toggle5Hands, toggle7Hands;
  Ref<Button> swapButtonRight, swapButtonLeft;
  Ref<Node> resumeRoomPanel;
  Ref<Label> resumeRoomCodeText;
  Ref<Button> resumeRoomButton, clearResumeButton;
  std::array<PlayerLobbySlot, 4> playerSlots;
  Picture defaultAvatar;
  Ref<Label> freeRoomsCountText;
  Ref<Node> ziviveRaruPanel;
  std::string lastActiveRoomCode;
  bool isHostActiveRoom = false;
  bool creatingRoom = false;

  // For the chats: an invitation was tapped; a room is made and its code posted, and whatever comes of it,
  // `completed` runs once.
  void JoinFromInvite(const std::string& code);
  void CreateRoomFromChat(Callback<const std::string&> publishInvite, Callback<> completed);
  void ShowChatActionNotice(std::string_view message);

  void SyncHandsUI(int hands);  // the host has chosen another number

  void OnCreate() override { Instance = *this; }
};

// `place` shows the page to create or join; the room itself lies over the whole screen.
FriendlyMatchUIManager& FriendlyMatchLayout(Node& place, Node& screen);

}  // namespace shell
