// Seats without a player. One client decides for a bot, and its move travels like any player's.
#include "card_core/bots/IBotPolicy.h"
#include "card_core/rules/DoviMatchConfig.h"
#include "card_core/zodar/ZodarBotPolicy.h"
#include "match/BotSearch.h"
#include "match/DoviGameSession.h"

namespace match {
namespace {

constexpr float kMaxZodarDelay = 4;

}  // namespace

void DoviGameSession::InitBots() {
  std::vector<BotDifficulty> levels;
  if (const auto& mode = CurrentTable->CurrentMode) {
    levels.insert(levels.end(), std::max(mode->easyBotCount, 0), BotDifficulty::Easy);
    levels.insert(levels.end(), std::max(mode->mediumBotCount, 0), BotDifficulty::Medium);
    levels.insert(levels.end(), std::max(mode->hardBotCount, 0), BotDifficulty::Hard);
  }
  while (levels.size() < 3) levels.push_back(defaultBotDifficulty);
  ShuffleListDeterministic(levels, GetBotAssignmentSeed());
  size_t next = 0;
  for (int seat = 0; seat < kSeatCount; ++seat) {
    const SessionMember* member = MemberAt(seat);
    isBot[seat] = !member || member->Type == MemberType::Bot;
    if (isBot[seat]) botDifficulties[seat] = next < levels.size() ? levels[next++] : defaultBotDifficulty;
  }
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

void DoviGameSession::MakeBot(int seat) {
  isBot[seat] = true;
  botDifficulties[seat] = BotDifficulty::Hard;
}

int DoviGameSession::SeatToAct() const {
  switch (currentPhase) {
    case GamePhase::Playing:
    case GamePhase::Bidding: return currentTurnIndex;
    case GamePhase::ZodarPlaying: return zodarGame->IsForcedCall() ? -1 : currentTurnIndex;
    case GamePhase::ChoosingTrump: return isTrumpChoiceOpen ? hakemIndex : -1;
    case GamePhase::ExchangingKitty: return isKittyExchangeOpen ? hakemIndex : -1;
    default: return -1;
  }
}

void DoviGameSession::TryBotAction() {
  currentBotActionToken = NextToken(currentBotActionToken);
  int seat = SeatToAct();
  if (IsCatchingUp() || !IsBot(seat) || !AmIProxyForPlayer(seat)) return;
  int32_t token = currentBotActionToken;
  switch (currentPhase) {
    case GamePhase::ChoosingTrump: IECall(IE_BotChooseTrump(token, seat)); break;
    case GamePhase::Playing: IECall(IE_BotPlayCard(token, seat)); break;
    case GamePhase::Bidding: IECall(IE_BotPlaceBid(token, seat)); break;
    case GamePhase::ExchangingKitty: IECall(IE_BotDiscardKitty(token, seat)); break;
    default: IECall(IE_BotZodarTurn(token, seat)); break;
  }
}

bool DoviGameSession::MayBotStillAct(int32_t actionToken, GamePhase phase, int seat) const {
  return actionToken == currentBotActionToken && currentPhase == phase && SeatToAct() == seat &&
         IsBot(seat) && AmIProxyForPlayer(seat);
}

double DoviGameSession::DrawThinkSeconds(float longest) {
  return std::uniform_real_distribution<double>(botMinDelay, std::max(botMinDelay, longest))(localRandom);
}

Routine DoviGameSession::IE_BotChooseTrump(int32_t actionToken, int seat) {
  double seconds = DrawThinkSeconds(botMaxDelay);
  auto search = TryStartSearch(seat, SearchDecision::Trump, {}, seconds);
  co_await IEWait(seconds);
  co_await IE_WaitForSearch(search);
  if (!MayBotStillAct(actionToken, GamePhase::ChoosingTrump, seat)) co_return;
  BotContext context = CreateBotContext(seat);
  auto found = TakeSearchTrump(search.get());
  SendCall("Net_ChooseTrump", {found ? *found : ToIndex(botPolicy->ChooseTrump(context))});
}

Routine DoviGameSession::IE_BotPlayCard(int32_t actionToken, int seat) {
  double seconds = DrawThinkSeconds(botMaxDelay);
  CardList playable = GetPlayableCardsForPlayer(seat);
  std::shared_ptr<SearchJob> search;
  if (playable.size() > 1) search = TryStartSearch(seat, SearchDecision::Card, playable, seconds);
  co_await IEWait(seconds);
  co_await IE_WaitForSearch(search);
  if (!MayBotStillAct(actionToken, GamePhase::Playing, seat)) co_return;
  playable = GetPlayableCardsForPlayer(seat);
  if (playable.empty()) co_return;
  Card card = TakeSearchCard(search.get(), playable);
  if (!card) {
    BotContext context = CreateBotContext(seat, playable);
    card = botPolicy->ChooseCard(context);
  }
  SendCall("Net_PlayCard", {seat, TutorialBotCard(seat, card, playable).Id()});
}

Routine DoviGameSession::IE_BotPlaceBid(int32_t actionToken, int seat) {
  double seconds = DrawThinkSeconds(botMaxDelay);
  auto search = TryStartSearch(seat, SearchDecision::Bid, {}, seconds);
  co_await IEWait(seconds);
  co_await IE_WaitForSearch(search);
  if (!MayBotStillAct(actionToken, GamePhase::Bidding, seat)) co_return;
  BotContext context = CreateBotContext(seat);
  auto found = TakeSearchBid(search.get());
  int bid = found ? *found : botPolicy->ChooseBid(context, *currentAuction);
  SendCall("Net_PlaceBid", {seat, TutorialBotBid(seat, bid)});
}

Routine DoviGameSession::IE_BotDiscardKitty(int32_t actionToken, int seat) {
  double seconds = DrawThinkSeconds(botMaxDelay);
  auto search = TryStartSearch(seat, SearchDecision::Discards, {}, seconds);
  co_await IEWait(seconds);
  co_await IE_WaitForSearch(search);
  if (!MayBotStillAct(actionToken, GamePhase::ExchangingKitty, seat)) co_return;
  auto found = TakeSearchDiscards(search.get(), seat);
  SendCall("Net_DiscardKitty", {seat, found ? *found : GetFallbackDiscards(seat)});
}

Routine DoviGameSession::IE_BotZodarTurn(int32_t actionToken, int seat) {
  co_await IEWait(DrawThinkSeconds(std::min(botMaxDelay, kMaxZodarDelay)));
  if (!MayBotStillAct(actionToken, GamePhase::ZodarPlaying, seat)) co_return;
  auto decision =
      ZodarBotPolicy::Decide(*zodarGame, seat, botDifficulties[seat], CreateBotContext(seat).RandomRange);
  if (decision.CallLiar && zodarGame->CanCallLiar(seat))
    SendCall("Net_ZodarCallLiar", {seat, zodarActionSeq});
  else if (zodarGame->IsLegalPlay(seat, decision.Cards))
    SendZodarPlay(seat, decision.Cards);
  else
    SendZodarFallback(seat);
}

BotContext DoviGameSession::CreateBotContext(int seat, const CardList& playable) {
  BotContext context;
  context.Difficulty = botDifficulties[seat];
  context.BotIndex = seat;
  context.HakemIndex = hakemIndex;
  context.TrumpSuit = trumpSuit;
  context.Hand = players[seat].Hand;
  context.Playable = playable;
  if (currentPhase == GamePhase::Playing) context.Trick = currentTrick;
  context.PlayedCards = playedCardsThisRound;
  context.PlayHistory = playHistoryThisRound;
  if (seat == hakemIndex) context.OwnDiscards = discardsThisRound;
  context.RoundTrump = roundTrumpSuit;
  context.TrickNumber = trickNumber;
  context.WinningBid = winningBid;
  context.Team0Tricks = team0Tricks;
  context.Team1Tricks = team1Tricks;
  context.Team0RoundPoints = team0RoundPoints;
  context.Team1RoundPoints = team1RoundPoints;
  context.Team0MatchScore = team0MatchScore;
  context.Team1MatchScore = team1MatchScore;
  context.WinsNeeded = DoviMatchConfig::I().WinsNeeded;
  context.RandomRange = [this](int from, int to) {
    return to <= from ? from : std::uniform_int_distribution<int>(from, to - 1)(localRandom);
  };
  return context;
}

}  // namespace match
