// A store without money, for development and tests. What was bought and not consumed is still there after a
// restart.
#pragma once

#include <deque>

#include "platform/device/Billing.h"

namespace platform {

class TestStore final : public Billing, public Tracked {
 public:
  enum class Answer { Success, Canceled, AlreadyOwned, Failure, Silence };
  // For the next purchases, one each; later ones succeed. A product not yet consumed is "already owned"
  // anyway.
  std::deque<Answer> purchaseAnswers;

  enum class Service { Supported, NotSupported, Silence };
  Service service = Service::Supported;  // what initialising it finds

  void Initialize(const std::string& publicKey) override;
  void Purchase(const std::string& productId, const std::string& payload) override;
  void Consume(const std::string& productId) override;
  void QueryInventory(const std::vector<std::string>& productIds) override;

 private:
  template <class Call>
  void Later(Call call);
};

}  // namespace platform
