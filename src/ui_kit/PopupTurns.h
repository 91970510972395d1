// Popups that come by themselves, such as the reward of the day: one after another, each once the player is
// at home in the menu with nothing open, and writes nothing.
#pragma once

#include "platform/objects/Node.h"

namespace ui_kit {

// The last are news and offers: whatever else greets the player goes first.
enum class Turn { Next, Last };

// AutoPanelAnimator::ClosePopup takes one back that still waits.
void OpenInTurn(Node& popup, Turn turn = Turn::Next);
void LeaveTurns(const Node* popup);

// At home in the menu, with nothing open, and writing nothing.
bool IsPlayerFree();

}  // namespace ui_kit
