// Tries out the app store's billing service, without the shop.
#pragma once

#include "framework/data/QuarnConfig.h"
#include "platform/ui/Label.h"

namespace economy {

// Starts the service where a scene holds it, and says how that went.
class MyketInit : public Component {
 public:
  std::string publicKey = framework::QuarnConfig::Load().value_or(framework::QuarnConfig()).StoreKey;
  Ref<Label> statusText;

  void OnStart() override;

 private:
  void Show(const std::string& text) const;
};

}  // namespace economy
