#include "platform/sound/Audio.h"

#include <fmt/format.h>
#include <sndfile.h>

#include "platform/Log.h"
#include "platform/device/Folders.h"
#include "platform/sound/Voice.h"

namespace platform {
namespace {

constexpr double kLongest = 600;  // seconds; what is longer is no sound of ours

struct Reader {
  explicit Reader(const std::string& file) : handle(sf_open(file.c_str(), SFM_READ, &info)) {}
  ~Reader() {
    if (handle) sf_close(handle);
  }
  bool IsSound() const {
    return handle && info.samplerate > 0 && info.frames > 0 && (info.channels == 1 || info.channels == 2) &&
           Length() < kLongest;
  }
  double Length() const { return static_cast<double>(info.frames) / info.samplerate; }

  SF_INFO info{};
  SNDFILE* handle;
};

Samples Decode(std::string file) {
  Reader reader(file);
  Samples samples;
  if (!reader.IsSound()) return samples;
  samples.channels = reader.info.channels;
  samples.rate = reader.info.samplerate;
  samples.values.resize(static_cast<size_t>(reader.info.frames * reader.info.channels));
  auto read = sf_readf_short(reader.handle, samples.values.data(), reader.info.frames);
  samples.values.resize(static_cast<size_t>(std::max<sf_count_t>(read, 0) * reader.info.channels));
  return samples;
}

}  // namespace

AudioClip AudioClip::Load(std::string_view path) {
  static auto& known = *new std::map<std::string, std::weak_ptr<ClipData>, std::less<>>;
  AudioClip clip;
  if (auto found = known.find(path); found != known.end()) clip.data = found->second.lock();
  if (clip.data) return clip;
  for (const char* ending : {".ogg", ".wav", ".flac"}) {
    std::string file = (Folders::Assets() / path).string() + ending;
    Reader reader(file);
    if (!reader.IsSound()) continue;
    clip.data = std::make_shared<ClipData>();
    clip.data->length = reader.Length();
    // Decoded beside the program's work, and only where it will be heard.
    clip.data->samples =
        std::async(Audio::IsOpen() ? std::launch::async : std::launch::deferred, Decode, file);
    known.insert_or_assign(std::string(path), clip.data);
    return clip;
  }
  Log::Warning(fmt::format("There is no sound \"{}\".", path));
  return clip;
}

double AudioClip::Length() const { return data ? data->length : 0; }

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
