// What the program knows of the device it runs on.
#pragma once

#include <string>

#include "platform/Namespaces.h"

namespace platform {

struct DeviceInfo {
  // 32 hexadecimal digits, one for each installation: made once, kept in the data folder.
  std::string uniqueId;
  std::string name;  // what its owner calls it
  std::string model;
  std::string platform;  // "Linux"
  std::string system;    // the operating system with its version
  std::string kind;      // "Desktop" or "Handheld"
  std::string language;  // the system's language by its English name: "Persian", "English", else "Unknown"
  int memoryMegabytes = 0;

  float batteryLevel = -1;               // 0..1; -1 where there is none
  std::string batteryState = "Unknown";  // or "Charging", "Discharging", "NotCharging", "Full"

  int processorCount = 1;
  int processorMegahertz = 0;
  std::string processorManufacturer, processorModel, processorType;
  std::string graphicsVendor;
  int graphicsShaderLevel = 0;

  bool hasGyroscope = false, hasLocation = false, hasVibration = false, hasAudio = false;

  // For advertisers; empty where tracking is off.
  std::string advertisingId;
  bool advertisingTracking = false;

  // The program itself.
  std::string appVersion;  // a plain decimal
  std::string packageId;
  bool isDevelopmentBuild = false;
};

// Looks anew each time: a battery runs down.
DeviceInfo ReadDeviceInfo();

}  // namespace platform
