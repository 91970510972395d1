// The cards of a match: four hands in fans, the trick on the table, the deck while it is dealt. It decides
// nothing about the game, and sends only the player's own card back.
#pragma once

#include <set>

#include "match/DoviGameSession.h"
#include "table/CardInteraction.h"

namespace table {

// A "player" is a seat of the session, a "seat" here a side of the screen: 0 below, then 1 right, 2 above,
// 3 left.
class CardDealAnimator : public Component, public ICardTable {
 public:
  bool debugShowAllFaceUp = false;  // the others' cards too
  bool enableTestMode = true;       // see UI_TestDealCards

  // --- Set by the layout
  Ref<DoviGameSession> session;
  Ref<Node> cardParent;  // holds every card; neither turned nor scaled
  Ref<Node> deckSpawnPoint;
  std::vector<Ref<Node>> deckEdges;  // of the cards under the uppermost, from above
  Ref<Node> tableDropZone;
  std::array<Ref<Node>, 4> handCenters, tableSlots;  // their scale is that of their cards
  float dealDuration = 0.3f, delayBetweenCards = 0.1f;
  platform::Ease dealEase = platform::Ease::OutQuad;
  float fanRadius = 800, cardSpacingAngle = 6, maxFanAngle = 90;
  Vec2 referenceResolution{1920, 1080};  // of the canvas for which the radius is meant
  bool scaleByHeight = true;
  float playableRise = 20;  // where only some cards may be played
  float selectRise = 40;    // of the lifted card
  int playableSpacingMinHandSize = 8;
  float playableGapMultiplier = 1.65f, playableBoundaryGapMultiplier = 1.45f;
  float playableSpacingAnimDuration = 0.32f;

  Event<int> OnCutImpact;  // player

  using Hand = std::vector<Ref<CardView>>;
  const Hand& GetHand(int player) const { return handCards[Index(player)]; }  // from left to right
  CardView* GetCardView(int player, Card card) const;  // none where that hand doesn't hold it
  CardView* RemoveCard(int player, Card card);         // out of the hand; the view stays, for the caller
  CardList TableCards() const;
  CardView* TableCard(Card card) const;  // none where it doesn't lie on the table
  int ToSeatIndex(int player) const { return (player - Own() + 4) % 4; }

  // --- Hands (CardTable.cpp)
  void UpdatePlayableState(int player, const CardList& playable, bool isMyTurn);
  void ReorderHand(int player, const CardList& sorted, bool isCatchingUp);
  void RepositionHand(int player, bool isCatchingUp);
  void RepositionTable();                    // at once, once its slots have moved
  void ResetForNewRound(bool isCatchingUp);  // the own cards lie face down and can't be touched
  void ClearAll();
  void ClearTableInstant();
  void ClearTableCards(float delay, bool isCatchingUp);
  void FinishDeal();
  void RebuildFromAuthoritativeState();
  float GetResponsiveFanRadius() const;
  struct Pose {
    Vec2 position;  // in the world
    float turn = 0, scale = 1;
  };
  Pose EvaluateFanWorld(int player, int cardIndex, int totalCards) const;  // of a card in an even fan
  Pose EvaluateFanWorldAtAngle(int player, float angle) const;
  // Degrees from the middle of the fan. Playable cards get more room, at the expense of the others.
  std::vector<float> BuildFanAngles(const std::vector<bool>& isPlayable, bool expandPlayableGaps) const;

  // --- Motions (CardMotions.cpp)
  Routine DealCardsToPlayer(int player, CardList cards, bool faceUp, bool isCatchingUp);
  void PlayRemoteCard(int player, Card card, bool flipToFaceUp, int cutLevel, bool isCatchingUp) override;
  void PlayCardFaceDown(int player, Card card, Vec2 slotOffset, bool isCatchingUp);
  float SecondsUntilLanded() const;  // of the last card that was played
  void CollectCardsToPoint(Vec2 target, std::function<void()> onComplete, float delay, bool isCatchingUp);

  // --- For developers: whatever the match does, while enableTestMode is on
  void UI_TestDealCards();  // the whole deck, to all four
  void UI_ClearAllCards();
  void UI_TestGiveCardForCut();  // with a trick on the table, which it cuts when it is played

  void OnCreate() override;
  void OnFrame() override;
  void OnResize() override;

 private:
  struct Thrown {
    Ref<CardView> view;
    int player = 0;
    Vec2 offset;  // from that player's slot
  };
  static size_t Index(int player) { return static_cast<size_t>(player); }
  // Asked anew each time: a returning player's match begins before the table knows who is who.
  int Own() const { return std::max(session->MyPlayerIndex(), 0); }
  float ScaleOf(const Node& place) const;
  Pose SlotPose(const Thrown& thrown) const;
  Pose DeckPose() const;
  static void Put(Node& card, const Pose& pose);
  static void Send(Node& card, const Pose& pose, float seconds, Ease ease, float delay = 0);
  bool IsPlayable(const CardView& view) const { return playableCardIds.contains(view.Card().Id()); }
  CardView& AddCard(Card card, bool faceUp);
  void LayOnTable(int player, Card card);
  void AddTouch(CardView& view);
  static void RemoveTouch(CardView& view);
  void HandleCardPlayed(Card card);
  static void Drop(Hand& cards);
  void PutAway(Hand cards);  // what leaves a hand without being played
  void ShowTurn(int player);
  void LayDeck();            // with what isn't dealt yet
  void ShowDeck(int cards);  // as high as so many
  void Invalidate();
  void EnterCatchUpVisualMode();

  enum class Side { Face, FaceAfterFlip, Back };
  void ShowPlayedCard(int player, Card card, Side side, int cutLevel, Vec2 slotOffset, bool isCatchingUp);
  void Impact(int player, CardView& view, int cutLevel);
  void Jolt(const CardView& cutter, int cutLevel);
  Routine Collect(Hand cards, Vec2 target, std::function<void()> onComplete, float delay);
  Routine TestDeal();

  std::array<Hand, 4> handCards;
  std::vector<Thrown> tableCards;  // in the order in which they were played
  bool isLocalTurn = false;
  std::set<int> playableCardIds;
  Ref<CardView> deckVisual;
  int dealtCards = 0;
  RoutineHandle collection;
  double landsAt = 0;
  bool catchUpVisualMode = false;
};

}  // namespace table
