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

// Of the node that is used, if it clicks then.
Control* ClickingControl(const Node* used) {
  auto* control = used ? used->Get<Control>() : nullptr;
  bool clicks = control && control->IsActiveAndEnabled() && control->IsInteractable() &&
                !UIAudioManager::IsComposerUI(used) &&
                (dynamic_cast<Button*>(control) || dynamic_cast<Toggle*>(control));
  return clicks ? control : nullptr;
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

void UIAudioManager::OnFrame() {
  FadeMusic();
  buttonFeedbackPending = false;
  if (!automaticButtonSounds || !isSfxOn) {
    buttonPresses.clear();
    return;
  }
  using Phase = Input::Touch::Phase;
  for (const Input::Touch& touch : Input::Touches()) {
    if (touch.phase == Phase::Began) {
      if (Control* control = ClickingControl(touch.tap.Get()))
        buttonPresses[touch.id] = {control, touch.position};
      else
        buttonPresses.erase(touch.id);
      continue;
    }
    auto press = buttonPresses.find(touch.id);
    if (press == buttonPresses.end()) continue;
    if ((touch.position - press->second.position).Length() > Pointer::kDragThreshold)
      press->second.dragged = true;
    bool over = press->second.control &&
                Input::StaysOn(press->second.control->node, press->second.position, touch.position);
    if (touch.phase != Phase::Ended && touch.phase != Phase::Cancelled) {
      press->second.over = over;
      continue;
    }
    ButtonPress ended = press->second;
    buttonPresses.erase(press);
    // The tap has done its work by now: a control that it took away was still there a frame ago.
    bool gone = !ended.control || !ended.control->IsActiveAndEnabled() || !ended.control->IsInteractable();
    if (touch.phase == Phase::Ended && !ended.dragged && (over || (gone && ended.over)))
      buttonFeedbackPending = true;
  }
  if (Input::WasPressed(Key::Enter) && ClickingControl(Input::Selected())) buttonFeedbackPending = true;
}

void UIAudioManager::OnLateFrame() {
  int64_t frame = Clock::FrameCount();
  if (buttonFeedbackPending && lastUiSoundFrame != frame && suppressedFeedbackFrame != frame)
    PlaySound(defaultButtonSound);
}

}  // namespace ui_kit
