// The queue of popups that open by themselves, such as the daily reward. The next one opens when the player
// is on the menu's home page, has nothing open and writes nothing.
#pragma once

#include "platform/objects/Node.h"

namespace ui_kit {

// Last: news and offers, after all others.
enum class Turn { Next, Last };

// AutoPanelAnimator::ClosePopup removes a popup that still waits.
void OpenInTurn(Node& popup, Turn turn = Turn::Next);
void LeaveTurns(const Node* popup);

// On the menu's home page, with nothing open, and writing nothing.
bool IsPlayerFree();

}  // namespace ui_kit
