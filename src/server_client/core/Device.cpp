// This device as the server wants to know it.
#include "platform/device/Device.h"
#include "server_client/core/Client.h"

namespace server_client {

JsonObject DescribeDevice(const DeviceInfo& device) {
  return {{"DeviceId", device.uniqueId},
          {"Name", device.name},
          {"Model", device.model},
          {"Platform", device.platform},
          {"MemSize", device.memoryMegabytes},
          {"BatteryLevel", device.batteryLevel},
          {"BatteryStatus", device.batteryState},
          {"SystemLanguage", device.language},
          {"supportsGyroscope", device.hasGyroscope},
          {"supportsLocationService", device.hasLocation},
          {"supportsVibration", device.hasVibration},
          {"supportsAudio", device.hasAudio},
          {"graphicsDeviceVendor", device.graphicsVendor},
          {"graphicsShaderLevel", device.graphicsShaderLevel},
          {"processorFrequency", device.processorMegahertz},
          {"processorCount", device.processorCount},
          {"processorManufacturer", device.processorManufacturer},
          {"processorModel", device.processorModel},
          {"processorType", device.processorType},
          {"deviceType", device.kind}};
}

}  // namespace server_client
