// What other features do between the login and the menu. Features.cpp fills it when the program starts.
#pragma once

#include <functional>
#include <vector>

#include "platform/objects/Callback.h"

namespace shell {

struct LoginRoad {
  static LoginRoad& I();

  // Run after every login, before the next scene is chosen: the shop completes unfinished purchases.
  std::vector<std::function<void()>> afterLogin;

  // Loads what the menu shows first. The login waits at most 5 s for all of them; each calls back when it is
  // done, and a late one goes on in the background.
  std::vector<std::function<void(Callback<> done)>> preloads;

  // While one of these returns true (an account is being recovered), a lost connection is restored without
  // loading the login scene.
  std::vector<std::function<bool()>> staysInPlace;

  // An account switch loads the login scene by itself.
  std::function<bool()> isSwitchingAccount;
};

}  // namespace shell
