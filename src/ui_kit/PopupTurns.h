// Popups that come by themselves, such as the reward of the day: one after another, each once the player is
// at home in the menu with nothing open, and writes nothing.
#pragma once

#include "platform/objects/Event.h"
#include "platform/objects/Node.h"

namespace ui_kit {

// The last are news and offers: whatever else greets the player goes first.
enum class Turn { Next, Last };

// AutoPanelAnimator::ClosePopup takes one back that still waits.
void OpenInTurn(Node& popup, Turn turn = Turn::Next);
void LeaveTurns(const Node* popup);
// For what is no popup. Only the latest counts for each owner.
void CallInTurn(Node& owner, Callback<> open);

// The screen takes no touches for a moment: what has just come by itself was not there when they began.
void HoldTouches();

// At home in the menu, with nothing open, and writing nothing.
bool IsPlayerFree();

}  // namespace ui_kit
