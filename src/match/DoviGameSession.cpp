#include "match/DoviGameSession.h"

#include <fmt/format.h>

#include "card_core/rules/DoviRules.h"
#include "card_core/rules/GameModes.h"
#include "platform/Log.h"

namespace match {

std::string_view NameOf(GamePhase phase) {
  static constexpr std::string_view kNames[] = {"WaitingForPlayers", "DealingFirstFive", "ChoosingTrump",
                                                "DealingRemaining",  "Playing",          "RoundOver",
                                                "MatchOver",         "Bidding",          "ExchangingKitty",
                                                "ZodarPlaying",      "ZodarShowdown"};
  return kNames[static_cast<int>(phase)];
}

DoviGameSession::DoviGameSession() : gameRules(std::make_shared<DoviRules>()) {}

void DoviGameSession::OnCreate() {
  AddNetMethod("Net_PlaceBid", &DoviGameSession::Net_PlaceBid);
  AddNetMethod("Net_DiscardKitty", &DoviGameSession::Net_DiscardKitty);
  AddNetMethod("Net_ChooseTrump", &DoviGameSession::Net_ChooseTrump);
  AddNetMethod("Net_PlayCard", &DoviGameSession::Net_PlayCard);
  AddNetMethod("Net_ReDeal", &DoviGameSession::Net_ReDeal);
  AddNetMethod("Net_PlayerSuspended", &DoviGameSession::Net_PlayerSuspended);
  AddNetMethod("Net_ForceGiveUp", &DoviGameSession::Net_ForceGiveUp);
  AddNetMethod("Net_SendQuickChat", &DoviGameSession::Net_SendQuickChat);
  AddNetMethod("Net_ThrowItem", &DoviGameSession::Net_ThrowItem);
  AddNetMethod("Net_ExtendVoiceChat", &DoviGameSession::Net_ExtendVoiceChat);
  AddNetMethod("Net_ZodarPlay", &DoviGameSession::Net_ZodarPlay);
  AddNetMethod("Net_ZodarCallLiar", &DoviGameSession::Net_ZodarCallLiar);
  GameSessionBase::OnCreate();
}

// --- Questions

int DoviGameSession::MyPlayerIndex() const {
  if (myPlayerIndex < 0 && OwnerPlayer) {
    auto own = std::find_if(Members.begin(), Members.end(), [&](const SessionMember& member) {
      return member.PlayerId == OwnerPlayer->PlayerId;
    });
    if (own != Members.end()) myPlayerIndex = static_cast<int>(own - Members.begin());
  }
  return myPlayerIndex;
}

int DoviGameSession::GetPlayerIndexBySessionId(int32_t playerId) const {
  for (int seat = 0; seat < kSeatCount; ++seat)
    if (const SessionMember* member = MemberAt(seat); member && member->PlayerId == playerId) return seat;
  return -1;
}

CardList DoviGameSession::GetPlayableCardsForPlayer(int seat) const {
  if (currentPhase != GamePhase::Playing || !IsSeat(seat) || seat != currentTurnIndex || players.empty())
    return {};
  CardList playable = gameRules->GetPlayableCards(players[seat], CurrentTrick());
  return seat == MyPlayerIndex() ? Lesson().FilterPlayerCards(playable) : playable;
}

bool DoviGameSession::IsLocalCardTurn() const {
  return currentPhase == GamePhase::Playing && CanUseLocalCardInteractions() &&
         MyPlayerIndex() == currentTurnIndex;
}

bool DoviGameSession::IsLocalBidTurn() const {
  int seat = MyPlayerIndex();
  return currentPhase == GamePhase::Bidding && currentAuction && !currentAuction->IsComplete() &&
         !IsCatchingUp() && !bidRequestPending && seat >= 0 && seat == currentTurnIndex && !IsBot(seat);
}

bool DoviGameSession::IsLocalKittyTurn() const {
  int seat = MyPlayerIndex();
  return IsKittyExchangeOpen() && !IsCatchingUp() && !kittyRequestPending && seat >= 0 &&
         seat == hakemIndex && !IsBot(seat);
}

bool DoviGameSession::CanUseLocalCardInteractions() const {
  int seat = MyPlayerIndex();
  return currentPhase == (IsZodarMode() ? GamePhase::ZodarPlaying : GamePhase::Playing) && !IsCatchingUp() &&
         !pendingCard && IsSeat(seat) && !IsBot(seat) && !HasGivenUp(seat);
}

// --- Turns and phases

void DoviGameSession::SetPhase(GamePhase phase) {
  currentPhase = phase;
  InvokeGameEventSafely(OnPhaseChanged, phase);
}

void DoviGameSession::CommitNextTurnState(int nextPlayerIndex) {
  StopGameplayTimer();
  InvalidatePendingLocalCardForTurnAdvance();
  currentTurnIndex = nextPlayerIndex;
  currentTurnToken = NextToken(currentTurnToken);
  if (nextPlayerIndex >= 0 && nextPlayerIndex == MyPlayerIndex()) SetCanAllCardsInteract(true);
}

void DoviGameSession::RaiseTurnChanged(int seat) {
  InvokeGameEventSafely(OnTurnChanged, seat);
  if (IsZodarMode()) return;
  int own = MyPlayerIndex();
  InvokeGameEventSafely(OnPlayableCardsUpdated, own, GetPlayableCardsForPlayer(own),
                        own >= 0 && seat == own && currentPhase != GamePhase::Bidding);
}

// --- Calls

bool DoviGameSession::SendCall(std::string_view methodName, const Arguments& arguments) {
  if (!isTutorial) return NetCall(methodName, arguments);
  tutorialCalls.emplace_back(methodName, arguments);
  return true;
}

int DoviGameSession::CallerSeat() const {
  return Caller() ? GetPlayerIndexBySessionId(Caller()->PlayerId) : -1;
}

bool DoviGameSession::MayCallerActFor(int seat) const {
  int caller = CallerSeat();
  if (!IsSeat(seat) || caller < 0) return false;
  return caller == seat || (IsBot(seat) && GetProxyRank(caller, seat) == 0) || IsTurnOverdue(seat);
}

// --- What may fail without touching the match

std::string DoviGameSession::EventGuard::State() const {
  return fmt::format("Core state was preserved. Phase={}, Turn={}, Trick={}.", NameOf(session.currentPhase),
                     session.currentTurnIndex, session.round.trickNumber);
}

void DoviGameSession::RunPresentationSafely(const char* context, const std::function<void()>& action) const {
  try {
    action();
  } catch (const std::exception& error) {
    Log::Error(fmt::format("[DOVI-001][Presentation:{}] Presentation failed. {}", context,
                           EventGuard(*this, context).State()));
    Log::Exception(error.what());
  }
}

void DoviGameSession::PlaySound(const char* context, const std::function<void(IMatchAudio&)>& sound) const {
  if (IsCatchingUp() || !Audio) return;
  RunPresentationSafely(context, [&] { sound(*Audio.Get()); });
}

}  // namespace match
