// One match of any mode, from the first deal to the last score.
#pragma once

#include <array>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "card_core/rules/IGameRules.h"
#include "card_core/zodar/ZodarGame.h"
#include "match/Attendance.h"
#include "match/CatchUpMode.h"
#include "match/EventSafety.h"
#include "match/MatchBots.h"
#include "match/PendingCard.h"
#include "match/Surroundings.h"
#include "match/TableConfig.h"
#include "match/TurnTimerManager.h"
#include "sessions/GameSessionBase.h"

namespace match {

enum class GamePhase : int32_t {
  WaitingForPlayers = 0,
  DealingFirstFive = 1,
  ChoosingTrump = 2,
  DealingRemaining = 3,
  Playing = 4,
  RoundOver = 5,
  MatchOver = 6,
  Bidding = 7,
  ExchangingKitty = 8,
  ZodarPlaying = 9,
  ZodarShowdown = 10
};
std::string_view NameOf(GamePhase phase);

// A match without a server: this device's player on seat 0, and three bots.
struct BotMatch {
  std::string mode = "Table_1";
  int wins = 1;         // that end the match; 0 for as many as the mode asks
  int32_t seed = 4711;  // the same one deals the same cards
  JsonObject switches;  // of the mode, such as {"CoupOnJack": false}; those that are missing are on
  std::array<std::string, 4> names = {"", "حریف", "یار تو", "حریف"};  // "" for the player's own
  std::array<FlexData, 4> avatars;                                    // some picture where there is none
};

// Every client runs this same state machine on the same calls and the same draws, so all of the state is the
// same on all of them at the same session time. Only the own seat, a card on its way and what the table shows
// differ.
//
// The table reads the state and listens to the events; the player's wishes go through the Request... methods.
// Those send a call, and the state changes when it comes back. Seats are places in the session's list of
// members; seats 0 and 2 play against 1 and 3.
class DoviGameSession : public GameSessionBase {
 public:
  DoviGameSession();

  // --- Settings, set before the session wakes
  float playCardEchoRetrySeconds = 1.5f;
  float playCardEchoTimeoutSeconds = 5;
  float reDealMinimumRemainingSeconds = 5;
  float reDealPendingTimeoutSeconds = 10;
  int desyncSamplePercent = 10;          // of matches whose clients report their state after each round
  float remoteTimeoutTakeoverDelay = 6;  // at least 1
  int maxMissedTurnsBeforeAfk = 3;
  bool enableAfkKick = true;
  float afkKickTimeout = kSeatIsKept;  // seconds from the suspension to the loss of the seat
  int maxSdkFixedStepsPerFrame = 8;
  int maxSimulationTicksPerFrame = 8;

  // --- The table and its sounds; each may be missing
  Behind<ICardTable> DealAnimator;
  Behind<IMatchAudio> Audio;
  TurnTimerManager Timer;
  CatchUpMode CatchUp;
  MatchBots Bots;

