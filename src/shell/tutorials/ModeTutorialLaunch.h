// Starts a playable tutorial and leads back to the menu.
#pragma once

#include <string>
#include <string_view>

namespace shell::ModeTutorialLaunch {

// A tutorial match stores its mode and wins in the preferences as every match does. The player's own values
// are kept meanwhile and restored on the way back to the menu, after any number of attempts.
bool HasTutorial(std::string_view modeName);
void Start(const std::string& modeName);  // does nothing for a mode without one
void ExitToMenu();
// Ends a tutorial that was left without ExitToMenu, so that the next match is a real one.
void Abandon();
void MarkDone(const std::string& modeName);
bool IsDone(const std::string& modeName);

// Called when the app starts: lets match sessions find the tutorials.
void Join();

}  // namespace shell::ModeTutorialLaunch
