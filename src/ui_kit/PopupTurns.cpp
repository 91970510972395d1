#include "ui_kit/PopupTurns.h"

#include "platform/input/Input.h"
#include "platform/input/OnScreenKeyboard.h"
#include "platform/motion/Tween.h"
#include "platform/objects/Frame.h"
#include "platform/objects/Global.h"
#include "platform/time/Clock.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/TabBar.h"

namespace ui_kit {

// What a finger would reach in the middle of the screen is the page itself: no popup, and no chest that is
// being opened.
bool IsPlayerFree() {
  auto& tabs = TabBar::Current;
  if (!tabs || !tabs->IsAtHome() || OnScreenKeyboard::IsVisible()) return false;
  const Graphic* front = Input::FrontGraphicAt(Display::CanvasSize() * 0.5f);
  return !front || front->node.IsInside(tabs->node);
}

namespace {

constexpr float kBetweenLooks = 0.25f;
constexpr double kPause = 0.5;    // what is closing has gone by then
constexpr double kAnswers = 1.5;  // over a slow line the server tells so late of what goes before news

struct Visitor {
  Ref<Node> popup;
  double earliest;  // 0 for all but news and offers
};
struct Turns {
  std::vector<Visitor> waiting;  // news and offers at the end
  double busyAt = -kPause;
  uint64_t nextLook = 0;
};
Global<Turns> turns;

void Look() {
  auto& waiting = turns->waiting;
  std::erase_if(waiting, [](auto& visitor) { return !visitor.popup; });  // its scene is gone
  if (waiting.empty()) return;
  double now = Clock::UnscaledTime();
  if (!IsPlayerFree()) turns->busyAt = now;
  auto next = std::ranges::find_if(
      waiting, [&](auto& visitor) { return now >= std::max(turns->busyAt + kPause, visitor.earliest); });
  if (next != waiting.end()) {
    Ref<Node> popup = next->popup;
    waiting.erase(next);
    turns->busyAt = now;
    AutoPanelAnimator::ArrivePopup(popup);
  }
  CancelTween(turns->nextLook);
  turns->nextLook = Tween(Scenes::Kept()).Delay(kBetweenLooks).Unscaled().Then([] { Look(); }).Id();
}

}  // namespace

void OpenInTurn(Node& popup, Turn turn) {
  auto& waiting = turns->waiting;
  if (popup.IsVisible() || std::ranges::any_of(waiting, [&](auto& one) { return one.popup == &popup; }))
    return;
  if (turn == Turn::Last)
    waiting.push_back({popup, Clock::UnscaledTime() + kAnswers});
  else
    waiting.insert(std::ranges::find_if(waiting, [](auto& one) { return one.earliest > 0; }), {popup, 0});
  Look();
}

void LeaveTurns(const Node* popup) {
  std::erase_if(turns->waiting, [&](auto& visitor) { return visitor.popup == popup; });
}

}  // namespace ui_kit
