#include "shell/tutorials/ModeTutorialDirector.h"

#include "platform/Log.h"
#include "platform/motion/Tween.h"
#include "platform/objects/Frame.h"
#include "shell/tutorials/ModeTutorialLaunch.h"

namespace shell {

void ModeTutorialDirector::Begin(DoviGameSession& owner, const TutorialScript& tutorialScript) {
  session = owner;
  script = &tutorialScript;
  messages.assign(script->intro.begin(), script->intro.end());
}

void ModeTutorialDirector::OnStart() {
  ui = Scenes::Find<table::DoviUIManager>();
  Node& canvas = (ui ? ui->node : Scenes::Root()).AddChild("ModeTutorialCanvas").Stretch();
  coach = CoachLayout(canvas);
  canvas.SetActive(true);
  Listen(coach.continueButton->onTap, [this] { ShowNext(); });

  DoviGameSession& match = *session;
  Listen(match.OnHakemMustChooseTrump, [this](int hakem, const CardList&) { HandleTrumpChoice(hakem); });
  Listen(match.OnTrumpChosen, [this](Suit) { HandleTrumpChosen(); });
  Listen(match.OnBiddingChanged, [this] { HandleBiddingChanged(); });
  Listen(match.OnBidPlaced, [this](int seat, int) { HandleBidPlaced(seat); });
  Listen(match.OnKittyChanged, [this] { HandleKittyChanged(); });
  Listen(match.OnKittyDiscarded, [this](int seat) { HandleKittyDiscarded(seat); });
  Listen(match.OnTurnChanged, [this](int seat) { HandleTurnChanged(seat); });
  Listen(match.OnCardPlayed, [this](int seat, Card, int) {
    if (seat == session->MyPlayerIndex()) SetHint("");
  });
  Listen(match.OnTrickWon, [this](int, int, int) { HandleTrickWon(); });
  Listen(match.OnBonusCardsGranted, [this](const CardList&) { HandleBonusCards(); });
  if (ui) {
    // The player has all the time in the world.
    for (const table::ChoicePanel* choice : std::initializer_list<const table::ChoicePanel*>{
             &ui->trump, &ui->tarneebBids, &ui->shelemBids, &ui->kitty})
      choice->clock->SetActive(false);
    for (auto& seat : ui->seats) {  // throws cost money
      seat->face->showsState = false;
      seat->face->SetInteractable(false);
      if (seat->sign) seat->sign->SetActive(false);
    }
    Run(TakeOverGiveUp());
  }
  ShowNext();
}

// Giving up only leaves the lesson. The table has wired its button by the next frame.
Routine ModeTutorialDirector::TakeOverGiveUp() {
  co_await NextFrame();
  ui->giveUp.confirm->SetTap(ModeTutorialLaunch::ExitToMenu);
}

// --- Texts and hints

void TutorialCoach::Show(std::string_view words, bool waitsForPlayer) const {
  constexpr float kHeight = 384, kHintHeight = 212, kPlace = 0.7f, kHintFromTop = 340;
  blocker->SetActive(waitsForPlayer);
  box->SetActive(!words.empty());
  text->SetText(words);
  continueButton->node.SetActive(waitsForPlayer);
  retryButton->node.SetActive(false);
  // A hint leaves room for the table's own panels and messages.
  box->SetAnchors({waitsForPlayer ? 0.04f : 0.2f, waitsForPlayer ? kPlace : 1},
                  {waitsForPlayer ? 0.96f : 0.8f, waitsForPlayer ? kPlace : 1});
  box->SetPosition({0, waitsForPlayer ? 0 : -kHintFromTop})
      .SetSize({0, waitsForPlayer ? kHeight : kHintHeight});
  text->node.Stretch(40, waitsForPlayer ? 132 : 20, 40, 30);
  CancelTweens(*box);
  box->SetScale(0.92f);
  Tween(*box).Scale(1, 0.2f).Ease(Ease::OutBack).Unscaled();
}

void ModeTutorialDirector::ShowNext() {
  if (finished) return;
  showingMessage = !messages.empty();
  session->TimeScale = showingMessage ? 0 : 1;
  coach.Show(showingMessage ? messages.front() : hint, showingMessage);
  if (showingMessage) messages.pop_front();
}

void ModeTutorialDirector::Enqueue(const std::string& text) {
  if (text.empty() || finished) return;
  messages.push_back(text);
  if (!showingMessage) ShowNext();
}

void ModeTutorialDirector::SetHint(const std::string& text) {
  if (std::exchange(hint, text) != text && !showingMessage && !finished) coach.Show(hint, false);
}

bool ModeTutorialDirector::Refuse(std::string_view warning) {
  if (ui) ui->ShowWarningToast(warning);
  return false;
}

// --- The match goes on

const TutorialTrick* ModeTutorialDirector::CurrentTrick() const {
  auto number = static_cast<size_t>(session->TrickNumber());
  return number < script->tricks.size() ? &script->tricks[number] : nullptr;
}

bool ModeTutorialDirector::IsPlayersBid() const {
  return bidCursor < script->bids.size() && script->bids[bidCursor].seat == session->MyPlayerIndex();
}

void ModeTutorialDirector::HandleTrumpChoice(int hakem) {
  if (hakem != session->MyPlayerIndex() || trumpChosen || std::exchange(trumpHintShown, true)) return;
  for (auto& text : script->beforeTrump) Enqueue(text);
  SetHint(script->trumpHint);
}

void ModeTutorialDirector::HandleTrumpChosen() {
  if (std::exchange(trumpChosen, true)) return;
  SetHint("");
  Enqueue(script->afterTrump);
}

void ModeTutorialDirector::HandleBiddingChanged() {
  if (session->IsLocalBidTurn() && IsPlayersBid()) SetHint(script->bidHint);
}

void ModeTutorialDirector::HandleBidPlaced(int seat) {
  if (bidCursor < script->bids.size() && script->bids[bidCursor].seat == seat) ++bidCursor;
  if (seat == session->MyPlayerIndex()) SetHint("");
  if (session->CurrentAuction() && session->CurrentAuction()->IsComplete()) Enqueue(script->afterBidding);
}

void ModeTutorialDirector::HandleKittyChanged() {
  if (!discardDone && session->IsLocalKittyTurn()) SetHint(script->discardHint);
}

void ModeTutorialDirector::HandleKittyDiscarded(int seat) {
  if (seat != session->MyPlayerIndex() || std::exchange(discardDone, true)) return;
  SetHint("");
  Enqueue(script->afterDiscard);
}

void ModeTutorialDirector::HandleTurnChanged(int seat) {
  if (seat < 0 || session->CurrentPhase() != GamePhase::Playing || finished) return;
  const TutorialTrick* trick = CurrentTrick();
  if (!trick) {
    if (!std::exchange(freePlayShown, true)) Enqueue(script->freePlayText);
    return;
  }
  bool isNew = session->CurrentTrick() && session->CurrentTrick()->PlayedCards().empty();
  if (isNew && beforeShown.insert(session->TrickNumber()).second) Enqueue(trick->before);
  if (seat == session->MyPlayerIndex()) SetHint(trick->hint);
}

void ModeTutorialDirector::HandleTrickWon() {
  auto won = static_cast<size_t>(session->TrickNumber() - 1);
  if (won < script->tricks.size()) Enqueue(script->tricks[won].after);
}

void ModeTutorialDirector::HandleBonusCards() {
  if (!std::exchange(flameShown, true)) Enqueue(script->flameText);
}

// --- The session asks

Card ModeTutorialDirector::ScriptedCard(int seat) {
  const TutorialTrick* trick = CurrentTrick();
  return trick ? trick->cards[seat] : Card();
}

std::optional<int> ModeTutorialDirector::ScriptedBid(int seat) {
  bool isNext = bidCursor < script->bids.size() && script->bids[bidCursor].seat == seat;
  return isNext ? std::optional(script->bids[bidCursor].bid) : std::nullopt;
}

CardList ModeTutorialDirector::FilterPlayerCards(const CardList& playable) {
  Card only = ScriptedCard(session->MyPlayerIndex());
  if (!only || playable.empty()) return playable;
  if (playable.contains(only)) return CardList{only};
  Log::Error("[ModeTutorial] Scripted card " + only.ToShortString() + " is not playable for the player.");
  return playable;
}

bool ModeTutorialDirector::AllowsPlayerCard(Card card) {
  Card only = ScriptedCard(session->MyPlayerIndex());
  return !only || card == only || Refuse("کارت مشخص‌شده را بازی کن.");
}

bool ModeTutorialDirector::AllowsTrump(int suitIndex) {
  return script->trumpHint.empty() || trumpChosen || suitIndex == script->trump ||
         Refuse("خال مشخص‌شده را حکم کن.");
}

bool ModeTutorialDirector::AllowsBid(int bid) {
  return !IsPlayersBid() || script->bids[bidCursor].bid == bid ||
         Refuse("پیشنهاد مشخص‌شده را انتخاب کن.");
}

bool ModeTutorialDirector::AllowsDiscard(const CardList& cards) {
  if (script->discards.empty() || discardDone) return true;
  bool isRight =
      cards.size() == script->discards.size() && std::all_of(script->discards.begin(), script->discards.end(),
                                                             [&](Card card) { return cards.contains(card); });
  return isRight || Refuse("همان ۴ کارتی را که گفته شد کنار بگذار.");
}

void ModeTutorialDirector::OnRoundEnded(bool won) {
  hint.clear();
  messages.clear();
  finished = true;
  if (won) ModeTutorialLaunch::MarkDone(script->modeName);
  coach.trophy->SetActive(won);
  if (session->Audio) won ? session->Audio->PlayWin() : session->Audio->PlayLose();
  coach.Show(won ? script->winText : "این بار نشد! اشکالی ندارد؛ یک بار دیگر امتحان کن.", true);
  coach.continueButton->node.GetInChildren<Label>()->SetText("بازگشت به منو");
  coach.continueButton->SetTap(ModeTutorialLaunch::ExitToMenu);
  coach.continueButton->node.SetPosition({190, 20});
  coach.retryButton->node.SetActive(true);
  coach.retryButton->SetTap(Bind(this, [this] { ModeTutorialLaunch::Start(script->modeName); }));
}

// --- The table in the lesson's shape

void ModeTutorialDirector::OnFrame() { session->FlushTutorialCalls(); }

void ModeTutorialDirector::OnLateFrame() {
  if (coach.blocker->IsActive()) coach.blocker->Parent()->BringToFront();  // over the table's messages
  if (finished || !ui) return;
  ui->reconnectingPanel->SetActive(false);
  ui->trump.reDeal->node.SetActive(false);
  KeepTrumpButtons();
  KeepBidButtons();
}

void ModeTutorialDirector::KeepTrumpButtons() {
  if (trumpChosen || script->trumpHint.empty() || session->CurrentPhase() != GamePhase::ChoosingTrump ||
      session->HakemIndex() != session->MyPlayerIndex())
    return;
  int suit = 0;
  for (auto& button : ui->trump.suits) button->SetInteractable(suit++ == script->trump);
}

void ModeTutorialDirector::KeepBidButtons() {
  if (!session->IsLocalBidTurn() || !IsPlayersBid()) return;
  const IAuction& auction = *session->CurrentAuction();
  int scripted = script->bids[bidCursor].bid;
  auto& panel = session->KittySize() > 0 ? ui->shelemBids : ui->tarneebBids;
  int bid = auction.FirstBid();
  for (auto& button : panel.bids) {
    button->SetInteractable(bid == scripted && auction.IsLegalBid(bid));
    bid += auction.BidStep();
  }
  panel.pass->SetInteractable(scripted == Auction::PassBid);
}

}  // namespace shell
