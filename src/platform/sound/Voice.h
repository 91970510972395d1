// Behind Audio.h: a clip being played. Its time is kept here, whether a loudspeaker plays along or not.
#pragma once

#include <future>
#include <memory>
#include <vector>

#include "platform/Namespaces.h"

namespace platform {

struct Samples {
  std::vector<int16_t> values;
  int channels = 1;
  int rate = 44100;
};

struct ClipData {
  ~ClipData();
  // The loudspeaker's copy, made when first heard; 0 where there is none.
  unsigned Buffer();

  double length = 0;
  std::shared_future<Samples> samples;

 private:
  unsigned buffer = 0;
  int device = 0;  // the opening of the device to which the buffer belongs
};

struct Voice {
  Voice(std::shared_ptr<ClipData> clip, float pitch, bool loop, float gain);
  ~Voice();

  void Pause();
  void Resume();
  void SetPitch(float pitch);
  void SetLoop(bool loop);
  void SetGain(float gain);
  bool IsOver() const { return !loop && Position() >= clip->length; }

  float ownVolume = 1;
  bool paused = false;

 private:
  double Position() const;
  unsigned Source() const;  // 0 where nothing is heard

  std::shared_ptr<ClipData> clip;
  float pitch;
  bool loop;
  double position = 0, since;
  unsigned source = 0;
  int device = 0;
};

}  // namespace platform
