// Behind Audio.h: a clip being played. Its time is kept here, whether a loudspeaker plays along or not.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "platform/objects/Event.h"

namespace platform {

// A sound's file, and the loudspeaker's copy of it.
struct ClipData : std::enable_shared_from_this<ClipData> {
  explicit ClipData(std::string file) : file(std::move(file)) {}
  ~ClipData();

  double Length();
  // Has it read beside the frames, where there is a loudspeaker: music takes as long as a dozen frames.
  void Fetch();
  unsigned Buffer() const;  // the loudspeaker's copy; 0 until it is there
  Event<> onFetched;

 private:
  const std::string file;
  std::optional<double> length;
  unsigned buffer = 0;
  int device = 0;  // the opening of the device to which the buffer belongs
};

struct Voice : Tracked {
  Voice(std::shared_ptr<ClipData> clip, float pitch, bool loop, float gain);
  ~Voice() override;

  void Pause();
  void Resume();
  void SetPitch(float pitch);
  void SetLoop(bool loop);
  void SetGain(float gain);
  bool IsOver() const { return !loop && Position() >= clip->Length(); }

  float ownVolume = 1;
  bool paused = false;

 private:
  void Sound();  // aloud
  double Position() const;
  unsigned Source() const;  // 0 where nothing is heard

  std::shared_ptr<ClipData> clip;
  float pitch, gain;
  bool loop;
  double position = 0, since;
  unsigned source = 0;
  int device = 0;
};

}  // namespace platform
