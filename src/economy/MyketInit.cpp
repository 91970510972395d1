#include "economy/MyketInit.h"

#include "platform/device/Device.h"

namespace economy {

void MyketInit::OnStart() {
  Billing& billing = *Device::I().billing;
  Listen(billing.onSupported, [this] { Show("Success!"); });
  Listen(billing.onNotSupported, [this](const std::string& error) { Show("Failed " + error); });
  Show("init called...");
  billing.Initialize(publicKey);
}

void MyketInit::Show(const std::string& text) const {
  if (statusText) statusText->SetText(text);
}

}  // namespace economy