  // --- Events. While the match catches up, subscribers draw the end state at once.
  GAME_EVENT(OnBidPlaced, int, int);  // seat, bid
  GAME_EVENT(OnBiddingChanged);
  GAME_EVENT(OnPhaseChanged, GamePhase);
  GAME_EVENT(OnCardsDealt);
  GAME_EVENT(OnTurnChanged, int);            // seat, or -1 while nobody is to act
  GAME_EVENT(OnCardPlayed, int, Card, int);  // seat, card, cut level. A full trick has been replaced by then
  GAME_EVENT(OnTrickWon, int, int, int);     // seat, tricks of team 0 and 1
  GAME_EVENT(OnRoundOver, int);              // winning team
  GAME_EVENT(OnHakemMustChooseTrump, int, const CardList&);  // seat, the cards to choose from
  GAME_EVENT(OnTrumpChosen, Suit);
  GAME_EVENT(OnTrumpCoup, int, Suit);  // winner of the trick, new trump
  GAME_EVENT(OnBonusCardsGranted, const CardList&);
  GAME_EVENT(OnRoundScored, int, int, int);  // winning team, what it gained, its match score
  GAME_EVENT(OnMatchOver, int);              // winning team
  GAME_EVENT(OnCatchupCompletedEvent);       // draw everything anew
  GAME_EVENT(OnSitterChanged, int, Sitter);  // seat, who plays it from now on
  GAME_EVENT(OnPlayableCardsUpdated, int, const CardList&, bool);  // own seat, cards, whether it is on turn
  GAME_EVENT(OnLocalPlayerAfkStateChanged, bool);                  // suspended
  GAME_EVENT(OnThrowableReceived, int, int, const std::string&);   // from seat, at seat, item
  GAME_EVENT(OnLocalCardPredictionRollback, Card);                 // back into the hand
  GAME_EVENT(OnDealClearAll);
  GAME_EVENT(OnDealBatch, int, const CardList&, bool);  // seat, cards, whether the player may see them
  GAME_EVENT(OnDealAllDone);
  GAME_EVENT(OnQuickChatReceived, int, int);  // seat, message
  GAME_EVENT(OnKittyChanged);
  GAME_EVENT(OnKittyDiscarded, int);  // seat
  GAME_EVENT(OnZodarRoundStarted);
  GAME_EVENT(OnZodarCardsPlayed, int, int);  // seat, how many
  GAME_EVENT(OnZodarShowdown, const ZodarShowdown&);
  GAME_EVENT(OnZodarShot, const ZodarShot&);
  GAME_EVENT(OnReDealRequestFailed, const std::string&);  // a text for the player, or empty
  // The server has ended the match too early: it can't go on, and nobody has lost.
  GAME_EVENT(OnMatchBrokenOff);
  // The server has settled the match, some time after OnMatchOver; no result if it sent none.
  GAME_EVENT(OnMatchSettled, const std::optional<FinishResult>&);

  // --- The state
  GamePhase CurrentPhase() const { return currentPhase; }
  const std::vector<Player>& Players() const { return players; }  // four, once the match has started
  int MyPlayerIndex() const;                                      // -1 while unknown
  int HakemIndex() const { return hakemIndex; }
  int CurrentTurnIndex() const { return currentTurnIndex; }
  const TrickManager* CurrentTrick() const { return currentTrick ? &*currentTrick : nullptr; }
  int TrickNumber() const { return round.trickNumber; }  // completed in this round
  Suit TrumpSuit() const { return trumpSuit; }
  int Team0Tricks() const { return round.tricks[0]; }
  int Team1Tricks() const { return round.tricks[1]; }
  int Team0RoundPoints() const { return round.points[0]; }
  int Team1RoundPoints() const { return round.points[1]; }
  int DiscardedPoints() const { return round.discardedPoints; }  // counted only when the round is over
  int Team0MatchScore() const { return team0MatchScore; }
  int Team1MatchScore() const { return team1MatchScore; }
  const IAuction* CurrentAuction() const { return currentAuction.get(); }
  int WinningBid() const { return winningBid; }
  int RedealCount() const { return redealCountInCurrentHand; }
  int CurrentHand() const { return currentHandInRound; }  // the round's number, from 1
  const IGameRules& Rules() const { return *gameRules; }
  const std::string& ActiveModeName() const { return activeModeName; }
  bool SupportsReDeal() const { return gameRules->SupportsReDeal(); }
  bool HidesCardsUntilTrump() const { return gameRules->HidesCardsUntilTrump(); }
  int KittySize() const { return gameRules->KittySize(); }
  int CardsInDeck() const { return round.deck ? round.deck->Remaining() : 0; }  // not dealt yet
  bool IsBonusCard(Card card) const { return gameRules->IsBonusCard(card); }
  bool IsCardPlayed(Card card) const { return round.playedCards.contains(card); }
  bool HasSessionStarted() const { return hasSessionStarted; }
  // Whether its player sits there now, and if not, why.
  Sitter SitterAt(int seat) const { return attendance.At(seat); }
  bool IsBot(int seat) const { return IsSeat(seat) && attendance.IsBot(seat); }
  bool HasGivenUp(int seat) const { return IsSeat(seat) && SitterAt(seat) == Sitter::GaveUp; }
  // The legal cards of the seat on turn; empty for any other.
  CardList GetPlayableCardsForPlayer(int seat) const;
  // The same on every client at the same point of the match.
  uint32_t ComputeRoundStateHash() const;

