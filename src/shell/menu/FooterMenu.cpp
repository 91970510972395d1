#include "shell/menu/FooterMenu.h"

#include "platform/motion/Tween.h"
#include "platform/time/Clock.h"
#include "shell/menu/CurrencyUI.h"
#include "shell/menu/MainMenuButtons.h"
#include "ui_kit/UIAudioManager.h"

namespace shell {
namespace {

constexpr float kLift = 20;          // of the selected button
constexpr float kHeaderMargin = 32;  // beyond the upper edge while hidden
constexpr float kEdgeResistance = 3;
constexpr float kPaleness = 0.6f;  // of the tabs that are not in front

void Play(const char* sound) {
  if (UIAudioManager::Instance) UIAudioManager::Instance->PlaySound(sound);
}

}  // namespace

void FooterMenu::OnCreate() {
  if (!TakePlace(Instance, *this)) return;
  TabBar::Current = this;
}

bool FooterMenu::IsAtHome() const {
  return currentTab == kHome && !(mainMenuButtons && mainMenuButtons->IsSubPanelOpen()) &&
         !(rewardHandler && rewardHandler->IsPlaying());
}

void FooterMenu::OnStart() {
  screenWidth = node.RectSize().x;
  for (auto& page : pages) page->SetActive(true);
  if (gameHeader) headerHome = gameHeader->Position();
  PlacePages(0);
  for (int i = 0; i < kTabCount; ++i) {
    backgroundOrigins[i] = buttons[i].background->Position().y;
    UpdateBackground(i, false, false);
    Listen(buttons[i].button->onTap, [this, i] { OpenTab(i); });
  }
  UpdateBackground(currentTab, true, true);
  if (footerContainer) footerContainer->SetPosition({footerContainer->Position().x, footerVisibleY});
}

void FooterMenu::OnResize() {
  screenWidth = node.RectSize().x;
  for (auto& page : pages) CancelTweens(*page);
  PlacePages(0);
}

// --- Tabs

void FooterMenu::PlacePages(float offset) {
  for (int i = 0; i < kTabCount; ++i)
    pages[i]->SetPosition({screenWidth * static_cast<float>(i - currentTab) + offset, 0});
}

void FooterMenu::SnapToTab(int tabIndex) {
  for (int i = 0; i < kTabCount; ++i) {
    CancelTweens(*pages[i]);
    Tween(*pages[i])
        .Move({screenWidth * static_cast<float>(i - tabIndex), 0}, slideDuration)
        .Ease(Ease::OutQuint);
  }
}

void FooterMenu::OpenTab(int tabIndex) {
  CloseOverlays();
  if (mainMenuButtons) mainMenuButtons->CloseAllSubPanels();
  if (tabIndex != currentTab && tabIndex >= 0 && tabIndex < kTabCount) ChangeTo(tabIndex);
}

void FooterMenu::OpenTables() {
  if (mainMenuButtons) mainMenuButtons->OnPlayClicked();
}

void FooterMenu::ChangeTo(int tabIndex) {
  isDragging = false;  // another finger may still hold the pages
  UpdateBackground(currentTab, false, true);
  UpdateBackground(tabIndex, true, true);
  currentTab = tabIndex;
  SnapToTab(tabIndex);
  TabHasChanged();
  Play("Swipe");
}

void FooterMenu::UpdateBackground(int index, bool selected, bool animate) {
  FooterButton& button = buttons[index];
  Node& background = *button.background;
  float y = backgroundOrigins[index] + (selected ? kLift : 0);
  CancelTween(lifts[index]);  // this one alone: the button also gives way under the finger
  if (animate)
    lifts[index] = Tween(background).MoveY(y, slideDuration).Ease(Ease::OutQuad).Id();
  else
    background.SetPosition({background.Position().x, y});
  if (button.selected) {
    CancelTweens(*button.selected);
    Tween(*button.selected).Fade(selected ? 1 : 0, animate ? 0.2f : 0);
  }
  for (Node* part : {button.title.Get(), button.icon ? &button.icon->node : nullptr}) {
    if (!part) continue;
    CancelTweens(*part);
    Tween(*part).Fade(selected ? 1 : kPaleness, animate ? 0.2f : 0);
  }
}

void FooterMenu::CloseOverlays() {
  for (auto& panel : autoClosePanels)
    if (panel) panel->SetActive(false);
}

// --- Swipes. The lists inside the pages hand over what moves sideways.

bool FooterMenu::IsBlocked() const {
  return std::any_of(blockingPanels.begin(), blockingPanels.end(),
                     [](auto& panel) { return panel && panel->IsVisible(); });
}

bool FooterMenu::IsCovered() const {
  return (mainMenuButtons && mainMenuButtons->IsSubPanelOpen()) ||
         std::any_of(autoClosePanels.begin(), autoClosePanels.end(),
                     [](auto& panel) { return panel && panel->IsVisible(); });
}

void FooterMenu::OnBeginDrag(Pointer& pointer) {
  if (IsBlocked()) return;
  isDragging = true;
  dragPointer = pointer.id;
  dragStartTime = Clock::Time();
  if (!IsCovered())
    for (auto& page : pages) CancelTweens(*page);
  dragOrigin = pages[currentTab]->Position().x;
}

void FooterMenu::OnDrag(Pointer& pointer) {
  if (!isDragging || pointer.id != dragPointer || IsBlocked() || IsCovered()) return;
  float dx = pointer.position.x - pointer.pressPosition.x;
  bool beyondEdge = (currentTab == 0 && dx > 0) || (currentTab == kTabCount - 1 && dx < 0);
  PlacePages(dragOrigin + (beyondEdge ? dx / kEdgeResistance : dx));
}

void FooterMenu::OnEndDrag(Pointer& pointer) {
  if (pointer.id != dragPointer || !std::exchange(isDragging, false)) return;
  float dx = pointer.position.x - pointer.pressPosition.x;
  auto seconds = static_cast<float>(Clock::Time() - dragStartTime);
  float velocity = seconds > 0 ? dx / seconds : 0;
  float threshold = screenWidth * swipeThreshold;
  if (IsCovered()) {
    SnapToTab(currentTab);  // what covers the pages may have come during the drag
    if (std::abs(dx) <= threshold && std::abs(velocity) <= fastSwipeVelocity) return;
    if (mainMenuButtons && mainMenuButtons->IsSubPanelOpen()) mainMenuButtons->OnBackClicked();
    CloseOverlays();
    return;
  }
  int next = currentTab;
  if (dx < -threshold || velocity < -fastSwipeVelocity)
    ++next;
  else if (dx > threshold || velocity > fastSwipeVelocity)
    --next;
  if (next != currentTab && next >= 0 && next < kTabCount)
    ChangeTo(next);
  else
    SnapToTab(currentTab);
}

// --- The bars

void FooterMenu::OnFrame() {
  UpdateHeader();
  if (IsCovered() == isFooterVisible) isFooterVisible ? HideFooter() : ShowFooter();
}

void FooterMenu::HideFooter() {
  isFooterVisible = false;
  SlideFooter(footerHiddenY);
}

void FooterMenu::ShowFooter() {
  isFooterVisible = true;
  SlideFooter(footerVisibleY);
}

void FooterMenu::SlideFooter(float y) {
  if (!footerContainer) return;
  CancelTweens(*footerContainer);
  Tween(*footerContainer).MoveY(y, footerSlideDuration).Ease(Ease::OutQuad);
}

void FooterMenu::UpdateHeader() {
  if (!gameHeader) return;
  bool hide =
      currentTab == kSocial || currentTab == kClan ||
      (mainMenuButtons && mainMenuButtons->dorhamiPanel && mainMenuButtons->dorhamiPanel->IsVisible());
  if (hide == headerHidden) return;
  headerHidden = hide;
  CancelTween(headerTween);
  float y = headerHome.y;
  if (hide) {
    Rect own = gameHeader->LocalRect();
    float bottom = gameHeader->Position().y + own.y;
    float top = gameHeader->Parent()->RectSize().y * (1 - gameHeader->AnchorMin().y);
    y = gameHeader->Position().y + std::max(0.f, top - bottom) + kHeaderMargin;
  }
  gameHeader->SetPosition({headerHome.x, gameHeader->Position().y});
  headerTween = Tween(*gameHeader).MoveY(y, headerSlideDuration).Ease(Ease::OutQuad).Unscaled().Id();
}

}  // namespace shell
