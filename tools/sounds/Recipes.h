// Every sound of the program, by the part of it that is heard.
#pragma once

#include <functional>

#include "tools/sounds/Track.h"

// How loud each kind of sound is, in LUFS.
constexpr double kShower = -31;  // up to fifteen within a third of a second
constexpr double kOften = -29;   // heard a hundred times an evening
constexpr double kTouch = -27;
constexpr double kCard = -25;
constexpr double kEvent = -20;
constexpr double kMusic = -27;

void Make(const std::string& name, double loudness, const std::function<void(Track&)>& recipe);
void MakeLoop(const std::string& name, double loudness, double seconds,
              const std::function<void(Track&)>& recipe);

void MakeScreens();
void MakeRewards();
void MakeTable();
void MakePalace();
void MakeMusic();
