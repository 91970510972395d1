// The rooms in which players talk.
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
  Ref<Node> ownRoomMark;  // in place of the button

  // A room as the server lists it: it can be entered by those who are in none.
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
  Ref<Button> btnNukeRooms;  // in development builds alone
  Ref<Label> emptyRooms, notice;

  void OpenMenu();
  void CloseMenu();  // whoever leaves the page, by whatever way, leaves the room

  void OnCreate() override;
  void OnStart() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  void Note(const std::string& line);  // into the log
  void Refused(const std::string& what, const std::string& error);
  void StateChanged();
  void ShowMicrophone();
  void FetchRooms();
  void ShowRooms(const JsonArray& rooms);
  void SetRoomCount(size_t count);
  Routine FollowRooms();

  void Join(const std::string& roomId, const char* status);
  void OnCreateClicked();
  void CreateRoom();
  void NukeRooms();
  void AskForMicrophone(Callback<> granted);

  std::map<std::string, Ref<VoiceRoomItem>> items;  // by room
};

VoiceLobbyMenu& VoiceLobbyLayout(
    Node& place);  // which stays, so that rooms are counted while the page is closed

}  // namespace social
