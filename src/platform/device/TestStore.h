// A store without money, for development and tests. Its books are a file in the data folder: every purchase
// that was ever made, and whether it was consumed. A receipt is signed with the store's key, so that a game
// server can check it.
#pragma once

#include <deque>

#include "platform/device/Billing.h"

namespace platform {

class TestStore : public Billing, public Tracked {
 public:
  enum class Answer { Success, Canceled, AlreadyOwned, Failure, Silence };
  // For the next purchases, one each; later ones succeed. A product not yet consumed
  // is "already owned" anyway.
  std::deque<Answer> purchaseAnswers;

  enum class Service { Supported, NotSupported, Silence };
  Service service = Service::Supported;  // what initialising it finds

  // What proves that this product was bought with this payload, as the store's order of that id.
  static std::string Receipt(std::string_view order, std::string_view productId, std::string_view payload,
                             std::string_view key);
  static bool IsReceipt(std::string_view token, std::string_view productId, std::string_view payload,
                        std::string_view key);

  void Initialize(const std::string& publicKey) override;
  void Purchase(const std::string& productId, const std::string& payload) override;
  void Consume(const std::string& productId) override;
  void QueryInventory(const std::vector<std::string>& productIds) override;

 private:
  template <class Call>
  void Later(Call call);
  std::string key;
};

}  // namespace platform
