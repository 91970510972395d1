// What can lie open, and what can happen elsewhere meanwhile. Each page is tried with each event: a new row
// here is a hundred new encounters.
#pragma once

#include <string>
#include <vector>

#include "tools/soak/Stage.h"

namespace soak {

constexpr int kAnyAccess = -1;

struct Page {
  const char* name;
  // What is tapped one after the other, from the menu on: see Take in Company.cpp.
  std::vector<const char*> way;
  int access = kAnyAccess;            // the player's own in the clan, where the page needs one
  void (Stage::*before)() = nullptr;  // what there is when the app starts
};

struct Event {
  const char* name;
  void (*happen)(Stage& stage);
  int access = kAnyAccess;      // likewise
  const char* begin = nullptr;  // when the player comes, where that matters
  double deviceError = 0;       // seconds by which the device's clock is wrong
  // It ends what the player was doing, wherever that was: there is nothing to compare, but a word is due.
  bool leadsAway = false;
  bool isAtTable = false;  // happens only there
};

struct Encounter {
  const Page& page;
  const Event& event;
};
// All that are possible.
const std::vector<Encounter>& Encounters();

const std::vector<Page>& Pages();
const std::vector<Event>& Events();

}  // namespace soak
