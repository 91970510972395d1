// What the gallery shows. A file beside this one lists the pages of each part of the app:
//
//   const AddPages kPages{{"DailyReward", MenuWith(DailyRewardLayout), [] {
//     AutoPanelAnimator::OpenPopup(Its<DailyRewardUI>().rewardPanel);
//   }}};
#pragma once

#include <array>
#include <functional>
#include <string>
#include <vector>

#include "platform/objects/Frame.h"
#include "shell/menu/MenuParts.h"

struct Page {
  std::string name;  // of its picture's file
  // Builds it under a node that fills the screen and wakes afterwards.
  std::function<void(platform::Node& screen)> build;
  // What a player does before the picture is taken: a tap, some letters.
  std::function<void()> act = {};
  double seconds = 1;  // how long it then stands
};

std::vector<Page>& AllPages();

// Very long and unusual names of players. They may end in an ellipsis.
inline const std::array<std::string, 4> kLongNames{
    "علیرضا محمدی‌نژاد اصفهانی اصل ۱۳۷۴", "👑 Queen-of-Spades_1998 👑👑",
    "<b>بهرام</b> Bahram <size=90>", "ـــنـــگـــارـــ"};

struct AddPages {
  AddPages(std::initializer_list<Page> pages) { AllPages().insert(AllPages().end(), pages); }
};

// The menu, filled with these parts and the sample content.
void ShowMenu(platform::Node& screen, shell::MenuParts parts = {});
std::function<void(platform::Node&)> MenuWith(shell::MenuParts::Builder overlay);

// The card table, what brings the match on it to its third trick, and what ends it with a win.
void ShowTable(platform::Node& screen);
void PlayForAWhile();
void EndMatch();

// The page's only component of this kind.
template <class T>
T& Its() {
  return *platform::Scenes::Root().GetInChildren<T>();
}
