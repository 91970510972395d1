#include "platform/motion/Animator.h"

#include "platform/time/Clock.h"

namespace platform {
namespace {

std::vector<Ref<Animator>>& Visible() {
  static auto& animators = *new std::vector<Ref<Animator>>;
  return animators;
}

}  // namespace

void detail::StepAnimators() {
  auto& all = Visible();
  size_t count = all.size();
  for (size_t i = 0; i < count; ++i)
    if (Animator* animator = all[i]; animator && animator->IsActiveAndEnabled()) animator->Step();
  std::erase_if(all, [](auto& animator) { return !animator || !animator->IsActiveAndEnabled(); });
}

void Animator::OnEnable() {
  auto& all = Visible();
  if (std::ranges::none_of(all, [this](auto& a) { return a.Get() == this; })) all.push_back(*this);
}

void Animator::Add(Clip clip) { clips.push_back(std::move(clip)); }

bool Animator::Play(std::string_view clip, float start) {
  int found = Find(clip);
  if (found < 0) return false;
  current = found;
  time = std::clamp(start, 0.f, 1.f) * clips[static_cast<size_t>(found)].length;
  playing = true;
  Show();
  return true;
}

void Animator::Stop() { playing = false; }

void Animator::Rebind() {
  playing = false;
  time = 0;
  Show();
}

std::string_view Animator::Current() const {
  return current < 0 ? std::string_view{} : std::string_view(clips[static_cast<size_t>(current)].name);
}

float Animator::ClipLength(std::string_view clip) const {
  int found = Find(clip);
  return found < 0 ? 0 : clips[static_cast<size_t>(found)].length;
}

int Animator::Find(std::string_view clip) const {
  for (size_t i = 0; i < clips.size(); ++i)
    if (clips[i].name == clip) return static_cast<int>(i);
  return -1;
}

void Animator::Show() {
  if (current < 0) return;
  // A clip may add others or destroy its node while it is shown.
  auto show = clips[static_cast<size_t>(current)].show;
  if (show) show(node, time);
}

void Animator::Step() {
  if (!playing || current < 0) return;
  const Clip& clip = clips[static_cast<size_t>(current)];
  float step = (unscaled ? Clock::UnscaledDeltaTime() : Clock::DeltaTime()) * speed;
  if (step == 0) return;
  time += step;
  bool over = step > 0 ? time >= clip.length : time <= 0;
  if (over && clip.loop && clip.length > 0) {
    time = std::fmod(time, clip.length);
    if (time < 0) time += clip.length;
    over = false;
  }
  if (over) {
    time = std::clamp(time, 0.f, clip.length);
    playing = false;
  }
  std::string name = over ? clip.name : std::string();
  Ref<Animator> self = this;
  Show();
  if (over && self) onFinished(name);
}

}  // namespace platform
