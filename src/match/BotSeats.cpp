// Seats without a player. One client decides for a bot, and its move travels like any player's.
#include "card_core/rules/DoviMatchConfig.h"
#include "card_core/zodar/ZodarBotPolicy.h"
#include "match/DoviGameSession.h"

namespace match {
namespace {

constexpr float kMaxZodarDelay = 4;

}  // namespace

void DoviGameSession::SeatMembers() {
  attendance = {};
  std::vector<int> bots;
  for (int seat = 0; seat < kSeatCount; ++seat) {
    const SessionMember* member = MemberAt(seat);
    if (!member || member->Type == MemberType::Bot) {
      attendance.Set(seat, Sitter::Bot);
      bots.push_back(seat);
    } else if (member->Left || member->Giveup) {  // before the match began
      attendance.Set(seat, member->Giveup ? Sitter::GaveUp : Sitter::Left);
    }
  }
  Bots.ShareLevels(bots, GetBotAssignmentSeed());
}

// The same on every client, so that all give the same seats the same levels.
int32_t DoviGameSession::GetBotAssignmentSeed() const {
  std::vector<const SessionMember*> members;
  for (const SessionMember& member : Members) members.push_back(&member);
  std::stable_sort(members.begin(), members.end(),
                   [](auto* a, auto* b) { return a->PlayerId < b->PlayerId; });
  uint32_t seed = 17;
  for (const SessionMember* member : members) {
    seed = seed * 31 + static_cast<uint32_t>(member->PlayerId);
    seed = seed * 31 + static_cast<uint32_t>(member->Type);
  }
  return static_cast<int32_t>(seed);
}

int DoviGameSession::SeatToAct() const {
  switch (currentPhase) {
    case GamePhase::Playing:
    case GamePhase::Bidding: return currentTurnIndex;
    case GamePhase::ZodarPlaying: return zodarGame->IsForcedCall() ? -1 : currentTurnIndex;
    case GamePhase::ChoosingTrump: return round.isTrumpChoiceOpen ? hakemIndex : -1;
    case GamePhase::ExchangingKitty: return round.isKittyExchangeOpen ? hakemIndex : -1;
    default: return -1;
  }
}

void DoviGameSession::TryBotAction() {
  botTurn.Stop();
  if (int seat = SeatToAct(); MayPlayBot(seat))
    botTurn = IECall(IsZodarMode() ? IE_BotZodarTurn(seat) : IE_BotTurn(seat));
}

bool DoviGameSession::MayPlayBot(int seat) const {
  return !IsCatchingUp() && seat == SeatToAct() && IsBot(seat) && GetProxyRank(MyPlayerIndex(), seat) == 0;
}

Routine DoviGameSession::IE_BotTurn(int seat) {
  BotQuestion question = AskBot(seat);
  double seconds = Bots.DrawThinkSeconds(Bots.maxDelay);
  auto search = Bots.TryStartSearch(question, seconds);
  co_await IEWait(seconds);
  if (search) co_await IE_WaitForSearch(search);
  if (!MayPlayBot(seat)) co_return;
  BotMove move = search && search->Done && search->Answer && IsLegalMove(seat, *search->Answer)
                     ? *search->Answer
                     : Bots.Decide(AskBot(seat));
  if (currentPhase == GamePhase::Playing) move.Card = ScriptedCardOr(move.Card, seat);
  if (currentPhase == GamePhase::Bidding) move.Number = Lesson().ScriptedBid(seat).value_or(move.Number);
  SendMove(seat, move);
}

Routine DoviGameSession::IE_WaitForSearch(std::shared_ptr<SearchJob> job) {
  for (int i = 0; i < 8 && !job->Done; ++i) co_await IEWait(0.05);
  if (job->Done) co_return;
  job->Policy->Cancel();
  for (int i = 0; i < 6 && !job->Done; ++i) co_await IEWait(0.05);
}

Routine DoviGameSession::IE_BotZodarTurn(int seat) {
  co_await IEWait(Bots.DrawThinkSeconds(std::min(Bots.maxDelay, kMaxZodarDelay)));
  if (!MayPlayBot(seat)) co_return;
  BotContext context = CreateBotContext(seat);
  auto decision = ZodarBotPolicy::Decide(*zodarGame, seat, context.Difficulty, context.RandomRange);
  if (decision.CallLiar && zodarGame->CanCallLiar(seat))
    SendCall("Net_ZodarCallLiar", {seat, zodarActionSeq});
  else if (zodarGame->IsLegalPlay(seat, decision.Cards))
    SendZodarPlay(seat, decision.Cards);
  else
    SendZodarFallback(seat);
}

// --- Moves of whoever is on turn

BotQuestion DoviGameSession::AskBot(int seat) {
  BotQuestion question{.Context = CreateBotContext(seat), .KittySize = gameRules->KittySize()};
  if (currentAuction) question.Auction.emplace(*currentAuction);
  switch (currentPhase) {
    case GamePhase::ChoosingTrump: question.Decision = SearchDecision::Trump; break;
    case GamePhase::Bidding: question.Decision = SearchDecision::Bid; break;
    case GamePhase::ExchangingKitty: question.Decision = SearchDecision::Discards; break;
    default: question.Decision = SearchDecision::Card; break;
  }
  return question;
}

bool DoviGameSession::IsLegalMove(int seat, const BotMove& move) const {
  switch (currentPhase) {
    case GamePhase::ChoosingTrump: return move.Number >= 0 && move.Number < kSuitCount;
    case GamePhase::Bidding: return currentAuction->IsLegalBid(move.Number);
    case GamePhase::ExchangingKitty:
      return TryParseDiscards(FormatCardIds(move.Cards), players[seat]).has_value();
    default: return GetPlayableCardsForPlayer(seat).contains(move.Card);
  }
}

void DoviGameSession::SendMove(int seat, const BotMove& move) {
  switch (currentPhase) {
    case GamePhase::ChoosingTrump: SendCall("Net_ChooseTrump", {move.Number}); break;
    case GamePhase::Bidding: SendCall("Net_PlaceBid", {seat, move.Number}); break;
    case GamePhase::ExchangingKitty: SendCall("Net_DiscardKitty", {seat, FormatCardIds(move.Cards)}); break;
    default: SendCall("Net_PlayCard", {seat, move.Card.Id()}); break;
  }
}

BotContext DoviGameSession::CreateBotContext(int seat) {
  BotContext context;
  context.Difficulty = attendance.At(seat) == Sitter::Bot ? Bots.Level(seat) : BotDifficulty::Hard;
  context.BotIndex = seat;
  context.HakemIndex = hakemIndex;
  context.TrumpSuit = trumpSuit;
  context.Hand = players[seat].Hand;
  context.Playable = GetPlayableCardsForPlayer(seat);
  if (currentPhase == GamePhase::Playing) context.Trick = currentTrick;
  context.PlayedCards = round.playedCards;
  context.PlayHistory = round.playHistory;
  if (seat == hakemIndex) context.OwnDiscards = round.discards;
  context.RoundTrump = roundTrumpSuit;
  context.TrickNumber = round.trickNumber;
  context.WinningBid = winningBid;
  context.Team0Tricks = round.tricks[0];
  context.Team1Tricks = round.tricks[1];
  context.Team0RoundPoints = round.points[0];
  context.Team1RoundPoints = round.points[1];
  context.Team0MatchScore = team0MatchScore;
  context.Team1MatchScore = team1MatchScore;
  context.WinsNeeded = DoviMatchConfig::I().WinsNeeded;
  context.RandomRange = [this](int from, int to) { return Bots.RandomRange(from, to); };
  return context;
}

}  // namespace match
