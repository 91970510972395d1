// The services of the device the program runs on, each behind a small interface. A desktop's stand here from
// the start; app/ and tests put others in their place:
//
//   Device::I().clipboard->SetText(code);
//   Device::I().links = std::make_unique<RecordingLinks>();
#pragma once

#include <functional>
#include <memory>

#include "platform/device/Billing.h"
#include "platform/device/DeviceInfo.h"
#include "platform/device/Notifications.h"
#include "platform/device/Permissions.h"
#include "platform/device/Sharing.h"
#include "platform/device/Surroundings.h"
#include "platform/device/VoicePlugin.h"

namespace platform {

struct Device {
  static Device& I();
  static void Reset();  // test hosts: a desktop's services again

  std::function<DeviceInfo()> info;
  std::unique_ptr<Clipboard> clipboard;
  std::unique_ptr<ShareSheet> shareSheet;
  std::unique_ptr<LinkOpener> links;
  std::unique_ptr<SmsComposer> sms;
  std::unique_ptr<Notifications> notifications;
  std::unique_ptr<Permissions> permissions;
  std::unique_ptr<Network> network;
  std::unique_ptr<Vibration> vibration;
  std::unique_ptr<Billing> billing;
  std::unique_ptr<VoicePlugin> voice;
};

}  // namespace platform
