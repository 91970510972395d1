// The way into a playable tutorial, and back.
#pragma once

#include <string>
#include <string_view>

namespace shell::ModeTutorialLaunch {

// A tutorial is a match of its mode, which writes down mode and wins as every match does: what stood there
// before is kept until the menu, through any number of attempts.
bool HasTutorial(std::string_view modeName);
void Start(const std::string& modeName);  // nothing where there is none
void ExitToMenu();
// Forgets a tutorial that was left otherwise, so that the next match is a real one.
void Abandon();
void MarkDone(const std::string& modeName);
bool IsDone(const std::string& modeName);

// Lets match sessions find the lessons. At the app's start.
void Join();

}  // namespace shell::ModeTutorialLaunch
