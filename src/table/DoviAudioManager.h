// The sounds of the match's table, apart from the menu's.
#pragma once

#include "match/Surroundings.h"
#include "platform/objects/Node.h"
#include "platform/sound/Audio.h"
#include "table/Moments.h"
#include "table/SettingsMenuAnimator.h"

namespace table {

// Some events have several recordings: the same one is never heard twice in a row.
class DoviAudioManager : public Component, public IMatchAudio, public ITableAudio {
 public:
  static inline Ref<DoviAudioManager> Instance;
  using Clips = std::vector<AudioClip>;

  AudioClip gameplayBGM;
  Clips cardDealSound, cardPlaySound;
  AudioClip cardCut1Sound, cardCut2Sound, cardCut3Sound, trickEndSound, trumpSelectedSound, roundStartSound,
      roundEndSound, winSound, loseSound, throwHitSound, giftSound, yourTurnSound;
  Event<const AudioClip&> onSound;  // as it begins

  bool IsMusicMuted() const override { return isMusicMuted; }
  bool IsSFXMuted() const override { return isSFXMuted; }
  void ToggleMusic() override;
  void ToggleSFX() override;

  void PlayBGM();
  void PlaySound(const AudioClip& clip, float pitch = 1, float volume = 1);
  void PlayCardDeal() { PlayOneOf(cardDealSound); }
  void PlayCardPlay() override { PlayOneOf(cardPlaySound); }
  void PlayCardCut(int cutLevel) override;
  void PlayTrickEnd() { PlaySound(trickEndSound); }
  void PlayTrumpSelected() override { PlayIn(Moments::kTrumpShows, trumpSelectedSound); }
  void PlayNewTrump() { PlaySound(trumpSelectedSound); }
  void PlayRoundStart() override { PlaySound(roundStartSound); }
  void PlayRoundEnd() override { PlayIn(Moments::kRoundTold, roundEndSound); }
  void PlayWin() override { PlaySound(winSound); }
  void PlayLose() override { PlaySound(loseSound); }
  void PlayThrowHit() { PlaySound(throwHitSound); }
  void PlayGift() { PlaySound(giftSound); }
  void PlayYourTurn() { PlaySound(yourTurnSound); }

  void OnCreate() override;
  void OnStart() override { PlayBGM(); }
  void OnPause(bool isPaused) override;  // pauses the music; the sound of one's turn still plays
  void OnDestroy() override;

 private:
  void PlayOneOf(const Clips& clips);
  void PlayIn(float seconds, const AudioClip& clip);  // when its picture comes
  AudioSource sfxSource, musicSource;
  bool isMusicMuted = false, isSFXMuted = false;
  AudioClip lastOfSeveral;
};

// Plays one clip as soon as it is there, to hear whether there is any sound.
class AudioTest : public Component {
 public:
  AudioClip testClip;

  void OnStart() override;

 private:
  AudioSource source;
};

// With all of the table's recordings.
DoviAudioManager& AddTableAudio(Node& parent);

}  // namespace table
