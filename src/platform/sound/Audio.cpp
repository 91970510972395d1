#include "platform/sound/Audio.h"

#include <fmt/format.h>

#include <filesystem>

#include "platform/Log.h"
#include "platform/device/Folders.h"
#include "platform/sound/Voice.h"

namespace platform {

AudioClip AudioClip::Load(std::string_view path) {
  static auto& known = *new std::map<std::string, std::weak_ptr<ClipData>, std::less<>>;
  AudioClip clip;
  if (auto found = known.find(path); found != known.end()) clip.data = found->second.lock();
  if (clip.data) return clip;
  for (const char* ending : {".ogg", ".wav", ".flac"}) {
    std::string file = (Folders::Assets() / path).string() + ending;
    if (std::error_code error; !std::filesystem::exists(file, error)) continue;
    clip.data = std::make_shared<ClipData>(file);
    clip.data->Fetch();
    known.insert_or_assign(std::string(path), clip.data);
    return clip;
  }
  Log::Warning(fmt::format("There is no sound \"{}\".", path));
  return clip;
}

double AudioClip::Length() const { return data ? data->Length() : 0; }

AudioSource::AudioSource() = default;
AudioSource::~AudioSource() = default;
AudioSource::AudioSource(AudioSource&&) noexcept = default;
AudioSource& AudioSource::operator=(AudioSource&&) noexcept = default;

void AudioSource::SetClip(const AudioClip& newClip) {
  if (newClip == clip) return;
  own.reset();
  clip = newClip;
}

void AudioSource::SetVolume(float newVolume) {
  volume = std::clamp(newVolume, 0.f, 1.f);
  SetMuted(muted);
}

void AudioSource::SetMuted(bool on) {
  muted = on;
  float gain = muted ? 0 : volume;
  if (own) own->SetGain(gain);
  for (auto& voice : oneShots) voice->SetGain(gain * voice->ownVolume);
}

void AudioSource::SetPitch(float newPitch) {
  pitch = std::clamp(newPitch, 0.1f, 4.f);
  if (own) own->SetPitch(pitch);
}

void AudioSource::SetLoop(bool on) {
  if (loop == on) return;
  loop = on;
  if (own) own->SetLoop(on);
}

void AudioSource::Play() {
  if (own && own->paused) return own->Resume();
  own = clip ? std::make_unique<Voice>(clip.data, pitch, loop, muted ? 0 : volume) : nullptr;
}

void AudioSource::Pause() {
  if (IsPlaying()) own->Pause();
}

void AudioSource::Stop() {
  own.reset();
  oneShots.clear();
}

bool AudioSource::IsPlaying() const { return own && !own->paused && !own->IsOver(); }

void AudioSource::PlayOneShot(const AudioClip& shot, float shotVolume) {
  std::erase_if(oneShots, [](auto& voice) { return voice->IsOver(); });
  if (!shot) return;
  shotVolume = std::clamp(shotVolume, 0.f, 1.f);
  oneShots.push_back(std::make_unique<Voice>(shot.data, pitch, false, muted ? 0 : volume * shotVolume));
  oneShots.back()->ownVolume = shotVolume;
}

}  // namespace platform
