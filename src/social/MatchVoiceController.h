// Talking with the others of a match that is over: a minute for nothing, more for coins, then the menu.
#pragma once

#include <vector>

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace social {

class MatchVoiceController : public Component {
 public:
  static inline Ref<MatchVoiceController> Instance;

  int coinCost = 500;
  double freeTimeSeconds = 60, warningTimeSeconds = 15, extendedTimeSeconds = 300;

  Ref<Node> sceneVoiceInvitePanel;
  Ref<Label> invitation;  // how long, and by whose leave
  Ref<Button> sceneBtnJoinVoice;
  std::vector<Ref<Node>> voiceControlsPanels;  // while connected
  Ref<Button> btnLeaveVoice, btnToggleMic;
  Ref<Image> imgMicIcon;
  Ref<Label> txtTimer;
  Ref<Node> paywallPanel;
  Ref<Label> paywallWarningText;
  Ref<Button> btnPayCoin, btnCancelPay;

  // The match is over; it is named by its chat room, with or without the prefix "match_".
  void SetupMatchVoice(const std::string& sessionId);
  // One of the players has paid for all: the others read who.
  void ApplyGlobalExtension(const std::string& payer = {});
  void SafeDisconnectAndLeave();

  void OnCreate() override;
  void OnStart() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  bool IsInItsRoom() const;  // or on the way there
  void UpdateScreen();
  void StateChanged();
  void StartCountdown();
  void Pay();
  void Paid(const std::string& other);
  void PaymentFailed();
  void PayWithCash(int32_t cash);
  Routine Leave();

  std::string matchVoiceRoomId;
  bool hasPaid = false, isVoiceConnected = false, hasWarned = false, isLeaving = false, isPaying = false;
  std::string payer;   // none: this player
  double endTime = 0;  // of the talk, while connected
};

inline constexpr float kVoiceStrip = 148;  // below the head of the match's chat
MatchVoiceController& MatchVoiceLayout(Node& chat, float top, Node& screen);

}  // namespace social
