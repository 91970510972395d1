// Talking with the others of a match that is over: a minute for nothing, more for coins.
#pragma once

#include <vector>

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace social {

class MatchVoiceController : public Component {
 public:
  Ref<Node> sceneVoiceInvitePanel;
  Ref<Button> sceneBtnJoinVoice, sceneBtnLeaveVoice;
  std::vector<Ref<Node>> voiceControlsPanels;  // while connected
  Ref<Button> btnLeaveVoice, btnToggleMic;
  Ref<Image> imgMicIcon;
  Picture micOnSprite, micOffSprite;
  Ref<Label> txtTimer;
  Ref<Node> paywallPanel;
  Ref<Label> paywallWarningText;
  Ref<Button> btnPayCoin, btnCancelPay;
};

inline constexpr float kVoiceStrip = 148;  // below the head of the match's chat
MatchVoiceController& MatchVoiceLayout(Node& chat, float top, Node& screen);

}  // namespace social
