// A tutorial is a match without a server: scripted cards, a director who is asked before each move, and calls
// that never leave this device.
#include <fmt/format.h>

#include "card_core/rules/TreasureRules.h"
#include "card_core/rules/UpsideRules.h"
#include "match/DoviGameSession.h"
#include "platform/Log.h"
#include "server_client/core/QuarnServer.h"

namespace match {
namespace {

constexpr int kCallsPerFlush = 32;

}  // namespace

void DoviGameSession::StartTutorialSandbox(const std::string& modeName) {
  isTutorial = true;
  if (!Tutorials->Begin || !Tutorials->Begin(*this, modeName, tutorialScript, tutorial)) {
    Log::Error(fmt::format("[ModeTutorial] No script for mode '{}'.", modeName));
    if (Tutorials->ExitToMenu) Tutorials->ExitToMenu();
    return;
  }
  Bots.minDelay = 0.7f;
  Bots.maxDelay = 1.3f;
  TimeScale = 0;  // until the director lets it go
  PlayAgainstBots({.mode = modeName, .wins = 0, .seed = 12345});
}

void DoviGameSession::TutorialOnSessionStart() {
  if (!isTutorial) return;
  hakemIndex = tutorialScript.startIndex;
  Bots.SetLevels(BotDifficulty::Easy);
}

// The script's hands, in the order in which this mode deals.
void DoviGameSession::TutorialPrepareRound() {
  if (!isTutorial) return;
  const TutorialDeal& script = tutorialScript;
  std::vector<DealStep> steps;
  if (!gameRules->CreateAuction(hakemIndex, kSeatCount) && gameRules->InitialDealCount() > 0)
    steps.push_back({0, gameRules->InitialDealCount()});
  for (DealStep step : gameRules->RemainingDealSteps()) steps.push_back(step);

  CardList order;
  std::array<int, kSeatCount> dealt{};
  for (DealStep step : steps) {
    int seat = (hakemIndex + step.SeatOffsetFromHakem) % kSeatCount;
    for (int i = 0; i < step.CardCount; ++i) {
      if (dealt[seat] == script.hands[seat].size())
        return Log::Error(
            fmt::format("[ModeTutorial] {}: player {} has too few scripted cards.", script.modeName, seat));
      order.push_back(script.hands[seat][dealt[seat]++]);
    }
  }
  for (int seat = 0; seat < kSeatCount; ++seat)
    if (int left = script.hands[seat].size() - dealt[seat])
      Log::Error(
          fmt::format("[ModeTutorial] {}: player {} has {} cards too many.", script.modeName, seat, left));
  order.append(script.kitty);
  round.deck = Deck::FromOrder(order, 2);

  if (auto* treasure = dynamic_cast<TreasureRules*>(gameRules.get()); treasure && script.bomb)
    treasure->OverrideRoundState(script.stars, script.bomb, script.goldenTrick);
  if (auto* upside = dynamic_cast<UpsideRules*>(gameRules.get())) {
    upside->PreferredFlameCards.reset();
    for (Card card : script.flameCards) upside->PreferredFlameCards.set(card.Id());
  }
}

bool DoviGameSession::TutorialHandlesRoundEnd(int winningTeam) {
  if (!isTutorial) return false;
  StopGameplayTimer();
  RoundScore score = gameRules->ScoreRound(GetRoundContext(winningTeam));
  SetPhase(GamePhase::RoundOver);
  Lesson().OnRoundEnded(TeamOfSeat(std::max(MyPlayerIndex(), 0)) == score.WinningTeam);
  return true;
}

ITutorialDirector& DoviGameSession::Lesson() const {
  static struct : ITutorialDirector {
  } none;
  return tutorial ? *tutorial.Get() : none;
}

Card DoviGameSession::ScriptedCardOr(Card chosen, int seat) const {
  Card scripted = Lesson().ScriptedCard(seat);
  if (!scripted) return chosen;
  if (GetPlayableCardsForPlayer(seat).contains(scripted)) return scripted;
  Log::Error(fmt::format("[ModeTutorial] Scripted card {} is not playable for player {}.",
                         scripted.ToShortString(), seat));
  return chosen;
}

void DoviGameSession::FlushTutorialCalls() {
  for (int i = 0; i < kCallsPerFlush && !tutorialCalls.empty(); ++i) {
    auto [name, arguments] = std::move(tutorialCalls.front());
    tutorialCalls.pop_front();
    std::vector<Value> values;
    for (const Argument& argument : arguments) values.push_back(argument.Get());
    if (RunNetMethod(name, values, OwnerPlayer) == CallEnd::NotFound)
      Log::Error(fmt::format("[ModeTutorial] Local call target '{}' was not found.", name));
  }
}

}  // namespace match