  // --- What the player may do now
  bool IsLocalCardTurn() const;
  bool IsLocalBidTurn() const;
  bool IsLocalKittyTurn() const;
  bool IsKittyExchangeOpen() const {
    return currentPhase == GamePhase::ExchangingKitty && round.isKittyExchangeOpen;
  }
  bool CanUseLocalCardInteractions() const;
  // Whether the own cards may be played by touch. Cards ask it at every touch and keep no copy.
  bool CanAllCardsInteract() const { return canAllCardsInteract && !IsCatchingUp(); }
  void SetCanAllCardsInteract(bool on) { canAllCardsInteract = on; }

  // --- Catching up with the server
  bool IsCatchingUp() const { return CatchUp.IsOn(); }
  double CatchUpBacklogSeconds() const { return CatchUp.BacklogSeconds(); }
  int LastCatchUpProcessedTicks() const { return CatchUp.ProcessedTicks(); }
  void EnterCatchUpMode() { CatchUp.Enter(); }  // ends by itself once the match is level
  void ExitCatchUpMode();

  // --- Zodar
  const ZodarGame* Zodar() const { return zodarGame.get(); }
  bool IsZodarMode() const { return zodarGame != nullptr; }
  int ZodarActionSeq() const { return zodarActionSeq; }
  int ZodarWinnerIndex() const { return zodarGame ? zodarGame->Winner() : -1; }
  bool CanLocalZodarPlay() const;
  bool CanLocalZodarCall() const;
  bool IsZodarGhost(int seat) const;  // out of the game, and only watching

  // --- The player's wishes
  void RequestPlaceBid(int bid);
  void RequestDiscardKitty(const CardList& cards);
  bool RequestChooseTrump(int suitIndex);  // whether the choice is on its way
  // Whether the card is on its way; it lies on the table then. Otherwise it stays in the hand.
  bool RequestPlayCard(int cardId);
  void RequestReDeal();  // costs what MatchEconomyManager's prices say for ReDealModeName
  std::string ReDealModeName() const;
  bool IsReDealPending() const;
  void ClearReDealPending() { reDealPending = false; }
  void RequestReturnFromAfk();
  // To the menu, which says why where the player didn't ask for it. A match that still runs is lost.
  void Leave(std::string_view why = {});
  std::string menuScene = "Menu";
  // How long a suspended player still has before the match goes on without them; 0 for everybody else.
  double SecondsUntilGiveUp(int seat) const;
  void RequestZodarPlay(std::span<const int> cards);
  void RequestZodarCall();
  void RequestSendQuickChat(int messageId);
  void RequestThrowItem(int targetPlayerIndex, const std::string& itemId);
  void RequestExtendVoiceChatGlobal();
  // Once in a match, whoever asks first. Nothing without a table definition.
  void RequestMatchReward(const std::optional<GameModeConfig>& modeConfig, bool isWinner, int myPoints);
  void RequestMatchReward(const std::string& modeName, CurrencyType rewardType, bool isWinner, int myPoints,
                          const std::optional<GameModeConfig>& modeConfig);

  // --- Without a server. To be called before the session wakes.
  void PlayAgainstBots(const BotMatch& setup = {});

  // --- Tutorials
  bool IsTutorial() const { return isTutorial; }
  void FlushTutorialCalls();  // once a frame: plays the moves that a tutorial keeps to itself

  void EnableHardBotTakeover(int seat);
  void DisableBotTakeover(int seat);

  void OnCreate() override;
  void OnStart() override;
  void OnFrame() override;
  void OnLateFrame() override;
  void NetStart() override;
  void NetUpdate() override;

