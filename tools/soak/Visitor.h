// Somebody who looks at a screen and taps whatever is there, each thing once.
#pragma once

#include <random>
#include <set>
#include <string>
#include <vector>

#include "platform/ui/Controls.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace soak {

using namespace platform;

// "SettingsPanel/Music": the page or popup, and the control's own name. Rows of a list share one.
std::string NameOf(const Node& node);

bool IsSeen(const Node& node);  // on the screen, with no popup over it
bool Touch(Node& node);         // false where no finger reaches it
std::vector<Ref<Control>> VisibleControls();
std::vector<Ref<ui_kit::AutoPanelAnimator>> OpenPopups();  // the front-most last
std::set<std::string> TextsSeen();
// What says that something is still on its way, as "a spinner in FriendsPage/List". `before` was seen some
// time ago.
std::vector<std::string> StillWaiting(const std::set<std::string>& before);

class Visitor {
 public:
  explicit Visitor(unsigned seed) : random(seed) {}

  // The next thing to tap: nothing that has been tapped before, and ways out only when there is nothing else.
  Control* Next();
  void Tap(Control& control);
  // Tries to put the front-most popup away, as a player would. Whether there was anything to try.
  bool TryToLeave(ui_kit::AutoPanelAnimator& popup);

  size_t Tapped() const { return tapped.size(); }
  // Buttons of that name may be tapped again.
  void Forget(std::string_view name) {
    std::erase_if(tapped, [&](const std::string& one) { return one.ends_with("/" + std::string(name)); });
  }

 private:
  std::mt19937 random;
  std::set<std::string> tapped;
};

}  // namespace soak
