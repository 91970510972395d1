// The menu's five tab pages and the bar that moves between them.
#pragma once

#include <array>
#include <vector>

#include "platform/input/Pointer.h"
#include "platform/ui/Controls.h"
#include "ui_kit/TabBar.h"

namespace shell {

class MainMenuButtons;
class MainMenuRewardHandler;

// The pages stand side by side and slide together, by a tap on the bar or a swipe. The bar hides while a
// sub-panel or an overlay is open, the header while the Social or Clan tab is in front.
class FooterMenu : public TabBar, public DragHandler {
 public:
  static inline Ref<FooterMenu> Instance;

  struct FooterButton {
    Ref<Button> button;
    Ref<Node> background;  // rises while its tab is in front
    Ref<Node> selected;    // shown only then
    Ref<Graphic> icon;
    Ref<Node> title;
  };
  std::array<Ref<Node>, kTabCount> pages;
  std::array<FooterButton, kTabCount> buttons;
  Ref<MainMenuButtons> mainMenuButtons;
  Ref<MainMenuRewardHandler> rewardHandler;
  Ref<Node> footerContainer, gameHeader;

  float slideDuration = 0.35f;
  float swipeThreshold = 0.2f;    // of the width
  float fastSwipeVelocity = 800;  // units a second
  float footerVisibleY = 0, footerHiddenY = -300, footerSlideDuration = 0.15f;
  float headerSlideDuration = 0.25f;
  std::vector<Ref<Node>> blockingPanels;   // while one is open, nothing swipes
  std::vector<Ref<Node>> autoClosePanels;  // hide the bar; a swipe or another tab closes them

  int CurrentTab() const override { return currentTab; }
  bool IsAtHome() const override;
  void OpenTab(int tabIndex) override;
  void OpenTables() override;
  Node& TabButton(int tabIndex) override { return *buttons[static_cast<size_t>(tabIndex)].background; }
  void SnapToTab(int tabIndex);
  void HideFooter();
  void ShowFooter();

  void OnCreate() override;
  void OnStart() override;
  void OnFrame() override;
  void OnResize() override;
  void OnBeginDrag(Pointer& pointer) override;
  void OnDrag(Pointer& pointer) override;
  void OnEndDrag(Pointer& pointer) override;

 private:
  bool IsBlocked() const;
  bool IsCovered() const;  // by a sub-panel of the home page or an overlay
  void PlacePages(float offset);
  void ChangeTo(int tabIndex);
  void UpdateBackground(int index, bool selected, bool animate);
  void CloseOverlays();
  void UpdateHeader();
  void SlideFooter(float y);

  float screenWidth = 1080;
  int currentTab = kHome;
  double dragStartTime = 0;
  float dragOrigin = 0;  // x of the page in front when the drag began
  int dragPointer = 0;   // the finger that was put down last
  bool isDragging = false;
  bool isFooterVisible = true;
  bool headerHidden = false;
  Vec2 headerHome;
  uint64_t headerTween = 0;
  std::array<float, kTabCount> backgroundOrigins{};
  std::array<uint64_t, kTabCount> lifts{};  // the tweens that raise and lower them
};

}  // namespace shell
