// How cards travel: from the deck, onto the table, to the winner.
#include "platform/Random.h"
#include "platform/motion/Tween.h"
#include "platform/time/Clock.h"
#include "table/CardDealAnimator.h"

namespace table {
namespace {

// The table's own: never the session's shared draws.
std::mt19937& Chance() {
  static std::mt19937 chance{std::random_device()()};
  return chance;
}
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
  Pose deck{deckSpawnPoint->WorldPosition(), deckSpawnPoint->Turn(), deckSpawnPoint->Scale().x};
  if (isCatchingUp) {
    EnterCatchUpVisualMode();
    FinishDeal();
  } else if (!deckVisual) {
    deckVisual = MakeCard(*cardParent);
    deckVisual->Init(Card::FromId(1), false);
    Put(deckVisual->node, deck);
    deckVisual->node.SetActive(true);
  }
  Hand& hand = handCards[Index(player)];
  size_t before = hand.size();
  for (int k = 0; k < cards.size(); ++k) {
    CardView* view = nullptr;
    if (!isCatchingUp && k == 51 - dealtCards && deckVisual) {
      view = std::exchange(deckVisual, nullptr);
    } else {
      view = &MakeCard(*cardParent);
      Pose small = deck;
      small.scale *= 0.5f;
      Put(view->node, small);
    }
    view->Init(cards[k], false);
    view->node.SetActive(true);
    if (deckVisual) view->node.SetSiblingIndex(deckVisual->node.SiblingIndex());
    hand.push_back(view);
    if (player == Own()) AddTouch(*view);
  }
  std::vector<float> angles = BuildFanAngles(hand, false);
  for (size_t i = 0; i < hand.size(); ++i) {
    CardView& view = *hand[i];
    bool isNew = i >= before;
    if (isNew && faceUp) view.SetFaceUp(true);
    Pose pose = FanPose(player, angles[i]);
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
    Tween(view.node).MoveWorld(pose.position, dealDuration).Ease(Ease::OutQuad).Delay(delay);
    Tween(view.node).Turn(pose.turn, dealDuration).Ease(Ease::OutQuad).Delay(delay);
    Tween(view.node).Scale(pose.scale, dealDuration).Ease(Ease::OutBack).Delay(delay);
  }
  if (isCatchingUp) co_return;
  dealtCards += cards.size();
  if (dealtCards > 51) FinishDeal();
  co_await Seconds(delayBetweenCards * static_cast<float>(cards.size()) + dealDuration);
}

void CardDealAnimator::PlayRemoteCard(int player, Card card, bool flipToFaceUp, int cutLevel,
                                      bool isCatchingUp) {
  if (isCatchingUp) EnterCatchUpVisualMode();
  Hand& hand = handCards[Index(player)];
  auto shows = [&](auto& view) { return view && view->Card() == card; };
  auto found = std::find_if(hand.begin(), hand.end(), shows);
  if (found == hand.end()) {
    bool isOnTable = std::any_of(tableCards.begin(), tableCards.end(), shows);
    if (isOnTable || player == Own() || hand.empty()) return;
    found = std::prev(hand.end());
  }
  CardView& view = **found;
  hand.erase(found);
  view.SetTurnIndicatorActive(false);
  if (flipToFaceUp && (player == Own() || isCatchingUp)) view.SetFaceUp(true);
  tableCards.push_back(view);
  view.node.BringToFront();
  CancelTweens(view.node);
  RemoveTouch(view);

  Pose pose = SlotPose(player, card);
  if (isCatchingUp) {
    Put(view.node, pose);
  } else if (cutLevel) {
    constexpr float kSeconds = 0.28f;
    if (player != Own() && flipToFaceUp) Flip(view, true, 0.08f);
    float grown = (cutLevel == 1 ? 1.35f : 1.6f) * pose.scale;
    Tween(view.node).Scale(grown, 0.4f * kSeconds).Ease(Ease::OutQuad);
    Tween(view.node).Scale(pose.scale, 0.6f * kSeconds).Ease(Ease::InCubic).Delay(0.4f * kSeconds);
    Tween(view.node).Turn(pose.turn, kSeconds).Ease(Ease::InCubic);
    Tween(view.node)
        .MoveWorld(pose.position, kSeconds)
        .Ease(Ease::InCubic)
        .Then([this, &view, player, cutLevel] { Impact(player, view, cutLevel); });
    Tween(view.node).Delay(kSeconds - 0.07f).Then([this, &view, cutLevel] { Jolt(view, cutLevel); });
  } else {
    Send(view.node, pose, 0.4f, player == Own() ? Ease::OutQuart : Ease::OutQuad);
    if (player != Own() && flipToFaceUp) Flip(view, true, 0.08f);
  }
  RepositionHand(player, isCatchingUp);
}

void CardDealAnimator::Impact(int player, CardView& view, int cutLevel) {
  Tween(node).Shake(cutLevel == 1 ? 14 : 22, 0.35f);
  OnCutImpact(player);
  float scale = view.node.Scale().x;
  Tween(view.node).Scale(scale * 1.05f, 0.05f).ThereAndBack(1);
}

void CardDealAnimator::Jolt(const CardView& cutter, int cutLevel) {
  for (auto& other : tableCards) {
    if (!other || other.Get() == &cutter) continue;
    Node& card = other->node;
    CancelTweens(card);
    Pose rest{card.WorldPosition(), card.Turn(), card.Scale().x};
    float angle = Between(0, 6.2831853f), far = std::sqrt(Between(0, 1)) * (cutLevel == 1 ? 12 : 18);
    Pose pushed{rest.position + Vec2{std::cos(angle), std::sin(angle)} * far, rest.turn + Between(-10, 10),
                rest.scale * 1.08f};
    Send(card, pushed, 0.08f, Ease::OutQuad);
    Send(card, rest, 0.35f, Ease::OutBack, 0.08f);
  }
}

void CardDealAnimator::CollectCardsToPoint(Vec2 target, std::function<void()> onComplete, float delay,
                                           bool isCatchingUp) {
  if (isCatchingUp) EnterCatchUpVisualMode();
  collection.Stop();
  if (isCatchingUp || tableCards.empty()) {
    ClearTableInstant();
    onComplete();
    return;
  }
  collection = Run(Collect(tableCards, target, std::move(onComplete), delay, generation));
}

Routine CardDealAnimator::Collect(Hand cards, Vec2 target, std::function<void()> onComplete, float delay,
                                  int begunIn) {
  co_await Seconds(delay);
  if (generation != begunIn) co_return;
  std::erase_if(cards, [](auto& view) { return !view; });
  Vec2 middle;
  for (auto& view : cards) middle += view->node.WorldPosition() * (1 / static_cast<float>(cards.size()));
  for (size_t i = cards.size(); i-- > 0;) cards[i]->node.BringToFront();
  for (size_t i = 0; i < cards.size(); ++i) {
    Node& card = cards[i]->node;
    float wait = 0.06f * static_cast<float>(i);
    CancelTweens(card);
    Tween(card).MoveWorld(middle, 0.25f).Ease(Ease::InOutSine).Delay(wait);
    Tween(card).Turn(Between(-5, 5), 0.25f).Ease(Ease::OutBack).Delay(wait);
    Tween(card).Scale(card.Scale().x * 1.25f, 0.25f).Ease(Ease::OutQuad).Delay(wait);
    Tween(card).Delay(wait).Then([view = cards[i]] { Flip(*view, false, 0.125f); });
  }
  co_await Seconds(0.06 * static_cast<double>(cards.size() - 1) + 0.25);
  if (generation != begunIn) co_return;
  for (auto& view : cards) {
    Node& card = view->node;
    Tween(card).MoveWorld(target, 0.25f).Ease(Ease::InBack);
    Tween(card).Scale(0, 0.25f).Ease(Ease::InBack);
    Tween(card).Turn(card.Turn() + Between(-20, 20), 0.25f).Ease(Ease::InBack);
  }
  co_await Seconds(0.25);
  if (generation != begunIn) co_return;
  for (auto& view : cards) {
    std::erase_if(tableCards, [&](auto& other) { return other.Get() == view.Get(); });
    view->node.Destroy();
  }
  onComplete();
}

}  // namespace table
