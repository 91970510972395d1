// The device's network and its motor.
#pragma once

#include "platform/Namespaces.h"

namespace platform {

enum class Reachability { None, CarrierData, LocalNetwork };

class Network {
 public:
  virtual ~Network() = default;
  virtual Reachability Reachable() = 0;
};

class Vibration {
 public:
  virtual ~Vibration() = default;
  virtual void Vibrate(int milliseconds) = 0;  // nothing happens on a device without a motor
};

}  // namespace platform
