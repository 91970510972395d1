#include "platform/motion/Flipbook.h"

#include "platform/time/Clock.h"
#include "platform/ui/Image.h"

namespace platform {

void Flipbook::OnEnable() {
  if (playsWhenShown) Play();
}

void Flipbook::Play(float start) {
  if (frames.empty() || framesPerSecond <= 0) return;
  time = start * static_cast<float>(frames.size()) / framesPerSecond;
  playing = true;
  Show();
}

void Flipbook::Stop() { playing = false; }

void Flipbook::OnFrame() {
  if (!playing || frames.empty()) return;
  time += Clock::DeltaTime();
  float length = static_cast<float>(frames.size()) / framesPerSecond;
  bool over = time >= length && !loop;
  if (loop) time = std::fmod(time, length);
  if (over) playing = false;
  Show();
  if (over) onFinished();
}

void Flipbook::Show() {
  auto* image = node.Get<Image>();
  auto index = std::min(static_cast<size_t>(time * framesPerSecond), frames.size() - 1);
  if (image) image->SetPicture(frames[index]);
}

}  // namespace platform
