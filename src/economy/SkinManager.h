// Which looks of the cards the player has, and which one is on the table.
#pragma once

#include <string>

#include "platform/objects/Callback.h"

namespace economy::SkinManager {

std::string CurrentSkin();
bool HasSkin(std::string_view skinName);

// One of both is called, with a text for the player; a bought skin is chosen at once.
void BuySkin(const std::string& skinName, Callback<> onSuccess, Callback<const std::string&> onError);
void SelectSkin(const std::string& skinName, Callback<> onSuccess, Callback<const std::string&> onError);

// After a login: the table shows the skin that this player has chosen.
void ShowOnTable();

}  // namespace economy::SkinManager
