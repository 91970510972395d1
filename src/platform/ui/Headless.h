// The app without a display, stepped by hand: what tests, the gallery and long trial runs drive it with.
#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/input/Keys.h"
#include "platform/objects/Frame.h"
#include "platform/time/DateTime.h"

namespace platform::Headless {

struct Options {
  Vec2 pixels{1080, 1920};  // of the screen; this one is as large as the canvas
  // The clock begins here and moves only with the frames.
  DateTime utc = DateTime::Of(2026, 5, 20, 9, 30);
  std::string timeZone = "UTC0";  // the device's; "<+0330>-3:30" is Tehran's without asking for tables
  unsigned seed = 1;              // of Chance()
  bool keepData = false;  // the preferences and files of the run before stay: a second start of the same app
  std::filesystem::path data;  // in place of a folder that goes when the program ends
};

// As at a first start: no object, no state, clocks at zero and at their own speed, preferences and files in a
// new empty folder that goes when the program ends.
void Reset(const Options& options = {});

// --- Time
inline constexpr double kFrame = 1.0 / 60;
// In frames of 1/60; at least one. However quickly they follow each other, what was sent within this program
// has arrived before the next one.
void Advance(double seconds);
// Runs frames in real time until the condition holds. False when it took longer than `limit` seconds.
bool WaitFor(const std::function<bool()>& condition, double limit = 30);

// --- What a player does. Objects are found among the visible ones, by name or else by the text
// that they show; "Panel/Close" is a Close within a Panel. False, with the reason in the log, where a finger
// would not reach the object. `at` is the finger's place on it, (0, 0) its lower left corner: the middle of a
// card in a fan lies under the next one.
inline constexpr Vec2 kMiddle{0.5f, 0.5f};
bool Tap(std::string_view name, Vec2 at = kMiddle);
bool Tap(Node& node, Vec2 at = kMiddle);
bool Hold(std::string_view name, double seconds);
bool Drag(std::string_view name, Vec2 by, double seconds = 0.2);
bool Drag(Node& node, Vec2 by, double seconds = 0.2, Vec2 at = kMiddle);
void Drag(Vec2 from, Vec2 to, double seconds = 0.2);
void Type(std::string_view text);  // into the field that has the focus
void Press(Key key, bool shift = false, bool control = false);

// --- What a player sees
Node* Find(std::string_view name);  // visible, the front-most
bool IsVisible(std::string_view name);
std::string TextOf(std::string_view name);  // of the object's first visible text; "" where there is none
bool HasText(std::string_view text);        // some visible text contains it
std::string VisibleTree();                  // names and texts, one a line: for finding out why a test fails

// What went to other programs, which never start here: "link https://...", "share TEXT", "sms NUMBER TEXT",
// "reminder TITLE TEXT".
const std::vector<std::string>& HandedOver();

// Draws the present moment into a PNG. False where nothing can be drawn.
bool SavePicture(const std::string& path);

}  // namespace platform::Headless
