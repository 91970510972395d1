// Plays a chest's opening, a step at each tap: the first opens it and throws out the first card, each further
// one throws the next, one more gathers all of them. In real time; taps during a step don't count.
#pragma once

#include "platform/motion/Animator.h"
#include "platform/sound/Audio.h"

namespace economy {

class ChestAnimationController : public Component {
 public:
  void ConfigureRewards(int count);
  void OnChestButtonPressed();
  void ResetChest();
  bool IsPlaying() const { return sequenceIsPlaying; }
  int CardsThrown() const { return collectionClickCount; }

  Event<int> RewardRevealed;  // which card is being thrown
  Event<> SummaryStarted, SequenceFinished;

  Ref<Animator> chestAnimator, cardsAnimator;
  std::string chestOpeningAnimation, chestThrowAnimation, chestFinishAnimation, cardThrowAnimation,
      cardFinishAnimation;
  AudioClip chestOpeningSFX, chestThrowSFX, sparklesSFX;  // the last plays on while the chest is closed
  float openingSFXVolume = 1, throwSFXVolume = 1;
  int maxCardCollectionClicks = 4;
  // How much later the cards start than the chest, in seconds; below 0 the chest waits.
  float cardThrowTimeOffset = 0, cardFinishTimeOffset = 0;

  void OnEnable() override { PlaySparkles(); }

 private:
  Routine Opening();
  Routine Throw();
  Routine Finish();
  struct Step {
    float start;
    Ref<Animator> animator;
    std::string clip;
    std::function<void()> also;
  };
  Routine Play(Step chest, Step cards);
  void PlaySparkles();

  AudioSource audioSource, sparklesAudioSource;
  int collectionClickCount = 0;
  bool sequenceIsPlaying = false, finishSequencePlayed = false;
};

}  // namespace economy
