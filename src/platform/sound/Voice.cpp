#include "platform/sound/Voice.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <fcntl.h>
#include <unistd.h>

#include <cstdlib>

#include "platform/MainThread.h"
#include "platform/SideThread.h"
#include "platform/objects/Frame.h"
#include "platform/sound/Audio.h"
#include "platform/sound/SoundFile.h"
#include "platform/time/Clock.h"

namespace platform {
namespace {

struct Loudspeaker {
  ALCdevice* device = nullptr;
  ALCcontext* context = nullptr;
  int openings = 0;
  float masterVolume = 1;
};
Loudspeaker loudspeaker;

SideThread& Readers() {
  static auto& readers = *new SideThread("SOUNDS");
  return readers;
}

bool IsStillOpen(int device) { return loudspeaker.context && device == loudspeaker.openings; }

// The sound libraries complain on the console where there is no loudspeaker, which is no fault.
class QuietConsole {
 public:
  QuietConsole() : kept(dup(2)) {
    int nowhere = open("/dev/null", O_WRONLY | O_CLOEXEC);
    if (kept >= 0 && nowhere >= 0) dup2(nowhere, 2);
    if (nowhere >= 0) close(nowhere);
  }
  ~QuietConsole() {
    if (kept < 0) return;
    dup2(kept, 2);
    close(kept);
  }

 private:
  int kept;
};

}  // namespace

namespace Audio {

bool Open() {
  if (loudspeaker.context) return true;
  QuietConsole quiet;
  loudspeaker.device = alcOpenDevice(nullptr);
  if (!loudspeaker.device) return false;
  loudspeaker.context = alcCreateContext(loudspeaker.device, nullptr);
  if (!loudspeaker.context || !alcMakeContextCurrent(loudspeaker.context)) {
    Close();
    return false;
  }
  ++loudspeaker.openings;
  alListenerf(AL_GAIN, loudspeaker.masterVolume);
  Frame::AtQuit(Close);
  return true;
}

void Close() {
  Readers().Stop();
  alcMakeContextCurrent(nullptr);
  if (loudspeaker.context) alcDestroyContext(loudspeaker.context);
  if (loudspeaker.device) alcCloseDevice(loudspeaker.device);
  loudspeaker.context = nullptr;
  loudspeaker.device = nullptr;
}

bool IsOpen() { return loudspeaker.context != nullptr; }

void SetMasterVolume(float volume) {
  loudspeaker.masterVolume = std::clamp(volume, 0.f, 1.f);
  if (loudspeaker.context) alListenerf(AL_GAIN, loudspeaker.masterVolume);
}

}  // namespace Audio

ClipData::~ClipData() {
  if (buffer && IsStillOpen(device)) alDeleteBuffers(1, &buffer);
}

double ClipData::Length() {
  if (!length) length = SoundFile::Length(file);
  return *length;
}

void ClipData::Fetch() {
  if (!loudspeaker.context || device == loudspeaker.openings) return;
  device = loudspeaker.openings;
  buffer = 0;
  Readers().Do([clip = weak_from_this(), file = file, device = device] {
    if (clip.expired()) return;
    Samples sound = SoundFile::Read(file);
    unsigned copy = 0;
    alGenBuffers(1, &copy);
    alBufferData(copy, sound.channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, sound.values.data(),
                 static_cast<ALsizei>(sound.values.size() * sizeof(int16_t)), sound.rate);
    MainThread::Post([=, length = sound.Length()] {
      if (!IsStillOpen(device)) return;
      auto wanted = clip.lock();
      if (!wanted) return alDeleteBuffers(1, &copy);
      wanted->buffer = copy;
      wanted->length = length;
      std::exchange(wanted->onFetched, {})();
    });
  });
}

unsigned ClipData::Buffer() const { return IsStillOpen(device) ? buffer : 0; }

Voice::Voice(std::shared_ptr<ClipData> played, float pitch, bool loop, float gain)
    : clip(std::move(played)), pitch(pitch), gain(gain), loop(loop), since(Clock::RealTime()) {
  clip->Fetch();
  if (clip->Buffer())
    Sound();
  else if (Audio::IsOpen())
    clip->onFetched.Add(Bind(this, [this] { Sound(); }));
}

void Voice::Sound() {
  if (IsOver()) return;  // better none than one that comes too late
  alGetError();
  alGenSources(1, &source);
  if (alGetError() != AL_NO_ERROR) {  // too many at once: this one is not heard
    source = 0;
    return;
  }
  device = loudspeaker.openings;
  alSourcei(source, AL_BUFFER, static_cast<ALint>(clip->Buffer()));
  alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);
  alSourcei(source, AL_LOOPING, loop);
  alSourcef(source, AL_PITCH, pitch);
  alSourcef(source, AL_GAIN, gain);
  if (!paused) alSourcePlay(source);
}

Voice::~Voice() {
  if (Source()) alDeleteSources(1, &source);
}

unsigned Voice::Source() const { return IsStillOpen(device) ? source : 0; }

double Voice::Position() const {
  return paused ? position : position + (Clock::RealTime() - since) * static_cast<double>(pitch);
}

void Voice::Pause() {
  position = Position();
  paused = true;
  if (Source()) alSourcePause(source);
}

void Voice::Resume() {
  since = Clock::RealTime();
  paused = false;
  if (Source()) alSourcePlay(source);
}

void Voice::SetPitch(float newPitch) {
  position = Position();
  since = Clock::RealTime();
  pitch = newPitch;
  if (Source()) alSourcef(source, AL_PITCH, pitch);
}

void Voice::SetLoop(bool on) {
  // It goes on from within the clip, as the loudspeaker does.
  position = loop ? std::fmod(Position(), std::max(clip->Length(), 1e-3)) : Position();
  since = Clock::RealTime();
  loop = on;
  if (Source()) alSourcei(source, AL_LOOPING, on);
}

void Voice::SetGain(float newGain) {
  gain = newGain;
  if (Source()) alSourcef(source, AL_GAIN, gain);
}

}  // namespace platform
