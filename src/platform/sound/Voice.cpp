#include "platform/sound/Voice.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <fcntl.h>
#include <unistd.h>

#include <cstdlib>

#include "platform/objects/Frame.h"
#include "platform/sound/Audio.h"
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

unsigned ClipData::Buffer() {
  if (!loudspeaker.context) return 0;
  if (buffer && IsStillOpen(device)) return buffer;
  const Samples& sound = samples.get();
  if (sound.values.empty()) return 0;
  alGenBuffers(1, &buffer);
  device = loudspeaker.openings;
  alBufferData(buffer, sound.channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, sound.values.data(),
               static_cast<ALsizei>(sound.values.size() * sizeof(int16_t)), sound.rate);
  return buffer;
}

Voice::Voice(std::shared_ptr<ClipData> played, float pitch, bool loop, float gain)
    : clip(std::move(played)), pitch(pitch), loop(loop), since(Clock::RealTime()) {
  unsigned buffer = clip->Buffer();
  if (!buffer) return;
  alGetError();
  alGenSources(1, &source);
  if (alGetError() != AL_NO_ERROR) {  // too many at once: this one is not heard
    source = 0;
    return;
  }
  device = loudspeaker.openings;
  alSourcei(source, AL_BUFFER, static_cast<ALint>(buffer));
  alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);
  alSourcei(source, AL_LOOPING, loop);
  alSourcef(source, AL_PITCH, pitch);
  alSourcef(source, AL_GAIN, gain);
  alSourcePlay(source);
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
  position = loop ? std::fmod(Position(), std::max(clip->length, 1e-3)) : Position();
  since = Clock::RealTime();
  loop = on;
  if (Source()) alSourcei(source, AL_LOOPING, on);
}

void Voice::SetGain(float gain) {
  if (Source()) alSourcef(source, AL_GAIN, gain);
}

}  // namespace platform
