// The sounds of every screen outside the match table.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/objects/Event.h"
#include "platform/objects/Node.h"
#include "platform/sound/Audio.h"

namespace ui_kit {

struct UISound {
  std::string name;
  AudioClip clip;
  float volume = 1;
  float basePitch = 1;
  bool randomizePitch = false;
  float pitchVariation = 0;
};

// Plays short sounds by name, one looping sound, the menu's music, and a click for every tap on a control
// that played no sound itself. The first one lives as long as the app; later ones remove themselves.
class UIAudioManager : public Component {
 public:
  static inline Ref<UIAudioManager> Instance;

  std::vector<UISound> sounds;  // of two with the same name the first is used
  bool automaticButtonSounds = true;
  std::string defaultButtonSound = "Click";
  AudioClip menuMusicClip;
  float musicVolume = 0.5f;
  Event<const std::string&> onSound;  // the name of each short sound, as it begins

  // `pitchVariation` replaces the sound's own.
  void PlaySound(std::string_view soundName, float volume = 1, std::optional<float> pitchVariation = {});
  void PlayLoopingSound(std::string_view soundName);
  void StopLoopingSound(std::string_view soundName = {});  // does nothing if another sound is looping
  void ApplySettings(bool sfxState, bool musicState);      // stores nothing
  // Fades out the menu's music while other music plays, until that component is destroyed.
  void GiveWayTo(Component& otherMusic) { soloist = otherMusic; }
  // Fades out music whose scene ends.
  void LetDieAway(AudioSource&& music) { leaving.push_back(std::move(music)); }
  bool IsMusicPlaying() const { return musicSource.IsPlaying(); }
  bool IsLooping() const { return loopingSfxSource.IsPlaying(); }

  // No automatic click in this frame.
  static void SuppressAutomaticFeedback();
  // Whether an element lies in the chat composer or the emoji keyboard.
  static bool IsComposerUI(const Node* source);

  void OnCreate() override;
  void OnFrame() override;
  void OnLateFrame() override;
  void OnPause(bool isPaused) override;  // pauses the music

 private:
  const UISound* FindSound(std::string_view soundName) const;
  void UpdateLoopingSfxState();
  void UpdateMusicState();
  void FadeMusic();
  void AskForClick(const Node& used);

  int64_t lastUiSoundFrame = -1;
  int64_t suppressedFeedbackFrame = -1;
  bool buttonFeedbackPending = false;
  AudioSource sfxSource, loopingSfxSource, musicSource;
  Ref<Component> soloist;
  float musicLevel = 1;  // of the menu's
  std::vector<AudioSource> leaving;
  std::string requestedLoopSoundName;
  bool isSfxOn = true;
  bool isMusicOn = true;
  bool isAway = false;
};

}  // namespace ui_kit
