// Sounds and music, heard the same from everywhere. Main thread only.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "platform/Namespaces.h"

namespace platform {

struct ClipData;
struct Voice;

// A cheap handle; an empty one is silent. Equal handles are the same sound.
class AudioClip {
 public:
  AudioClip() = default;
  // From the assets, by path without ending: "Sounds/Click". Missing: none.
  static AudioClip Load(std::string_view path);

  double Length() const;  // in seconds
  explicit operator bool() const { return data != nullptr; }
  bool operator==(const AudioClip&) const = default;

 private:
  friend class AudioSource;
  std::shared_ptr<ClipData> data;
};

// Plays one clip, and any number of short ones over it. All end when it is destroyed.
class AudioSource {
 public:
  AudioSource();
  ~AudioSource();
  AudioSource(AudioSource&&) noexcept;
  AudioSource& operator=(AudioSource&&) noexcept;

  // A new clip ends the one that plays.
  void SetClip(const AudioClip& clip);
  const AudioClip& Clip() const { return clip; }
  void SetVolume(float volume);
  float Volume() const { return volume; }
  void SetPitch(float pitch);  // speed and pitch at once: 2 is twice as fast and an octave up
  void SetLoop(bool loop);
  void SetMuted(bool muted);  // what plays runs on unheard

  void Play();  // from where it was paused, else from the start
  void Pause();
  void Stop();             // the short ones too
  bool IsPlaying() const;  // the source's own clip

  // At its own volume times the source's, with the pitch that the source has now.
  void PlayOneShot(const AudioClip& clip, float volume = 1);

 private:
  AudioClip clip;
  float volume = 1, pitch = 1;
  bool loop = false, muted = false;
  std::unique_ptr<Voice> own;
  std::vector<std::unique_ptr<Voice>> oneShots;
};

namespace Audio {

// Opens the device's loudspeaker. Without this call, or where there is none, everything works as always and
// takes the same time, but nothing is heard. It is closed when the program quits.
bool Open();
void Close();
bool IsOpen();

// 0 to 1, over all sources.
void SetMasterVolume(float volume);

}  // namespace Audio
}  // namespace platform
