#include "ui_kit/Say.h"

#include <deque>

#include "platform/objects/Global.h"
#include "platform/time/Clock.h"
#include "ui_kit/Popups.h"

namespace ui_kit {
namespace {

Global<std::deque<std::string>> unsaid;

class Speaker : public Component {
 public:
  Ref<Label> toast;

  void OnFrame() override {
    constexpr float kSeconds = 4, kUntilGone = 0.5f;
    if (unsaid->empty() || Clock::UnscaledTime() < free) return;
    free = Clock::UnscaledTime() + kSeconds + kUntilGone;
    toast->node.Parent()->BringToFront();
    ShowToast(*toast, unsaid->front(), kSeconds);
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
  toast.node.GetOrAdd<LayoutItem>().maxWidth = 860;
  Pin(*toast.node.Parent(), {0.5f, 1}, {0, kDeviceStrip});
  screen.Add<Speaker>().toast = toast;
}

}  // namespace ui_kit
