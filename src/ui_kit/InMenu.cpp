#include "ui_kit/InMenu.h"

#include "platform/motion/Tween.h"
#include "platform/objects/Frame.h"
#include "platform/objects/Global.h"
#include "platform/time/Clock.h"
#include "platform/ui/Controls.h"
#include "ui_kit/PopupTurns.h"
#include "ui_kit/TabBar.h"

namespace ui_kit {
namespace {

struct Errand {
  std::function<void()> run;
  double until = 0;  // a player who was held up for long has other plans by then
};
Global<Errand> waiting;

void Try() {
  constexpr float kBetweenLooks = 0.1f;
  if (!waiting->run || Clock::RealTime() > waiting->until) return;
  if (IsPlayerFree()) return std::exchange(waiting->run, nullptr)();
  Tween(Scenes::Kept()).Delay(kBetweenLooks).Unscaled().Then(Try);
}

}  // namespace

bool IsMenuInReach() { return TabBar::Current || Scenes::Find<MatchExit>(false); }

void InMenu(std::function<void()> errand) {
  constexpr double kPatience = 20;
  auto* exit = Scenes::Find<MatchExit>(false);
  if (!exit) return errand();
  *waiting = {std::move(errand), Clock::RealTime() + kPatience};
  exit->node.Get<Button>()->onTap();
  Try();
}

}  // namespace ui_kit
