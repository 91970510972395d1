// Card skins: which ones the player owns, and which one is selected.
#pragma once

#include <string>

#include "platform/objects/Callback.h"

namespace economy::SkinManager {

std::string CurrentSkin();
bool HasSkin(std::string_view skinName);

// `onError` gets a text for the player. A bought skin is selected at once.
void BuySkin(const std::string& skinName, Callback<> onSuccess, Callback<const std::string&> onError);
void SelectSkin(const std::string& skinName, Callback<> onSuccess, Callback<const std::string&> onError);

// Applies the selected skin to the table's cards; called after a login.
void ShowOnTable();

}  // namespace economy::SkinManager
