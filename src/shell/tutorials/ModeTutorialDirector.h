// Leads the player through a scripted round.
#pragma once

#include <deque>
#include <set>

#include "match/DoviGameSession.h"
#include "shell/tutorials/TutorialScript.h"
#include "table/DoviUIManager.h"

namespace shell {

// The box with the coach's texts, above everything else. It dims the table while a text waits for "continue".
struct TutorialCoach {
  Ref<Node> blocker, box;
  Ref<Label> text;
  Ref<Button> continueButton, retryButton;
  Ref<Node> trophy;  // for whoever has won

  void Show(std::string_view words, bool waitsForPlayer) const;
};

// On the node of the match session. Texts come one at a time, and the session's clock stops while one waits
// for the player. The session asks it whether the player's move is allowed and what the bots play; after the
// scripted tricks the round is played freely.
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

  const TutorialTrick* CurrentTrick() const;  // none after the scripted tricks
  bool IsPlayersBid() const;                  // the next scripted bid
  void KeepTrumpButtons();
  void KeepBidButtons();
  Routine TakeOverGiveUp();

  Ref<DoviGameSession> session;
  const TutorialScript* script = nullptr;
  Ref<table::DoviUIManager> ui;
  TutorialCoach coach;

  std::deque<std::string> messages;  // waiting for "continue"
  bool showingMessage = false;
  std::string hint;
  std::set<int> beforeShown;  // tricks
  size_t bidCursor = 0;
  bool trumpChosen = false, trumpHintShown = false, discardDone = false, flameShown = false,
       freePlayShown = false, finished = false;
};

TutorialCoach CoachLayout(Node& canvas);

}  // namespace shell