 protected:
  void OnSessionStart() override;
  void OnEnterMember(SessionMember& member) override;
  void OnExitMember(SessionMember& member) override;
  void OnGiveUpMember(SessionMember& member) override;
  void OnFinishedGame(const std::optional<FinishResult>& result) override;
  void OnSessionEnd() override;

 private:
  friend struct MatchProbe;  // tests

  // --- The calls that every client applies. Each checks the sender and the state; a call that doesn't fit is
  // ignored, on every client alike.
  void Net_PlaceBid(int32_t seat, int32_t bid);
  void Net_DiscardKitty(int32_t seat, const std::string& cardIds);
  void Net_ChooseTrump(int32_t suitIndex);
  void Net_PlayCard(int32_t seat, int32_t cardId);
  void Net_ReDeal();
  void Net_PlayerSuspended(int32_t seat, bool isSuspended);
  void Net_ForceGiveUp(int32_t seat);
  void Net_SendQuickChat(int32_t seat, int32_t messageId);
  void Net_ThrowItem(int32_t seat, int32_t targetSeat, const std::string& itemId);
  void Net_ExtendVoiceChat();
  void Net_ZodarPlay(int32_t seat, int32_t actionSeq, int32_t card0, int32_t card1, int32_t card2);
  void Net_ZodarCallLiar(int32_t seat, int32_t actionSeq);

  // --- DoviGameSession.cpp: what all of the match uses
  void SetPhase(GamePhase phase);
  // Begins every bidding turn, card turn and Zodar turn. Whatever still waits for an older turn compares its
  // turn token with the new one, and ends.
  void CommitNextTurnState(int nextPlayerIndex);
  static int32_t NextToken(int32_t token) { return token < 0 || token == INT32_MAX ? 1 : token + 1; }
  void RaiseTurnChanged(int seat);  // and, but for Zodar, which cards the player may play
  bool SendCall(std::string_view methodName, const Arguments& arguments);  // a tutorial keeps it to itself
  // The seat of the member whose call is being applied; -1 for a viewer.
  int CallerSeat() const;
  // A player may act for the own seat; the client with proxy rank 0 for a bot's; everybody for a seat whose
  // turn is overdue. Every client answers the same.
  bool MayCallerActFor(int seat) const;
  static bool IsSeat(int seat) { return seat >= 0 && seat < kSeatCount; }
  const SessionMember* MemberAt(int seat) const {
    return seat >= 0 && seat < static_cast<int>(Members.size()) ? &Members[seat] : nullptr;
  }
  int GetPlayerIndexBySessionId(int32_t playerId) const;

  struct EventGuard final : SubscriberGuard {
    EventGuard(const DoviGameSession& session, const char* eventName)
        : SubscriberGuard("GameEvent", eventName), session(session) {}
    std::string State() const override;
    const DoviGameSession& session;
  };
  template <class... Args, class... Given>
  void InvokeGameEventSafely(const NamedEvent<Args...>& event, Given&&... args) const {
    EventGuard guard(*this, event.Name());
    event(std::forward<Given>(args)...);
  }
  // Sounds, animations, chat: may fail without touching the match. Sounds rest while it catches up.
  void RunPresentationSafely(const char* context, const std::function<void()>& action) const;
  void PlaySound(const char* context, const std::function<void(IMatchAudio&)>& sound) const;

  // --- MatchStart.cpp: members, rules, the first draws
  void RestoreMatchRulesFromSession();
  static bool ReadRuleSwitch(const SessionMember* authority, const char* key);
  static std::string GetOwnNickname();

  // --- Deal.cpp: deal, bids, kitty, trump. What begins with IE_ takes its time, by the session's clock.
  Routine IE_StartRound();
  Routine IE_DealAndStartBidding();
  Routine IE_DealRemaining();  // the steps after the hakem's first cards, or all
  void BeginBiddingTurn();
  Routine IE_BeginKittyExchange();
  void BeginTrumpSelection(CardList hakemCards);
  Routine IE_DealAndStartPlay();
  CardList DealTo(int seat, int count, bool visible);
  static std::string FormatCardIds(const CardList& cards);
  std::optional<CardList> TryParseDiscards(std::string_view cardIds, const Player& player) const;

