// Pictures in quick succession.
#pragma once

#include <vector>

#include "platform/draw/Picture.h"
#include "platform/objects/Node.h"

namespace platform {

// Shows its frames one after the other in the image on its own node.
class Flipbook : public Component {
 public:
  std::vector<Picture> frames;
  float framesPerSecond = 10;
  bool loop = false;
  bool playsWhenShown = true;
  Event<> onFinished;  // the last frame has stood its time; it stays

  void Play(float start = 0);  // 0..1 of its length, so that copies need not move in step
  void Stop();
  bool IsPlaying() const { return playing; }

  void OnEnable() override;
  void OnFrame() override;

 private:
  void Show();
  float time = 0;
  bool playing = false;
};

}  // namespace platform
