// All input passes here. Events of the window, and those that tests make up, are queued, reach their
// receivers at the beginning of the next frame, and can be asked for during that frame.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/input/Keys.h"
#include "platform/input/Pointer.h"

namespace platform {

class Graphic;

namespace Input {

// --- In. Places are in units of the root canvas.
void PointerDown(int id, Vec2 position);
void PointerMove(int id, Vec2 position);
void PointerUp(int id, Vec2 position);
void PointerCancel(int id);  // the system took the finger away: releases, never taps
void Wheel(Vec2 position, Vec2 steps);
void KeyDown(KeyPress press);
void Type(std::string_view text);
void Compose(std::string_view text);

// --- What happened in this frame.
struct Touch {
  enum class Phase { Began, Moved, Resting, Ended, Cancelled };
  int id = 0;
  Vec2 position;
  Phase phase = Phase::Began;
};
const std::vector<Touch>& Touches();  // the mouse too, while its button is down
bool WheelTurned();
bool WasPressed(Key key);
// The back key or Escape, for the first who asks in a frame: the front-most popup asks first.
bool TakeBack();

// --- What lies where.
// Every graphic that takes touches at this place, the front-most first.
std::vector<Ref<Graphic>> GraphicsAt(Vec2 position);
Graphic* FrontGraphicAt(Vec2 position);
bool IsInteractable(const Node& node);  // by the FadeGroups above
bool Contains(const Node& node, Vec2 position);
// Whether a finger that came down on a receiver of taps is still there. It may have shrunk away from one that
// rests at its edge, as pressed buttons do.
bool StaysOn(const Node& receiver, Vec2 press, Vec2 place);
// Whether a press here reaches nobody now: what was tapped has gone, and whoever goes on tapping still means
// that. It ends with a pause of 0.4 s, and after a second in any case.
bool IgnoresTapAt(Vec2 place);
// After a tap on this, the next one counts, however soon: for what takes its place and is meant as well, like the
// next gift.
void WelcomeNextTap(const Node& tapped);

// --- The selected object.
Node* Selected();
void Select(Node* node);  // none: nothing is selected

}  // namespace Input
}  // namespace platform