  // --- CardPlay.cpp: card turns, and the player's own card before the server has relayed it
  void SetNextTurn(int nextPlayerIndex);
  void NotifyAndRunCommittedTurn();
  // How strongly the card would cut the trick on the table: 0 for a plain play.
  int GetCutLevel(Card card) const;
  void ShowLocalCard(Card card, const char* context);
  bool CanPendingLocalCardStillBeAccepted() const;
  void WatchPendingLocalCard();                          // once a frame
  bool RetryPendingLocalCardAction(const char* reason);  // false where the card can't be accepted any more
  // With a rollback, a card that the hand still holds goes back into it.
  void ClearPendingLocalCardAction(bool requestVisualRollback);
  void ReconcilePendingLocalCardAction() { ClearPendingLocalCardAction(true); }
  void InvalidatePendingLocalCardForTurnAdvance() { ClearPendingLocalCardAction(false); }
  bool HandlePendingLocalCardAtTurnTimeout();  // whether that answers the time-out

  // --- RoundEnd.cpp: tricks, rounds, the match's end
  int CompleteTrick();  // the winner's seat
  Routine IE_CompleteTrickTransition(int winner);
  Routine IE_EndRound(int winningTeam);
  RoundContext GetRoundContext(int winningTeam) const;
  void EndMatch(int winnerTeam);
  void BreakOff();
  void ClaimReward(bool isWinner, int points);
  std::optional<FinishInfo> GetFinishInfo() const;  // none, and a line in the log, for a team without members

  // --- ReDeal.cpp
  int32_t GenerateDeterministicSeed();
  void FailReDealRequest(const std::string& message);
  void WatchReDeal();

  // --- RoundHash.cpp
  void ReportRoundHashForDesyncCheck();
  bool IsDesyncSampled(std::string_view sessionId) const;
  static uint32_t HashValue(uint32_t hash, int32_t value);

  // --- Absence.cpp: turn timers, time-outs, players who are away
  // For the turn in force. Its phase decides how long it may take.
  void StartTimerOfTurn(bool isGivenBack = false);
  void StopGameplayTimer();
  double SecondsOverdue() const;  // of the turn in force, since its consequences began
  // Whether the seat's turn has lasted so long that its own client should have answered the time-out. The
  // same on every client.
  bool IsTurnOverdue(int seat) const;
  double TakeoverDelay() const { return std::max(remoteTimeoutTakeoverDelay, 1.0f); }
  void HandleTurnTimeout();
  void AnswerOwnTimeout();
  bool MustBeSuspended(int seat) const;  // rather than be played for once more
  void RecordAcceptedTurnAction(int seat);
  // Which client acts for a seat that can't, a bot's or a silent player's: the one with rank 0 at once, the
  // next only if that had no effect. -1 for a client that never does.
  int GetProxyRank(int client, int seat) const;
  Routine IE_TryRemoteTimeoutTakeover(int seat);
  void SendFallbackMove(int seat);
  void SendSuspendState(bool isSuspended);
  // Every change of who plays a seat during the match. Whoever gave up stays away.
  void SetSitter(int seat, Sitter sitter);
  // A player has returned: if the seat is on turn, the own table offers the turn again. Its time begins anew,
  // but only once, so that leaving and returning can't stop the match.
  void GiveTurnBack(int seat);
  Routine IE_GiveUpTimer(int seat);
  void StopAllSuspendTimers();
  void ForceGiveUp(int seat);

  // --- BotSeats.cpp
  void SeatMembers();
  int32_t GetBotAssignmentSeed() const;
  int SeatToAct() const;  // -1 when nobody is
  // To be called whenever a bot may have got the turn. Stops a bot turn that still runs.
  void TryBotAction();
  bool MayPlayBot(int seat) const;  // this client, now
  Routine IE_BotTurn(int seat);
  Routine IE_WaitForSearch(std::shared_ptr<SearchJob> job);
  Routine IE_BotZodarTurn(int seat);
  BotContext CreateBotContext(int seat);
  BotQuestion AskBot(int seat);
  // Moves of the seat to act, but for Zodar.
  bool IsLegalMove(int seat, const BotMove& move) const;
  void SendMove(int seat, const BotMove& move);

