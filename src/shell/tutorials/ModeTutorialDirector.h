// Leads the player through a scripted round.
#pragma once

#include <deque>
#include <set>

#include "match/DoviGameSession.h"
#include "shell/tutorials/TutorialScript.h"
#include "table/DoviUIManager.h"

namespace shell {

// What the coach says, over everything. Texts that wait for the player dim the table; hints leave it alone.
struct TutorialCoach {
  Ref<Node> blocker, box;
  Ref<Label> text;
  Ref<Button> continueButton, retryButton;
  Ref<Node> trophy;  // for whoever has won

  void Show(std::string_view words, bool waitsForPlayer) const;
};

// Sits beside the match's session. Texts come one at a time, and while one waits for the player the session's
// clock stands still. The session asks before each move of the player's, and for those of the bots; the rest
// of the round is played freely.
class ModeTutorialDirector : public Component, public ITutorialDirector {
 public:
  void Begin(DoviGameSession& owner, const TutorialScript& tutorialScript);

  // --- The session asks
  bool AllowsBid(int bid) override;
  bool AllowsTrump(int suitIndex) override;
  bool AllowsDiscard(const CardList& cards) override;
  bool AllowsPlayerCard(Card card) override;
  CardList FilterPlayerCards(const CardList& playable) override;
  Card ScriptedCard(int seat) override;
  std::optional<int> ScriptedBid(int seat) override;
  void OnRoundEnded(bool won) override;

  void OnStart() override;
  void OnFrame() override;
  void OnLateFrame() override;

 private:
  // --- Texts and hints
  void ShowNext();
  void Enqueue(const std::string& text);
  void SetHint(const std::string& text);
  bool Refuse(std::string_view warning);

  // --- The match goes on
  void HandleTrumpChoice(int hakem);
  void HandleTrumpChosen();
  void HandleBiddingChanged();
  void HandleBidPlaced(int seat);
  void HandleKittyChanged();
  void HandleKittyDiscarded(int seat);
  void HandleTurnChanged(int seat);
  void HandleTrickWon();
  void HandleBonusCards();

  const TutorialTrick* CurrentTrick() const;  // none in the free play
  bool IsPlayersBid() const;                  // the next one of the script
  void KeepTrumpButtons();
  void KeepBidButtons();
  Routine TakeOverGiveUp();

  Ref<DoviGameSession> session;
  const TutorialScript* script = nullptr;
  Ref<table::DoviUIManager> ui;
  TutorialCoach coach;

  std::deque<std::string> messages;  // that wait for the player
  bool showingMessage = false;
  std::string hint;
  std::set<int> beforeShown;  // tricks
  size_t bidCursor = 0;
  bool trumpChosen = false, trumpHintShown = false, discardDone = false, flameShown = false,
       freePlayShown = false, finished = false;
};

TutorialCoach CoachLayout(Node& canvas);

}  // namespace shell
