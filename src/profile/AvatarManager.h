// The portraits that the game has, and which of them the player owns.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "platform/objects/Event.h"

namespace profile {

struct AvatarEntry {
  std::string key;     // "Avatar07"; ui_kit::AvatarPicture shows it
  bool isNew = false;  // stands before those that have been there for long
};
const std::vector<AvatarEntry>& AllAvatars();

// The server owns prices and purchases.
namespace AvatarManager {

void Init();  // gives a new account its first portraits at each login that lacks them

bool IsOwned(std::string_view avatarKey);
// In cash, as of the last answer; one that is missing costs kUsualPrice, 0 is free.
inline constexpr int kUsualPrice = 1000;
std::map<std::string, int> KnownPrices();
void RefreshPrices(Callback<> done);
// One of both is called, for a portrait that isn't owned yet.
void BuyAvatar(const std::string& avatarKey, Callback<> onSuccess, Callback<const std::string&> onError);
Event<const std::string&>& OnAvatarPurchased();

}  // namespace AvatarManager
}  // namespace profile
