#include "ui_kit/Say.h"

#include <cmath>
#include <deque>

#include "platform/objects/Global.h"
#include "platform/time/Clock.h"
#include "ui_kit/Popups.h"

namespace ui_kit {
namespace {

constexpr float kWidest = 860;

Global<std::deque<std::string>> unsaid;

// Lines of about the same length: no word stands alone.
void Balance(Label& toast) {
  constexpr float kSpare = 1.15f;  // words don't break
  float whole = toast.WishedSize(0).x, lines = std::ceil(whole / kWidest);
  toast.node.GetOrAdd<LayoutItem>().maxWidth = std::min(kWidest, kSpare * whole / lines);
}

class Speaker : public Component {
 public:
  Ref<Label> toast;

  void OnFrame() override {
    constexpr float kSeconds = 4, kUntilGone = 0.5f;
    if (unsaid->empty() || Clock::UnscaledTime() < free) return;
    free = Clock::UnscaledTime() + kSeconds + kUntilGone;
    toast->node.Parent()->BringToFront();
    ShowToast(*toast, unsaid->front(), kSeconds);
    Balance(*toast);
    unsaid->pop_front();
  }

 private:
  double free = 0;  // since when nothing has been there
};

}  // namespace

void Say(std::string text) {
  if (std::ranges::find(*unsaid, text) == unsaid->end()) unsaid->push_back(std::move(text));
}

void SayLayout(Node& screen) {
  Label& toast = Toast(screen, "", Tones::kTeal, "Said");
  toast.style.wrap = true;
  Pin(*toast.node.Parent(), {0.5f, 1}, {0, kDeviceStrip});
  screen.Add<Speaker>().toast = toast;
}

}  // namespace ui_kit
