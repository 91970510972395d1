// What the player must allow before the program may do it.
#pragma once

#include "platform/objects/Callback.h"

namespace platform {

enum class Permission { Microphone, Notifications };
enum class PermissionAnswer { Granted, Denied, DeniedForGood };

class Permissions {
 public:
  virtual ~Permissions() = default;
  virtual bool IsGranted(Permission permission) = 0;
  // The answer comes in a later frame.
  virtual void Ask(Permission permission, Callback<PermissionAnswer> answered) = 0;
};

}  // namespace platform
