#include "ui_kit/AutoPanelAnimator.h"

#include "platform/input/Input.h"
#include "platform/motion/Tween.h"
#include "platform/objects/Frame.h"
#include "platform/objects/Global.h"
#include "platform/ui/Layout.h"
#include "platform/ui/TextField.h"
#include "platform/ui/WayBack.h"
#include "ui_kit/Composer.h"
#include "ui_kit/PopupTurns.h"
#include "ui_kit/TabBar.h"
#include "ui_kit/UIAudioManager.h"

namespace ui_kit {
namespace {

using enum AutoPanelAnimator::AnimType;

// What all open popups together hold back.
struct InputSuspension {
  int scopes = 0;
  int tab = -1;
  std::vector<Ref<TextField>> hidden;
  std::multimap<int, Ref<TextField>>
      leftBehind;  // by tab: the player was elsewhere when the last popup closed
};
Global<InputSuspension> inputs;

void ReturnFieldsOfThisTab() {
  if (inputs->scopes > 0 || !TabBar::Current) return;
  auto [first, last] = inputs->leftBehind.equal_range(TabBar::Current->CurrentTab());
  for (auto at = first; at != last; ++at)
    if (at->second) at->second->SetEnabled(true);
  inputs->leftBehind.erase(first, last);
}

FadeGroup& Fader(Node& node) { return node.GetOrAdd<FadeGroup>(); }

}  // namespace

void HoldTouches(Node& on, float seconds) {
  Node& cover = on.AddChild("HeldTouches").Stretch();
  cover.Add<Canvas>().order = 1000;
  cover.Add<TouchSurface>();
  cover.SetActive(true);
  Tween(cover).Delay(seconds).Unscaled().Then([&cover] { cover.Destroy(); });
}

void AutoPanelAnimator::OpenPopup(Node* popup) {
  if (!popup) return;
  auto& animator = popup->GetOrAdd<AutoPanelAnimator>();
  if (!animator.playSounds || UIAudioManager::IsComposerUI(popup))
    UIAudioManager::SuppressAutomaticFeedback();
  if (!popup->IsActive())
    popup->SetActive(true);
  else if (animator.isClosing)
    animator.Open();
  if (Ref<Node> alive = popup) BringPopupToFront(*alive);
}

void AutoPanelAnimator::ArrivePopup(Node* popup) {
  OpenPopup(popup);
  HoldTouches(Scenes::Root());
}

void AutoPanelAnimator::ClosePopup(Node* popup) {
  LeaveTurns(popup);
  if (!popup || !popup->IsActive()) return;
  if (auto* animator = popup->Get<AutoPanelAnimator>())
    animator->ClosePanel();
  else
    popup->SetActive(false);
}

void AutoPanelAnimator::BringPopupToFront(Node& popup) {
  // The top of the tree is the canvas of the whole scene.
  for (Node* at = &popup; at->Parent(); at = at->Parent()) at->BringToFront();
}

void AutoPanelAnimator::Initialize() {
  if (isInitialized) return;
  isInitialized = true;
  originalPos = node.Position();
  if (!closeButton) return;
  Listen(closeButton->onTap, [this] { ClosePanel(); });
  LeadsBack(*closeButton);
}

// 1, or less where the popup is larger than the screen.
float AutoPanelAnimator::RestScale() const {
  constexpr float kMargin = 36;  // as pages have
  constexpr Vec2 kMiddle{0.5f, 0.5f};
  if (node.AnchorMin() != kMiddle || node.AnchorMax() != kMiddle || !Display::IsOpen()) return 1;
  Vec2 room = Display::CanvasSize() * 0.5f - Vec2{kMargin, kMargin};
  Rect own = node.LocalRect();
  float top = own.Top();  // what stands out above its edge belongs to it
  for (size_t i = 0; i < node.ChildCount(); ++i)
    if (const Node& child = *node.Child(i); child.IsActive() && child.AnchorMin().y == 1)
      top = std::max(top, own.Top() + child.Position().y + child.LocalRect().Top());
  return std::min({1.f, room.x / std::max(own.width / 2, 1.f), (room.y - originalPos.y) / std::max(top, 1.f),
                   (room.y + originalPos.y) / std::max(-own.y, 1.f)});
}

void AutoPanelAnimator::OnResize() {
  float before = std::exchange(rest, RestScale());
  if (!IsTweening(node))
    node.SetScale(rest);
  else if (rest != before && !isClosing)  // filled while it still opens
    Tween(node).Delay(duration).Scale(rest, 0.1f);
}

void AutoPanelAnimator::ToRest() {
  LayoutNow(node);  // now it is as large as what it holds
  rest = RestScale();
  node.SetPosition(originalPos).SetScale(rest).SetTurn(0).SetTurnY(0);
  Fader(node).SetAlpha(1);
}

void AutoPanelAnimator::Sound(const std::string& name) {
  if (!playSounds || UIAudioManager::IsComposerUI(&node))
    UIAudioManager::SuppressAutomaticFeedback();
  else if (UIAudioManager::Instance && !name.empty())
    UIAudioManager::Instance->PlaySound(name);
}

void AutoPanelAnimator::Open() {
  isClosing = false;
  SuspendInputs();
  // Whatever is being written in behind it: the phone's keyboard would lie over the popup's buttons.
  if (Node* selected = Input::Selected(); selected && !selected->IsInside(node)) Input::Select(nullptr);
  Initialize();
  CancelTweens(node);
  Fader(node).interactable = Fader(node).takesTouches = true;
  ToRest();
  Sound(openSoundName);
  StartOpenTweens();
}

void AutoPanelAnimator::StartOpenTweens() {
  const Vec2 home = originalPos;
  const Vec2 screen = Display::CanvasSize();
  const float d = duration;
  auto slide = [&](Vec2 from, Ease ease) {
    node.SetPosition(home + from);
    Tween(node).Move(home, d).Ease(ease);
  };
  auto fade = [&](float seconds, Ease ease = Ease::Linear) {
    Fader(node).SetAlpha(0);
    Tween(node).Fade(1, seconds).Ease(ease);
  };
  auto grow = [&](Vec2 from, Ease ease) {
    constexpr float kSeed =
        0.001f;  // what has no size at all dims no screen: it would flash between two popups
    node.SetScale(Vec2{std::max(from.x, kSeed), std::max(from.y, kSeed)} * rest);
    Tween(node).Scale(rest, d).Ease(ease);
  };
  auto turn = [&](float from, Ease ease) {
    node.SetTurn(from);
    Tween(node).Turn(0, d).Ease(ease);
  };
  switch (animType) {
    case Fade: fade(d, Ease::OutQuad); break;
    case Pop: grow({0.8f, 0.8f}, Ease::OutBack), fade(d, Ease::OutQuad); break;
    case PopBounce: grow({0, 0}, Ease::OutBounce); break;
    case ElasticPop: grow({0, 0}, Ease::OutElastic); break;
    case ZoomDrop: grow({1.5f, 1.5f}, Ease::OutExpo), fade(d, Ease::OutQuad); break;
    case Squeeze: grow({0.5f, 1.5f}, Ease::OutBack); break;
    case SlideUp: slide({0, -screen.y}, Ease::OutExpo); break;
    case SlideDown: slide({0, screen.y}, Ease::OutExpo); break;
    case SlideLeft: slide({screen.x, 0}, Ease::OutExpo); break;
    case SlideRight: slide({-screen.x, 0}, Ease::OutExpo); break;
    case FadeSlideUp: slide({0, -0.2f * screen.y}, Ease::OutBack), fade(d); break;
    case FadeSlideDown: slide({0, 0.2f * screen.y}, Ease::OutBack), fade(d); break;
    case FadeSlideLeft: slide({0.2f * screen.x, 0}, Ease::OutBack), fade(d); break;
    case FadeSlideRight: slide({-0.2f * screen.x, 0}, Ease::OutBack), fade(d); break;
    case FlipX:
      grow({1, 0}, Ease::OutBack), fade(0.8f * d);
      break;  // seen from the front, a turn is a squeeze
    case FlipY:
      node.SetTurnY(90);
      Tween(node).TurnY(0, d).Ease(Ease::OutBack);
      fade(0.8f * d);
      break;
    case SpinFade: turn(180, Ease::OutExpo), fade(d); break;
    case SpinPop: turn(-90, Ease::OutBack), grow({0, 0}, Ease::OutBack); break;
    case DropBounce: slide({0, screen.y}, Ease::OutBounce); break;
    case SlideBounce: slide({-screen.x, 0}, Ease::OutBounce); break;
    default: break;
  }
}

void AutoPanelAnimator::ClosePanel() {
  if (!node.IsVisible()) {
    node.SetActive(false);
    return;
  }
  if (isClosing) return;
  Initialize();
  isClosing = true;
  for (auto& composer : node.GetAllInChildren<ComposerArea>(false)) composer->CloseKeyboard();
  Sound(closeSoundName);
  Fader(node).interactable = Fader(node).takesTouches = false;
  CancelTweens(node);
  if (animType == None) {
    node.SetActive(false);
    return;
  }
  const float seconds = 0.8f * duration;
  StartCloseTweens(seconds);
  Tween(node).Delay(seconds).Then([this] { node.SetActive(false); });
}

void AutoPanelAnimator::StartCloseTweens(float seconds) {
  const Vec2 screen = Display::CanvasSize();
  auto slide = [&](Vec2 by, Ease ease) { Tween(node).Move(originalPos + by, seconds).Ease(ease); };
  auto fade = [&] { Tween(node).Fade(0, seconds); };
  switch (animType) {
    case Fade: fade(); break;
    case ZoomDrop: Tween(node).Scale(1.5f * rest, seconds).Ease(Ease::InExpo), fade(); break;
    case SlideUp:
    case DropBounce: slide({0, -screen.y}, Ease::InExpo); break;
    case SlideDown: slide({0, screen.y}, Ease::InExpo); break;
    case SlideLeft: slide({screen.x, 0}, Ease::InExpo); break;
    case SlideRight:
    case SlideBounce: slide({-screen.x, 0}, Ease::InExpo); break;
    case FadeSlideUp: slide({0, -0.2f * screen.y}, Ease::InBack), fade(); break;
    case FadeSlideDown: slide({0, 0.2f * screen.y}, Ease::InBack), fade(); break;
    case FadeSlideLeft: slide({0.2f * screen.x, 0}, Ease::InBack), fade(); break;
    case FadeSlideRight: slide({-0.2f * screen.x, 0}, Ease::InBack), fade(); break;
    case FlipX: Tween(node).Scale(Vec2{rest, 0}, seconds).Ease(Ease::InBack), fade(); break;
    case FlipY: Tween(node).TurnY(90, seconds).Ease(Ease::InBack), fade(); break;
    case SpinFade: Tween(node).Turn(180, seconds).Ease(Ease::InExpo), fade(); break;
    default: Tween(node).Scale(0, seconds).Ease(Ease::InBack), fade(); break;
  }
}

void AutoPanelAnimator::OnDisable() {
  CancelTweens(node);
  isClosing = false;
  ReleaseInputs();
}

// --- The text fields behind the popup

void AutoPanelAnimator::SuspendInputs() {
  if (!suspendMobileInputs || inputScope) return;
  inputScope = true;
  if (inputs->scopes++ > 0) return;  // another popup has done it
  inputs->hidden.clear();
  inputs->tab = TabBar::Current ? TabBar::Current->CurrentTab() : -1;
  // Its own fields are what it was opened for.
  for (Node* root : {&Scenes::Root(), &Scenes::Kept()}) {
    for (auto& composer : root->GetAllInChildren<ComposerArea>(false)) composer->CloseKeyboard();
    for (auto& field : root->GetAllInChildren<TextField>(false)) {
      if (field->node.IsInside(node) || !field->IsEnabled()) continue;
      inputs->hidden.push_back(field);
      field->Unfocus();
      field->SetEnabled(false);
    }
  }
}

void AutoPanelAnimator::ReleaseInputs() {
  if (!inputScope) return;
  inputScope = false;
  if (inputs->scopes == 0 || --inputs->scopes > 0) return;
  bool movedOn = inputs->tab >= 0 && TabBar::Current && TabBar::Current->CurrentTab() != inputs->tab;
  for (auto& field : std::exchange(inputs->hidden, {})) {
    if (movedOn)
      inputs->leftBehind.emplace(inputs->tab, field);
    else if (field)
      field->SetEnabled(true);
  }
  ReturnFieldsOfThisTab();  // the popup itself may have led back to it
}

bool AutoPanelAnimator::AreInputsSuspended() { return inputs->scopes > 0; }

void TabBar::TabHasChanged() { ReturnFieldsOfThisTab(); }

}  // namespace ui_kit
