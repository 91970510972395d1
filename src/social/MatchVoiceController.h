// Voice chat with the other players after a match: one minute for free, five more for coins, then the menu.
#pragma once

#include <vector>

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace social {

class ChatRoomUI;

class MatchVoiceController : public Component {
 public:
  static inline Ref<MatchVoiceController> Instance;

  int coinCost = 500;
  double freeTimeSeconds = 60, warningTimeSeconds = 15, extendedTimeSeconds = 300;
  std::string entityName = "MatchEconomy", entityGroup = "Manager";  // the server's, which takes the coins

  Ref<Node> sceneVoiceInvitePanel;
  Ref<Label> invitation;  // how long the talk may last, and who paid for it
  Ref<Button> sceneBtnJoinVoice;
  // Shown while connected: in the chat and on the result, so that the talk goes on with the chat closed.
  struct Controls {
    Ref<Node> panel;
    Ref<Button> leave, toggleMic;
    Ref<Image> micIcon;
    Ref<Label> timer;
  };
  std::vector<Controls> controls;
  std::vector<Ref<Node>> hiddenWhileTalking;  // on the result, where the controls take their place
  Ref<Node> paywallPanel;
  Ref<Label> paywallWarningText;
  Ref<Button> btnPayCoin, btnCancelPay;

  // Call it when the match is over, with the id of its chat room, with or without "match_".
  void SetupMatchVoice(const std::string& sessionId);
  // Offers the talk of this match in place of another's. Nobody can join while the match's chat is closed:
  // then this and JoinFromChatInvite do nothing.
  void ActivateVoiceChatInScene(const std::string& roomId);
  void JoinFromChatInvite(const std::string& matchId);
  // A second invitation to the talk, elsewhere in the chat.
  void RegisterChatInviteUI(Node& invitePanel, Button& joinButton, const std::string& roomId);
  // Somebody has paid for five more minutes for everybody. `payer` is empty for this player.
  void ApplyGlobalExtension(const std::string& payer = {});
  void SafeDisconnectAndLeave();

  void OnCreate() override;
  void OnStart() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  void Offer(const std::string& match);
  void Join();
  void OfferJoining(bool on);
  void UpdateScreen();
  void StateChanged();
  void StartCountdown();
  void Pay();
  void Paid(const std::string& other);
  void PaymentFailed();
  void PayWithCash(int32_t cash);
  Routine Leave();

  Ref<Node> chatInvitePanel;  // the second invitation
  Ref<Button> chatBtnJoin;
  std::string matchVoiceRoomId;
  bool hasPaid = false, isVoiceConnected = false, hasWarned = false, isLeaving = false, isPaying = false;
  std::string payer;   // empty: this player
  double endTime = 0;  // of the talk, while connected
};

inline constexpr float kVoiceStrip = 148;  // below the head of the match's chat
MatchVoiceController& MatchVoiceLayout(Node& chat, float top, Node& screen);
// A match's result: the button that opens the chat, and the controls of a talk. MatchChatLayout comes first.
void ResultTalkLayout(Node& result, ChatRoomUI& chat);

}  // namespace social
