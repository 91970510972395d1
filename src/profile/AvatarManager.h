// The list of all portraits, which of them the player owns, their prices, and buying them.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "platform/objects/Event.h"

namespace profile {

struct AvatarEntry {
  std::string key;     // "Avatar07"; ui_kit::AvatarPicture shows it
  bool isNew = false;  // listed before the older ones
};
const std::vector<AvatarEntry>& AllAvatars();

// Prices and purchases are the server's.
namespace AvatarManager {

void Init();  // once: at each login an account without portraits gets the first four

bool IsOwned(std::string_view avatarKey);
// Prices in cash from the server's last answer. One that is missing there costs kUsualPrice; 0 is free.
inline constexpr int kUsualPrice = 1000;
std::map<std::string, int> KnownPrices();
void RefreshPrices(Callback<> done);
// Calls one of the two, unless the portrait is owned already.
void BuyAvatar(const std::string& avatarKey, Callback<> onSuccess, Callback<const std::string&> onError);
Event<const std::string&>& OnAvatarPurchased();

}  // namespace AvatarManager
}  // namespace profile
