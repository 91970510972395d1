// The rooms in which players talk.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace social {

class VoiceRoomItem : public Component {
 public:
  Ref<Label> txtCreatorName, txtOnlineCount;
  Ref<Image> imgAvatar;
  Ref<Button> btnJoin;
  Ref<Node> ownRoomMark;  // beyond the Part: in place of the button
};

class VoiceLobbyMenu : public Component {
 public:
  Ref<Node> voicePanel, activeVoiceChatCountBadge, contentContainer;
  Ref<Label> activeVoiceChatCountText;
  Template<VoiceRoomItem> row;
  Ref<Button> btnOpen, btnCreateVoiceChat, btnClose;
  Ref<Node> activeRoomPanel;  // while connected
  Ref<Label> txtActivePlayerCount;
  Ref<Button> btnActiveLeave, btnToggleMic;
  Ref<Image> imgMicIcon;
  Picture micOnSprite, micOffSprite;
  Ref<Node> connectingPanel, premiumPurchasePanel;
  Ref<Label> txtConnectingStatus, txtDebugLog;
  Ref<AutoPanelAnimator> panelAnimator;
  Ref<Button> btnNukeRooms;  // in development builds alone
  Ref<Node> emptyRooms;
};

VoiceLobbyMenu& VoiceLobbyLayout(Node& page);

}  // namespace social
