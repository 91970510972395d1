#include "social/KandrellKeyboardAdjuster.h"

#include "platform/input/OnScreenKeyboard.h"
#include "platform/objects/Frame.h"
#include "social/ClanKeyboardLayout.h"

namespace social {

void KandrellKeyboardAdjuster::OnStart() {
  if (footerPanel) ElementsToMove.push_back(footerPanel);
  for (auto& element : ElementsToMove) defaultYPositions.push_back(element ? element->Position().y : 0);
  if (scrollView)
    initialScrollBottom = scrollView->Position().y - scrollView->Size().y * scrollView->Pivot().y;
  if (closeKeyboardButton) Listen(closeKeyboardButton->onTap, [this] { CloseKeyboard(); });
}

void KandrellKeyboardAdjuster::AlignWithNavigationFooter(Node& navigation) {
  navigationFooter = navigation;
  if (chatMobileInput) chatMobileInput->keepsFocus = footerPanel;
}

void KandrellKeyboardAdjuster::CloseKeyboard() {
  if (chatMobileInput) chatMobileInput->Unfocus();
}

void KandrellKeyboardAdjuster::OnLateFrame() {
  float height = OnScreenKeyboard::Height();
  if (navigationFooter && footerPanel) {
    float margin = Display::CanvasSize().x / 1080 * 20;
    float below =
        height > 0 ? height : navigationFooter->LocalToWorld({0, navigationFooter->LocalRect().Top()}).y;
    Rise(below + margin - RestOf(*footerPanel));
  } else if (std::exchange(seenHeight, height) != height) {
    Rise(height > 0 ? CalculateRequiredOffset(height) : 0);
  }
  bool isOpen = OnScreenKeyboard::IsVisible();
  if (std::exchange(wasOpen, isOpen) == isOpen) return;
  isOpen ? OnKeyboardOpened() : OnKeyboardClosed();
  HandleChatAnimations(isOpen);
}

// The height of its lower edge above the screen's, without a keyboard.
float KandrellKeyboardAdjuster::RestOf(const Node& element) const {
  return element.LocalToWorld({0, element.LocalRect().y}).y - currentKeyboardOffset;
}

float KandrellKeyboardAdjuster::CalculateRequiredOffset(float keyboardHeight) const {
  if (!chatMobileInput) return keyboardHeight;
  return std::max(0.f, keyboardClearance + keyboardHeight - RestOf(chatMobileInput->node));
}

void KandrellKeyboardAdjuster::Rise(float offset) {
  constexpr float kUnseen = 0.1f;
  if (std::abs(offset - currentKeyboardOffset) < kUnseen) return;
  currentKeyboardOffset = offset;
  for (size_t i = 0; i < defaultYPositions.size(); ++i)
    if (auto& element = ElementsToMove[i])
      element->SetPosition({element->Position().x, defaultYPositions[i] + offset});
  if (scrollView) ClanKeyboardLayout::MoveList(*scrollView, initialScrollBottom + offset);
}

void KandrellKeyboardAdjuster::HandleChatAnimations(bool isKeyboardVisible) {
  constexpr const char* kClip = "IsKeyboardOpen";
  if (!chatAnimator || Scenes::Active() != gameplaySceneName) return;
  chatAnimator->speed = std::copysign(chatAnimator->speed, isKeyboardVisible ? 1.f : -1.f);
  bool isOnItsWay = chatAnimator->IsPlaying() && chatAnimator->Current() == kClip;  // then it turns round
  if (!isOnItsWay) chatAnimator->Play(kClip, isKeyboardVisible ? 0 : 1);
}

}  // namespace social
