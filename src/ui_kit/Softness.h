// Small motions for appearing, pressing and idling.
#pragma once

#include <functional>

#include "platform/objects/Node.h"

namespace ui_kit {

// The node fades in and grows whenever it is shown, after `delay` seconds. Give neighbours increasing delays
// so that they arrive one after another. Only scale and alpha change, so it works in any layout.
Node& Arrives(Node& node, float delay = 0);
// Shows such a node, or hides it with a fade. It takes no touches while it fades.
void ShowSoftly(Node& node, bool isShown);

// `moved` shrinks a little while `touched` is pressed, and springs back.
void Springy(Node& touched, Node& moved);
inline Node& Springy(Node& node) { return Springy(node, node), node; }

// Calls `move` in each frame while the node is visible, with the seconds since the app started.
Node& Idles(Node& node, std::function<void(Node&, float seconds)> move);
// The same 20 times a second, for slow or soft motion: it saves power and nobody sees the difference.
Node& IdlesCalmly(Node& node, std::function<void(Node&, float seconds)> move);
// Moves the node up and down a little to draw attention. (A slowly changing size would be redrawn each
// frame.)
Node& Floats(Node& node, float distance = 7);

// A gleam that flashes every few seconds, at this distance from the middle of the parent.
void Gleams(Node& parent, Vec2 place, float size);

}  // namespace ui_kit
