#include "ui_kit/PopupTurns.h"

#include "platform/ui/TextField.h"
#include "platform/ui/Theme.h"
#include "tests/support/TestHost.h"
#include "tests/support/TestTabs.h"
#include "ui_kit/InMenu.h"
#include "ui_kit/Popups.h"

namespace ui_kit {
namespace {

using namespace platform::Headless;

// The menu's home, and popups over it.
class PopupTurnsTest : public TestHost {
 protected:
  void SetUp() override {
    Pages().Add<TestTabs>();
    Field(Pages(), "", "Field");
    Pages().SetActive(true);
  }
  static Node& Pages() {
    Node* pages = Scenes::Root().FindChild("Pages");
    return pages ? *pages : Scenes::Root().AddChild("Pages").Stretch();
  }
  static Node& AddPopup(const char* name) { return MakePopup(Scenes::Root(), name, {.height = 500}); }
  static void Close(Node& popup) {
    AutoPanelAnimator::ClosePopup(&popup);
    Advance(1.2);
  }
};

TEST_F(PopupTurnsTest, EachWaitsForTheOneBefore) {
  Node &offer = AddPopup("Offer"), &reward = AddPopup("Reward"), &news = AddPopup("News"),
       &gift = AddPopup("Gift");
  for (Node* popup : {&offer, &reward, &gift, &news, &news, &offer}) OpenInTurn(*popup);
  Advance(1);
  EXPECT_TRUE(offer.IsActive());
  EXPECT_FALSE(reward.IsActive());
  reward.Destroy();
  AutoPanelAnimator::ClosePopup(&gift);  // which takes it back
  Close(offer);
  EXPECT_FALSE(offer.IsActive());
  EXPECT_TRUE(news.IsActive());
  Close(news);  // each was asked for twice and comes once
  EXPECT_FALSE(IsVisible("Offer") || IsVisible("News") || IsVisible("Gift"));
}

// A tap that was meant for the page must not buy what has come in between.
TEST_F(PopupTurnsTest, WhatComesByItselfTakesNoTouchesAtFirst) {
  Node& offer = AddPopup("Offer");
  int bought = 0;
  ActionButton(offer, "", "Buy").SetTap(Bind(offer, [&] { ++bought; }));
  for (bool inTurn : {true, false}) {
    inTurn ? OpenInTurn(offer) : AutoPanelAnimator::ArrivePopup(&offer);
    while (!offer.IsActive()) Advance(0.01);
    for (double wait : {0.15, 0.4}) {
      Advance(wait);
      Tap("Offer/Buy");
    }
    EXPECT_EQ(bought, 0);
    Advance(0.1);
    EXPECT_TRUE(Tap("Offer/Buy"));
    EXPECT_EQ(std::exchange(bought, 0), 1);
    Close(offer);
  }
}

TEST_F(PopupTurnsTest, NewsLetTheOthersGoFirst) {
  Node &news = AddPopup("News"), &reward = AddPopup("Reward"), &prize = AddPopup("Prize");
  OpenInTurn(news, Turn::Last);
  Advance(1);  // until the server's answer has come over a slow line
  OpenInTurn(reward);
  Advance(1);
  OpenInTurn(prize);
  for (Node* first : {&reward, &prize}) {
    EXPECT_TRUE(first->IsActive());
    EXPECT_FALSE(news.IsActive());
    Close(*first);
  }
  EXPECT_TRUE(news.IsActive());
}

TEST_F(PopupTurnsTest, NobodyIsInterrupted) {
  Node &visitor = AddPopup("Visitor"), &popup = AddPopup("Popup");
  Node& chest = Scenes::Root().AddChild("Chest").Stretch();
  chest.Add<TouchSurface>();
  chest.SetActive(false);
  auto& tabs = *Pages().Get<TestTabs>();
  struct Case {
    const char* what;
    std::function<void(bool)> begins;
  };
  for (auto& [what, busy] :
       {Case{"a popup", [&](bool on) { on ? AutoPanelAnimator::OpenPopup(&popup) : Close(popup); }},
        Case{"a chest's cards", [&](bool on) { chest.SetActive(on); }},
        Case{"another page", [&](bool on) { tabs.isAtHome = !on; }},
        Case{"writing", [&](bool on) { on ? void(Tap("Field")) : void(Press(Key::Escape)); }}}) {
    busy(true);
    OpenInTurn(visitor);
    Advance(2);
    EXPECT_FALSE(visitor.IsActive()) << what;
    busy(false);
    Advance(1);
    EXPECT_TRUE(visitor.IsActive()) << what;
    Close(visitor);
  }
}

// What only the menu can do is done there, after a match that its players may leave.
TEST_F(PopupTurnsTest, AnErrandWaitsForTheMenu) {
  int done = 0, left = 0;
  InMenu([&] { ++done; });
  EXPECT_EQ(done, 1);

  Node& exit = QuietButton(Scenes::Root(), "", "BackToMenu").node;
  exit.Add<MatchExit>();
  exit.SetActive(true);
  exit.Get<Button>()->SetTap(Bind(exit, [&] { ++left; }));
  auto& tabs = *Pages().Get<TestTabs>();
  tabs.isAtHome = false;  // still on the way there
  InMenu([&] { ++done; });
  exit.Destroy();
  Advance(2);
  EXPECT_EQ(std::pair(done, left), std::pair(1, 1));
  tabs.isAtHome = true;
  Advance(1);
  EXPECT_EQ(done, 2);
}

}  // namespace
}  // namespace ui_kit
