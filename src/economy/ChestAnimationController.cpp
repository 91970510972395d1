#include "economy/ChestAnimationController.h"

#include <cmath>

#include "platform/device/Preferences.h"
#include "platform/time/Clock.h"
#include "ui_kit/UIAudioManager.h"

namespace economy {
namespace {

float LengthOf(const Ref<Animator>& animator, const std::string& clip) {
  if (!animator) return 0;
  float speed = std::abs(animator->speed);
  return animator->ClipLength(clip) / (speed > 0 ? speed : 1);
}

}  // namespace

void ChestAnimationController::ConfigureRewards(int count) {
  maxCardCollectionClicks = std::max(count, 1);
  for (auto& animator : {chestAnimator, cardsAnimator})
    if (animator) animator->unscaled = true;
  bool isMuted = Preferences::GetInt("SFXSetting", 1) == 0;
  audioSource.SetMuted(isMuted);
  sparklesAudioSource.SetMuted(isMuted);
  ResetChest();
}

void ChestAnimationController::ResetChest() {
  StopAllRoutines();
  collectionClickCount = 0;
  sequenceIsPlaying = finishSequencePlayed = false;
  if (chestAnimator) {  // stands closed
    chestAnimator->Play(chestOpeningAnimation);
    chestAnimator->Rebind();
  }
  PlaySparkles();
}

void ChestAnimationController::PlaySparkles() {
  if (!node.IsVisible() || collectionClickCount > 0 || sparklesAudioSource.IsPlaying()) return;
  sparklesAudioSource.SetClip(sparklesSFX);
  sparklesAudioSource.SetLoop(true);
  sparklesAudioSource.Play();
}

void ChestAnimationController::OnChestButtonPressed() {
  bool isLast = !sequenceIsPlaying && collectionClickCount >= maxCardCollectionClicks;
  if (!isLast) ui_kit::UIAudioManager::SuppressAutomaticFeedback();  // the chest answers, or nothing does
  if (sequenceIsPlaying || finishSequencePlayed) return;
  sequenceIsPlaying = true;
  if (isLast)
    Run(Finish());
  else
    Run(collectionClickCount++ == 0 ? Opening() : Throw());
}

Routine ChestAnimationController::Opening() {
  sparklesAudioSource.Stop();
  if (chestAnimator) chestAnimator->Play(chestOpeningAnimation);
  audioSource.PlayOneShot(chestOpeningSFX, openingSFXVolume);
  co_await RealSeconds(LengthOf(chestAnimator, chestOpeningAnimation) + std::min(cardThrowTimeOffset, 0.f));
  co_await Throw();
}

Routine ChestAnimationController::Throw() {
  co_await Play({std::max(-cardThrowTimeOffset, 0.f), chestAnimator, chestThrowAnimation,
                 [this] { audioSource.PlayOneShot(chestThrowSFX, throwSFXVolume); }},
                {std::max(cardThrowTimeOffset, 0.f), cardsAnimator, cardThrowAnimation,
                 [this] { RewardRevealed(collectionClickCount - 1); }});
  sequenceIsPlaying = false;
}

Routine ChestAnimationController::Finish() {
  finishSequencePlayed = true;
  co_await Play({std::max(-cardFinishTimeOffset, 0.f), chestAnimator, chestFinishAnimation, [] {}},
                {std::max(cardFinishTimeOffset, 0.f), cardsAnimator, cardFinishAnimation,
                 [this] { SummaryStarted(); }});
  sequenceIsPlaying = false;
  SequenceFinished();
}

// Ends when both clips have.
Routine ChestAnimationController::Play(Step chest, Step cards) {
  double begin = Clock::RealTime();
  float end = std::max(chest.start + LengthOf(chest.animator, chest.clip),
                       cards.start + LengthOf(cards.animator, cards.clip));
  auto start = [begin](Step& step) {
    if (!step.also || Clock::RealTime() - begin < step.start) return;
    std::exchange(step.also, {})();
    if (step.animator) step.animator->Play(step.clip);
  };
  while (true) {
    start(chest);
    start(cards);
    if (!chest.also && !cards.also) break;
    co_await NextFrame();
  }
  co_await RealSeconds(end - (Clock::RealTime() - begin));
}

}  // namespace economy
