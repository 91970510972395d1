// What comes out of a chest, one card at a tap.
#pragma once

#include "platform/motion/Animator.h"
#include "platform/sound/Audio.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace economy {

class ChestAnimationController : public Component {
 public:
  Event<int> RewardRevealed;
  Event<> SummaryStarted, SequenceFinished;
  Ref<Animator> chestAnimator, cardsAnimator;
  std::string chestOpeningAnimation, chestThrowAnimation, chestFinishAnimation, cardThrowAnimation,
      cardFinishAnimation;
  AudioSource audioSource, sparklesAudioSource;
  AudioClip chestOpeningSFX, chestThrowSFX;
  float openingSFXVolume = 1, throwSFXVolume = 1;
  int maxCardCollectionClicks = 4;
  float cardThrowTimeOffset = 0, cardFinishTimeOffset = 0;
};

// A card of the chest: large while it is revealed, small in the summary.
class RewardCard : public Component {
 public:
  enum class Kind { Resource, Common, Rare, Epic, Legendary };
  Ref<Image> frame, subject;
  Ref<Label> count;
  void Fill(Kind kind, Picture picture, int number);
};

class GachaRewardView : public Component {
 public:
  struct Entry {
    int Id, Count;  // 0: coins, n: the palace's item n
  };
  std::vector<Entry> entries;
  Ref<ChestAnimationController> animationController;
  Ref<Node> cards, coins, chestParent, collected;
  Ref<RewardCard> card;
  Ref<Label> nameLabel, rarityLabel, subjectLabel, hint;
  Ref<Image> light;  // in the colour of the card, like the plate of its rarity
  Ref<Surface> rarityPlate;
  Ref<Node> summaryTitle;
  std::vector<Picture> icons;
  Picture coinIcon;
  bool summaryVisible = false, finished = false;
  int revealedIndex = 0;
  std::string visibleChest = "GoldeChest";
  Ref<Button> button;

  void Glow(RewardCard::Kind kind);
};

GachaRewardView& GachaRewardLayout(Node& parent);
RewardCard& RewardCardLayout(Node& parent, std::string name);  // takes whatever size it is given

}  // namespace economy