  // --- ZodarFlow.cpp
  static ZodarSettings ReadZodarSettings(const SessionMember* authority);
  Routine IE_ZodarStartMatch();
  void StartZodarRound(int starter);
  Routine IE_ZodarBeginRoundAfterDeal();
  double GetZodarDealSeconds() const;
  void BeginZodarTurn();
  Routine IE_ZodarForcedCall(int32_t turnToken);
  void ResolveZodarCall(int challenger);
  Routine IE_ZodarShowdown(ZodarShowdown showdown);
  void SendZodarPlay(int seat, std::span<const int> cards);
  void SendZodarFallback(int seat);

  // --- TutorialHooks.cpp: outside a tutorial they let everything pass
  void StartTutorialSandbox(const std::string& modeName);
  void TutorialOnSessionStart();
  void TutorialPrepareRound();
  bool TutorialHandlesRoundEnd(int winningTeam);
  ITutorialDirector& Lesson() const;
  Card ScriptedCardOr(Card chosen, int seat) const;

  // --- CatchUp.cpp
  void OnCatchupFinished();

  // --- The match
  GamePhase currentPhase = GamePhase::WaitingForPlayers;
  std::shared_ptr<IGameRules> gameRules;
  std::string activeModeName;
  std::unique_ptr<ZodarGame> zodarGame;
  std::vector<Player> players;
  bool hasSessionStarted = false;
  int team0MatchScore = 0, team1MatchScore = 0;
  int32_t initialBaseSeed = -1;
  int currentHandInRound = 0;
  bool rewardClaimed = false;
  bool isBrokenOff = false;
  mutable int myPlayerIndex = -1;

  // --- The round
  int32_t roundSeed = 0;
  int redealCountInCurrentHand = 0;
  int hakemIndex = 0;        // who chooses trump; in bidding modes the auction's winner
  int roundDealerIndex = 0;  // who was hakem when the round began
  std::unique_ptr<IAuction> currentAuction;
  int winningBid = 0;
  Suit trumpSuit = Suit::Clubs;       // in force
  Suit roundTrumpSuit = Suit::Clubs;  // as chosen

  // What begins anew with each deal.
  struct Round {
    std::optional<Deck> deck;
    bool isKittyExchangeOpen = false;
    bool isTrumpChoiceOpen = false;  // closed again while a re-deal begins
    int trickNumber = 0;
    std::array<int, 2> tricks{}, points{};  // by team
    int discardedPoints = 0;                // the hakem's team gets them
    CardList playedCards;
    PlayHistory playHistory;
    CardList discards;
    int validCuts = 0;              // in the trick on the table
    bool pendingTrumpCoup = false;  // told after the trick
    CardList pendingBonusCards;     // the same
  };
  Round round;

  // --- The trick and the turn
  std::optional<TrickManager> currentTrick;
  int currentTurnIndex = -1;  // while nobody is to act
  int32_t currentTurnToken = 0;

  // --- On its way to the server
  bool bidRequestPending = false;
  bool kittyRequestPending = false;
  PendingCard pendingCard;
  int32_t localPlayActionSequence = 0;  // counts the player's cards
  bool reDealPending = false;
  double reDealPendingUntil = 0;
  bool canAllCardsInteract = true;

  // --- Who plays, and for whom somebody else does
  Attendance attendance;
  std::array<RoutineHandle, kSeatCount> suspendTimers;
  RoutineHandle takeover;  // of a turn whose time is up
  bool isTurnGivenBack = false;
  RoutineHandle botTurn;

  int zodarActionSeq = 0;

  // --- Tutorial
  bool isTutorial = false;
  Behind<ITutorialDirector> tutorial;
  TutorialDeal tutorialScript;
  std::deque<std::pair<std::string, Arguments>> tutorialCalls;
};

}  // namespace match
