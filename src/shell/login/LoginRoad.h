// What features add to the way from the login to the menu. They fill it while the program starts.
#pragma once

#include <functional>
#include <vector>

#include "platform/objects/Callback.h"

namespace shell {

struct LoginRoad {
  static LoginRoad& I();

  // After every login, before the next scene is chosen: the shop finishes purchases that were left open.
  std::vector<std::function<void()>> afterLogin;

  // What the menu wants to have at hand when it opens. All together get five seconds; each says when it is
  // done, and goes on in the background when it is late.
  std::vector<std::function<void(Callback<> done)>> preloads;

  // While one of these holds, a lost connection is mended in place instead of going back to the login: an
  // account is being recovered.
  std::vector<std::function<bool()>> staysInPlace;

  // An account switch loads the login scene by itself.
  std::function<bool()> isSwitchingAccount;
};

}  // namespace shell
