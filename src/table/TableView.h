// What of a running match is seen at the table, apart from the cards themselves. The layout makes the parts
// and sets the fields; what happens with them is in TableView.cpp.
#pragma once

#include "platform/motion/Flipbook.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "social/ChatBubbleUI.h"
#include "table/CardDealAnimator.h"
#include "table/TurnTimerUI.h"

namespace table {

// One player's place.
class SeatPanel : public Component {
 public:
  Ref<Image> portrait, countdown;
  Ref<Label> name, level;
  Ref<Node> plate;  // under the name
  Ref<Node> crown;  // worn by the hakem
  Ref<Node> goldFrame;
  Ref<Flipbook> cut, smoke;
  Ref<social::ChatBubbleUI> bubble;

  void Show(const SessionMember& member);
  void SetHakem(bool value);
  void SetGolden(bool value);
  void PlayCut();
};

// The tricks of a team as dots: seven in their places, more of them spread over the same line.
class TeamScore : public Component {
 public:
  static constexpr int kSlots = 7;
  Ref<Label> matchScore;
  std::vector<Ref<Node>> dots;  // one for each trick of a round
  float length = 0;             // from the first to the seventh

  void SetTricks(int count);
  Vec2 PlaceOfDot(int index, int count) const;  // within the row
  Vec2 NextDotInWorld() const;                  // where a trick that is won goes

 private:
  int tricks = 0;
};

// Turns what the match tells into motion: the deal, plays, tricks, whose turn it is, the trump.
class DealAndTurn : public Component {
 public:
  Ref<DoviGameSession> session;
  Ref<CardDealAnimator> cards;
  Ref<TurnTimerUI> timer;
  Ref<Node> yourTurn;
  std::array<Ref<SeatPanel>, 4> seats;  // by place
  Ref<TeamScore> ours, theirs;
  Ref<Image> trump;  // the medallion
  Ref<Button> chatButton, stickerButton, settingsButton, giveUpButton;

  SeatPanel& SeatOf(int player) const { return *seats[static_cast<size_t>(cards->ToPlace(player))]; }

  void OnCreate() override;
  void OnFrame() override;

 private:
  void ReorderAll();
  void ShowTurn(int player);
  void ShowScore();
  void ShowHakem(int player);
  void ShowTrump(Suit suit, bool animated);
  void TrickWon(int winner);
  bool playersShown = false;
};

// The felt, the header with trump and score, four seats, the cards, the buttons: built asleep under a node
// that fills the screen.
DealAndTurn& TableLayout(Node& parent, DoviGameSession& session);

}  // namespace table
