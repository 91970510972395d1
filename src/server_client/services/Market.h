// The server's side of what players buy in an app store: an order before they pay, the check of what they
// paid, and its end once they have what they bought.
#pragma once

#include <optional>

#include "server_client/core/Entity.h"
#include "server_client/core/QuarnServer.h"

namespace server_client::QuarnServer {

enum class PurchaseState : int32_t { Valid, UnValid, MatketError, UnFinished, Canceled };

namespace Market {

struct Product {
  std::string ProductId;  // the store's as well
  double IRR_Price = 0;   // in rials
  double Dullers_Price = 0;
  std::vector<KeyEntityData> KeyEntitys;  // what it grants

  EntityRef GetEntity(std::string_view Key) const;

  static Product Parse(const JsonObject& jObject);
};

struct Purchase {
  std::string OrderId;
  DateTime BeginTime, EndTime;
  FlexData ProductFlexData;  // what the buyer's app attached to the order
  std::string ProductId;
  PurchaseState State{};
  std::string PurchaseToken;  // never log it
  StoreType Store{};
  bool Consumed = false;
  std::string Zarinpal_link;  // pages where it can be paid without the store; empty for none
  std::string Payment_link;

  void OpenZarinPal() const;
  bool HasDirectPayment() const { return !Payment_link.empty(); }
  // The page then leads back to `callbackUrl`.
  void OpenDirectPaymnet(const std::optional<std::string>& callbackUrl = {}) const;
};

Purchase Parse(const JsonObject& jObject);

const std::optional<std::vector<Product>>& ShopProducts();  // none before the first login
const std::vector<Purchase>& purchases();                   // ordered in this run

// Errors are the server's own words, or kNoAnswer where it hasn't decided.
void PreOrder(const Product& product, const FlexData& ProductFlexData, Callback<const Purchase&> OnTaked = {},
              Callback<const std::string&> OnError = {}, float patience = kEndlessPatience);
void ValidPurchase(std::string_view OrderId, std::string_view MarketPurchaseToken,
                   Callback<const Purchase&> OnSucess = {}, Callback<const std::string&> OnError = {},
                   float patience = kEndlessPatience);
void ValidPurchase(std::string_view OrderId, Callback<const Purchase&> OnSucess = {},
                   Callback<const std::string&> OnError = {});
// `TransAction` runs at once: it consumes the purchase in the store.
void TransActConsume(std::string_view OrderId, Callback<> TransAction = {});

}  // namespace Market
}  // namespace server_client::QuarnServer
