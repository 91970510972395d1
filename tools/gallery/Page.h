// What the gallery shows. A file beside this one lists the pages of each part of the app:
//
//   const AddPages kPages{{"DailyReward", [](Node& screen) {
//   DailyRewardPanelLayout(screen)->node.SetActive(true); }}};
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/objects/Node.h"

struct Page {
  std::string name;  // of its picture's file
  // Builds it under a node that fills the screen and wakes afterwards.
  std::function<void(platform::Node& screen)> build;
  // What a player does before the picture is taken: a tap, some letters.
  std::function<void()> act = {};
  double seconds = 1;  // how long it then stands
};

std::vector<Page>& AllPages();

struct AddPages {
  AddPages(std::initializer_list<Page> pages) { AllPages().insert(AllPages().end(), pages); }
};
