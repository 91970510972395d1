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
    constexpr float kSeconds = 4, kUntilGone = 0.5f, kUntilRead = 1.5f;
    double age = Clock::UnscaledTime() - begin;
    if (isNew && age > kUntilRead) {
      isNew = false;
      unsaid->pop_front();
    }
    bool isThere = age < kSeconds + kUntilGone;
    if (!isThere && unsaid->empty()) return;
    toast->node.Parent()->BringToFront();  // a popup may have opened since
    if (isThere) return;
    begin = Clock::UnscaledTime();
    isNew = true;
    ShowToast(*toast, unsaid->front(), kSeconds);
    Balance(*toast);
  }

 private:
  double begin = -100;  // of what is there
  bool isNew = false;   // it isn't read yet: the next scene would say it again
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
