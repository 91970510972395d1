#include "ui_kit/UIAudioManager.h"

#include "platform/Chance.h"
#include "platform/device/Preferences.h"
#include "platform/input/Input.h"
#include "platform/time/Clock.h"
#include "platform/ui/Controls.h"
#include "ui_kit/Composer.h"

namespace ui_kit {
namespace {

constexpr float kFadeSeconds = 0.9f;

float PitchOf(const UISound& sound, std::optional<float> variation = {}) {
  if (!variation && !sound.randomizePitch) return sound.basePitch;
  float most = variation.value_or(sound.pitchVariation);
  return sound.basePitch + std::uniform_real_distribution<float>(-most, most)(Chance());
}

}  // namespace

void UIAudioManager::OnCreate() {
  if (!TakePlace(Instance, *this)) return;
  node.KeepAcrossScenes();
  loopingSfxSource.SetLoop(true);
  musicSource.SetLoop(true);
  isSfxOn = Preferences::GetInt("SFXSetting", 1) == 1;
  isMusicOn = Preferences::GetInt("MusicSetting", 1) == 1;
  if (menuMusicClip) musicSource.SetClip(menuMusicClip);
  UpdateMusicState();
  Listen(Control::OnAnyUsed(), [this](const Control& control, const Pointer& pointer) {
    if (!pointer.hasMoved) AskForClick(control.node);
  });
}

const UISound* UIAudioManager::FindSound(std::string_view soundName) const {
  auto found =
      std::find_if(sounds.begin(), sounds.end(), [&](auto& sound) { return sound.name == soundName; });
  return found != sounds.end() && found->clip ? &*found : nullptr;
}

void UIAudioManager::PlaySound(std::string_view soundName, float volume,
                               std::optional<float> pitchVariation) {
  const UISound* sound = isSfxOn ? FindSound(soundName) : nullptr;
  if (!sound) return;
  lastUiSoundFrame = Clock::FrameCount();
  sfxSource.SetPitch(PitchOf(*sound, pitchVariation));
  sfxSource.PlayOneShot(sound->clip, sound->volume * volume);
  onSound(sound->name);
}

void UIAudioManager::PlayLoopingSound(std::string_view soundName) {
  if (soundName.empty()) return;
  requestedLoopSoundName = soundName;
  UpdateLoopingSfxState();
}

void UIAudioManager::StopLoopingSound(std::string_view soundName) {
  if (!soundName.empty() && soundName != requestedLoopSoundName) return;
  requestedLoopSoundName.clear();
  UpdateLoopingSfxState();
}

void UIAudioManager::ApplySettings(bool sfxState, bool musicState) {
  isSfxOn = sfxState;
  isMusicOn = musicState;
  UpdateMusicState();
  UpdateLoopingSfxState();
}

void UIAudioManager::UpdateLoopingSfxState() {
  const UISound* sound =
      isSfxOn && !requestedLoopSoundName.empty() ? FindSound(requestedLoopSoundName) : nullptr;
  if (!sound) {
    loopingSfxSource.Stop();
    loopingSfxSource.SetClip({});
    return;
  }
  loopingSfxSource.SetVolume(sound->volume);
  if (loopingSfxSource.IsPlaying() && loopingSfxSource.Clip() == sound->clip) return;
  loopingSfxSource.Stop();
  loopingSfxSource.SetClip(sound->clip);
  loopingSfxSource.SetPitch(PitchOf(*sound));
  loopingSfxSource.Play();
}

void UIAudioManager::OnPause(bool isPaused) {
  isAway = isPaused;
  UpdateMusicState();
}

void UIAudioManager::UpdateMusicState() {
  if (!isMusicOn || isAway) {
    musicSource.Pause();
    return;
  }
  musicSource.SetVolume(musicVolume * musicLevel);
  if (!musicSource.IsPlaying() && musicSource.Clip() && musicLevel > 0) musicSource.Play();
}

void UIAudioManager::FadeMusic() {
  float step = Clock::UnscaledDeltaTime() / kFadeSeconds;
  for (AudioSource& music : leaving) music.SetVolume(music.Volume() - step);
  std::erase_if(leaving, [](const AudioSource& music) { return music.Volume() <= 0; });
  if (musicLevel == (soloist ? 0 : 1)) return;
  musicLevel = std::clamp(musicLevel + (soloist ? -step : step), 0.f, 1.f);
  if (musicLevel == 0) musicSource.Pause();
  UpdateMusicState();
}

// --- The automatic click

void UIAudioManager::SuppressAutomaticFeedback() {
  if (Instance) Instance->suppressedFeedbackFrame = Clock::FrameCount();
}

bool UIAudioManager::IsComposerUI(const Node* source) {
  return source && source->GetInParents<ComposerArea>();
}

void UIAudioManager::AskForClick(const Node& used) {
  if (automaticButtonSounds && isSfxOn && !IsComposerUI(&used)) buttonFeedbackPending = true;
}

void UIAudioManager::OnFrame() {
  FadeMusic();
  Node* selected = Input::WasPressed(Key::Enter) ? Input::Selected() : nullptr;
  auto* control = selected ? selected->Get<Control>() : nullptr;
  if (control && control->IsActiveAndEnabled() && control->IsInteractable()) AskForClick(*selected);
}

void UIAudioManager::OnLateFrame() {
  int64_t frame = Clock::FrameCount();
  bool isPending = std::exchange(buttonFeedbackPending, false);
  if (isPending && lastUiSoundFrame != frame && suppressedFeedbackFrame != frame)
    PlaySound(defaultButtonSound);
}

}  // namespace ui_kit
