// The small motions that make a screen feel alive.
#pragma once

#include <functional>

#include "platform/objects/Node.h"

namespace ui_kit {

// Whenever the node is shown it comes in softly, so many seconds after the screen stands. Its neighbours get
// later ones, so that they arrive one after another. Only its scale and its fading move, so any layout may
// place it.
Node& Arrives(Node& node, float delay = 0);
// Such a node also goes softly; out of reach at once, and back in full when it is shown again meanwhile.
void ShowSoftly(Node& node, bool isShown);

// `moved` gives way a little while `touched` is pressed, and springs back.
void Springy(Node& touched, Node& moved);
inline Node& Springy(Node& node) { return Springy(node, node), node; }

// Moves for as long as it is seen; `move` gets the seconds since the start of the app.
Node& Idles(Node& node, std::function<void(Node&, float seconds)> move);
// The same twenty times a second, for what is so slow or soft that nobody sees the difference: a phone in the
// hand stays cool.
Node& IdlesCalmly(Node& node, std::function<void(Node&, float seconds)> move);
// Rises and sinks a little, as if to say: me. (A size that changes slowly would be drawn anew in each frame.)
Node& Floats(Node& node, float distance = 7);

// A gleam on something precious, so far from the middle of the parent: it flashes up every few seconds.
void Gleams(Node& parent, Vec2 place, float size);

}  // namespace ui_kit
