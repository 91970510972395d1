// How cards travel: from the deck, onto the table, to the winner.
#include "platform/Chance.h"
#include "platform/motion/Tween.h"
#include "platform/time/Clock.h"
#include "table/CardDealAnimator.h"
#include "table/DoviAudioManager.h"
#include "table/Moments.h"
#include "ui_kit/UIShakeTest.h"

namespace table {
namespace {

// The table's own: never the session's shared draws.
float Between(float low, float high) { return std::uniform_real_distribution<float>(low, high)(Chance()); }

void Flip(CardView& view, bool faceUp, float half) {
  Tween(view.node).TurnY(90, half).Ease(Ease::InQuad).Then([&view, faceUp, half] {
    view.SetFaceUp(faceUp);
    Tween(view.node).TurnY(0, half).Ease(Ease::OutQuad);
  });
}

}  // namespace

Routine CardDealAnimator::DealCardsToPlayer(int player, CardList cards, bool faceUp, bool isCatchingUp) {
  if (cards.empty()) co_return;
  Pose deck = DeckPose();
  if (isCatchingUp) {
    EnterCatchUpVisualMode();
    FinishDeal();
  } else if (!deckVisual) {
    LayDeck();
  }
  Hand& hand = handCards[Index(player)];
  size_t before = hand.size();
  for (int k = 0; k < cards.size(); ++k) {
    CardView* view = nullptr;
    if (k == kCardCount - 1 - dealtCards && deckVisual) {
      view = std::exchange(deckVisual, nullptr);  // the last one is the deck itself
      view->Init(cards[k], false);
    } else {
      view = &AddCard(cards[k], false);
      Put(view->node, {deck.position, deck.turn, deck.scale * 0.5f});
    }
    if (deckVisual) view->node.SetSiblingIndex(deckVisual->node.SiblingIndex());
    hand.push_back(view);
    if (player == Own()) AddTouch(*view);
  }
  for (size_t i = 0; i < hand.size(); ++i) {
    CardView& view = *hand[i];
    bool isNew = i >= before;
    if (isNew && (faceUp || debugShowAllFaceUp)) view.SetFaceUp(true);
    Pose pose = EvaluateFanWorld(player, static_cast<int>(i), static_cast<int>(hand.size()));
    if (auto* touch = view.node.Get<CardInteraction>())
      touch->UpdateRestPose(pose.position, pose.turn, pose.scale, isCatchingUp);
    if (isCatchingUp) {
      Put(view.node, pose);
      continue;
    }
    CancelTweens(view.node);
    if (!isNew) {
      Send(view.node, pose, dealDuration, Ease::OutQuart);
      continue;
    }
    float delay = static_cast<float>(i - before) * delayBetweenCards;
    int left = kCardCount - dealtCards - static_cast<int>(i - before) - 1;
    Tween(view.node)
        .MoveWorld(pose.position, dealDuration)
        .Ease(dealEase)
        .Delay(delay)
        .OnStart([this, &view, left] {
          view.Land(dealDuration);
          if (deckVisual) ShowDeck(left);  // after a long frame the deal may be over
          if (DoviAudioManager::Instance) DoviAudioManager::Instance->PlayCardDeal();
        });
    Tween(view.node).Turn(pose.turn, dealDuration).Ease(dealEase).Delay(delay);
    Tween(view.node).Scale(pose.scale, dealDuration).Ease(Ease::OutBack).Delay(delay);
  }
  if (isCatchingUp) co_return;
  dealtCards += cards.size();
  if (dealtCards >= kCardCount) FinishDeal();
  co_await Seconds(delayBetweenCards * static_cast<float>(cards.size()) + dealDuration);
}

void CardDealAnimator::PlayRemoteCard(int player, Card card, bool flipToFaceUp, int cutLevel,
                                      bool isCatchingUp) {
  ShowPlayedCard(player, card, flipToFaceUp ? Side::FaceAfterFlip : Side::Face, cutLevel, {}, isCatchingUp);
}

void CardDealAnimator::PlayCardFaceDown(int player, Card card, Vec2 slotOffset, bool isCatchingUp) {
  ShowPlayedCard(player, card, Side::Back, 0, slotOffset, isCatchingUp);
}

void CardDealAnimator::ShowPlayedCard(int player, Card card, Side side, int cutLevel, Vec2 slotOffset,
                                      bool isCatchingUp) {
  if (isCatchingUp) EnterCatchUpVisualMode();
  if (debugShowAllFaceUp && side == Side::Back) side = Side::Face;
  bool isOwn = player == session->MyPlayerIndex();
  Hand& hand = handCards[Index(player)];
  auto found = std::find_if(hand.rbegin(), hand.rend(), [&](auto& view) { return view->Card() == card; });
  if (found == hand.rend()) {
    // The echo of a card that lies there already moves nothing. Of the others' cards only the backs are
    // known.
    if (TableCards().contains(card) || isOwn || hand.empty()) return;
    found = hand.rbegin();
    (*found)->Init(card, false);
  }
  CardView& view = **found;
  hand.erase(std::next(found).base());
  view.SetTurnIndicatorActive(false);
  view.SetPlayable(true);
  if (side != Side::FaceAfterFlip || isOwn || isCatchingUp) view.SetFaceUp(side != Side::Back);
  tableCards.push_back({view, player, slotOffset});
  Pose pose = SlotPose(tableCards.back());
  RemoveTouch(view);  // puts it back first, if a finger still holds it
  view.node.BringToFront();
  CancelTweens(view.node);

  bool flips = side == Side::FaceAfterFlip && !isOwn;
  if (isCatchingUp) {
    Put(view.node, pose);
  } else if (cutLevel) {
    constexpr float kSeconds = Moments::kCutLands, kJoltBefore = 0.07f;
    landsAt = Clock::Time() + kSeconds;
    view.Land(kSeconds);
    if (flips) Flip(view, true, 0.08f);
    float grown = (cutLevel == 1 ? 1.35f : 1.6f) * pose.scale;
    Tween(view.node).Scale(grown, 0.4f * kSeconds).Ease(Ease::OutQuad);
    Tween(view.node).Scale(pose.scale, 0.6f * kSeconds).Ease(Ease::InCubic).Delay(0.4f * kSeconds);
    Tween(view.node).Turn(pose.turn, kSeconds).Ease(Ease::InCubic);
    Tween(view.node)
        .MoveWorld(pose.position, kSeconds)
        .Ease(Ease::InCubic)
        .Then([this, &view, player, cutLevel] { Impact(player, view, cutLevel); });
    Tween(view.node).Delay(kSeconds - kJoltBefore).Then([this, &view, cutLevel] { Jolt(view, cutLevel); });
  } else {
    constexpr float kSeconds = Moments::kCardLands;
    landsAt = Clock::Time() + kSeconds;
    view.Land(kSeconds);
    Send(view.node, pose, kSeconds, isOwn ? Ease::OutQuart : Ease::OutQuad);
    if (flips) Flip(view, true, 0.08f);
  }
  RepositionHand(player, isCatchingUp);
}

void CardDealAnimator::PutAway(Hand cards) {
  constexpr float kSeconds = 0.45f, kBetween = 0.05f;
  float wait = 0;
  for (auto& view : cards) {
    Node& card = view->node;
    RemoveTouch(*view);
    CancelTweens(card);
    card.BringToFront();
    if (view->IsFaceUp()) Flip(*view, false, 0.09f);
    Send(card, {deckSpawnPoint->WorldPosition(), 0, 0.3f}, kSeconds, Ease::InOutCubic, wait);
    Tween(card).Delay(wait + 0.6f * kSeconds).Fade(0, 0.4f * kSeconds).Then([view] { view->node.Destroy(); });
    wait += kBetween;
  }
}

float CardDealAnimator::SecondsUntilLanded() const {
  return static_cast<float>(std::max(landsAt - Clock::Time(), 0.0));
}

void CardDealAnimator::Impact(int player, CardView& view, int cutLevel) {
  if (UIShakeTest::Instance) UIShakeTest::Instance->PlayShake(cutLevel == 1 ? 0.8f : 1.2f);
  OnCutImpact(player);
  Tween(view.node).Scale(view.node.Scale().x * 1.05f, 0.05f).ThereAndBack(1);
}

void CardDealAnimator::Jolt(const CardView& cutter, int cutLevel) {
  for (auto& thrown : tableCards) {
    auto& view = thrown.view;
    if (view.Get() == &cutter) continue;
    Pose rest = SlotPose(thrown);
    CancelTweens(view->node);
    view->node.SetTurnY(0);
    view->SetFaceUp(true);
    float angle = Between(0, 6.2831853f), far = std::sqrt(Between(0, 1)) * (cutLevel == 1 ? 12 : 18);
    Pose pushed{rest.position + Vec2{std::cos(angle), std::sin(angle)} * far, rest.turn + Between(-10, 10),
                rest.scale * 1.08f};
    Send(view->node, pushed, 0.08f, Ease::OutQuad);
    Send(view->node, rest, 0.35f, Ease::OutBack, 0.08f);
  }
}

void CardDealAnimator::CollectCardsToPoint(Vec2 target, std::function<void()> onComplete, float delay,
                                           bool isCatchingUp) {
  if (isCatchingUp) EnterCatchUpVisualMode();
  if (!onComplete) onComplete = [] {};
  collection.Stop();
  Hand cards;
  for (auto& thrown : tableCards) cards.push_back(thrown.view);
  if (isCatchingUp || cards.empty()) {
    ClearTableInstant();
    return onComplete();
  }
  collection = Run(Collect(std::move(cards), target, std::move(onComplete), delay));
}

// Clearing the table stops it, so that its cards exist as long as it runs.
Routine CardDealAnimator::Collect(Hand cards, Vec2 target, std::function<void()> onComplete, float delay) {
  using namespace Moments;
  co_await Seconds(delay);
  Vec2 middle;
  for (auto& view : cards) middle += view->node.WorldPosition() * (1 / static_cast<float>(cards.size()));
  for (size_t i = cards.size(); i-- > 0;) cards[i]->node.BringToFront();
  for (size_t i = 0; i < cards.size(); ++i) {
    Node& card = cards[i]->node;
    float wait = kTrickBetween * static_cast<float>(i);
    CancelTweens(card);
    Tween(card).MoveWorld(middle, kTrickGathers).Ease(Ease::InOutSine).Delay(wait);
    Tween(card).Turn(Between(-5, 5), kTrickGathers).Ease(Ease::OutBack).Delay(wait);
    Tween(card).Scale(card.Scale().x * 1.25f, kTrickGathers).Ease(Ease::OutQuad).Delay(wait);
    // They turn over on the last of the way, so that all four can still be read.
    Tween(card).Delay(wait + 0.11f).Then([view = cards[i]] { Flip(*view, false, 0.07f); });
  }
  co_await Seconds(kTrickBetween * static_cast<float>(cards.size() - 1) + kTrickGathers);
  if (DoviAudioManager::Instance) DoviAudioManager::Instance->PlayTrickEnd();
  for (auto& view : cards) {
    Node& card = view->node;
    Tween(card).MoveWorld(target, kTrickFlies).Ease(Ease::InBack);
    Tween(card).Scale(0, kTrickFlies).Ease(Ease::InBack);
    Tween(card).Turn(card.Turn() + Between(-20, 20), kTrickFlies).Ease(Ease::InBack);
  }
  co_await Seconds(kTrickFlies);
  for (auto& view : cards) {
    std::erase_if(tableCards, [&](auto& thrown) { return thrown.view.Get() == view.Get(); });
    view->node.Destroy();
  }
  onComplete();
}

// --- For developers

void CardDealAnimator::UI_TestDealCards() {
  if (!enableTestMode) return;
  StopAllRoutines();
  Run(TestDeal());
}

Routine CardDealAnimator::TestDeal() {
  ClearAll();
  int last = 0;
  for (int player = 0; player < kSeatCount; ++player) {
    CardList cards;
    while (cards.size() < kCardCount / kSeatCount) cards.push_back(Card::FromId(++last % kCardCount));
    co_await DealCardsToPlayer(player, cards, player == Own(), false);
  }
}

void CardDealAnimator::UI_ClearAllCards() {
  if (!enableTestMode) return;
  StopAllRoutines();
  ClearAll();
}

void CardDealAnimator::UI_TestGiveCardForCut() {
  if (!enableTestMode) return;
  ClearTableInstant();
  auto draw = [] { return Card::FromId(std::uniform_int_distribution<int>(1, 13)(Chance())); };
  int own = Own();
  for (int seat = 1; seat < kSeatCount; ++seat) LayOnTable((own + seat) % kSeatCount, draw());
  CardView& view = AddCard(draw(), true);
  Put(view.node, EvaluateFanWorldAtAngle(own, 0));
  handCards[Index(own)].push_back(view);
  AddTouch(view);
  auto& onPlayed = view.node.Get<CardInteraction>()->OnCardPlayed;
  onPlayed.Clear();  // the match never hears of it
  onPlayed.Add(Bind(this, [this, own](CardInteraction& touch) {
    Card card = touch.cardView->Card();
    UpdatePlayableState(own, {}, false);
    PlayRemoteCard(own, card, false, 1, false);
  }));
  session->SetCanAllCardsInteract(true);
  UpdatePlayableState(own, CardList{view.Card()}, true);
}

}  // namespace table
