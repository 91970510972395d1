// The voice page of the social tab: the list of open voice rooms, and the room that the player is in.
#pragma once

#include <map>

#include "platform/Json.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace social {

class VoiceRoomItem : public Component {
 public:
  Ref<Label> txtCreatorName, txtOnlineCount;
  Ref<Image> imgAvatar;
  Ref<Button> btnJoin;
  Ref<Node> ownRoomMark;  // shown in place of the button

  struct Room {
    std::string id, creator, avatar;
    int players = 0;
  };
  void Setup(const Room& room, bool isInSomeRoom, bool isOwn);
};

class VoiceLobbyMenu : public Component {
 public:
  Ref<Node> voicePanel, contentContainer;
  Ref<Label> activeVoiceChatCountText;
  Template<VoiceRoomItem> row;
  Ref<Button> btnCreateVoiceChat, btnClose;
  Ref<Node> activeRoomPanel;  // while connected
  Ref<Label> txtActivePlayerCount;
  Ref<Button> btnActiveLeave, btnToggleMic;
  Ref<Image> imgMicIcon;
  Ref<Node> connectingPanel;
  Ref<Label> txtConnectingStatus, txtDebugLog;
  Ref<Button> btnCancelConnecting;
  Ref<Button> btnNukeRooms;  // only in development builds
  Ref<Label> emptyRooms, notice;

  void OpenMenu();
  void CloseMenu();  // leaves the room too; so does hiding the page in any other way

  void OnCreate() override;
  void OnStart() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  bool IsSeen() const;
  void Note(const std::string& line);  // into the log
  void Refused(const std::string& what, const std::string& error);
  void StateChanged();
  void ShowMicrophone();
  void FetchRooms();
  void ShowRooms(const JsonArray& rooms);
  void SetRoomCount(size_t count);
  Routine FollowRooms();
  void CountPlayers();  // in the room that the player is in

  void Join(const std::string& roomId, const char* status);
  void OnCreateClicked();
  void CreateRoom();
  void NukeRooms();
  void AskForMicrophone(Callback<> granted);

  std::map<std::string, Ref<VoiceRoomItem>> items;  // by room id
};

// `place` has to stay active: it counts the rooms while the page is closed.
VoiceLobbyMenu& VoiceLobbyLayout(Node& place);

}  // namespace social
