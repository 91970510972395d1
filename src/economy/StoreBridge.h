// The only connection to the app store's billing service.
#pragma once

#include <array>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "economy/DebugFile.h"
#include "platform/device/Billing.h"
#include "platform/objects/Node.h"
#include "platform/time/DateTime.h"

namespace economy {

enum class PurchaseStatus { Pending, Purchased, Failed, Cancelled, Refunded, Restored };

struct PurchaseTransaction {
  std::string transactionId;  // the store's order id
  std::string productId;
  std::string receipt;  // the store's purchase token; never log it
  std::string payload;  // what was given with the purchase: the game server's order id
  PurchaseStatus status = PurchaseStatus::Failed;  // Pending: paid or not, RecoverPendingPurchases finds out
  DateTime purchaseDate;                           // when this record was made
  std::string errorMessage;
};

using PurchaseCallback = Callback<const PurchaseTransaction&>;
// The purchases that were paid and not consumed, or no list and an error text.
using RestorePurchasesCallback =
    Callback<const std::optional<std::vector<PurchaseTransaction>>&, const std::string&>;

class IStoreBridge {
 public:
  virtual ~IStoreBridge() = default;
  virtual bool IsInitialized() const = 0;
  virtual bool IsAvailable() const = 0;
  virtual void Init() = 0;
  virtual void PurchaseProduct(const std::string& productId, const std::string& payload,
                               PurchaseCallback callback) = 0;
  // The store is asked by product: only one purchase of each can be open there.
  virtual void ConsumeProduct(const std::string& productId, const std::string& transactionId,
                              PurchaseCallback callback) = 0;
  virtual void RestorePurchases(RestorePurchasesCallback callback) = 0;
  virtual std::string GetLocalizedPrice(const std::string& productId) const = 0;  // "???" when unknown
  // The app's pages in the store.
  virtual void OpenStorePage() = 0;
  virtual void OpenUpdateStorePage() = 0;
  virtual void OpenRateStorePage() = 0;
  virtual std::string GatewayName() const = 0;
  virtual void Disconnect() = 0;
};

// There is one for the whole run, on an object that survives scene changes. It starts the billing service at
// the first operation; operations wait at most ten seconds until the service is ready.
//
// The store's results don't say which operation they belong to, so only one operation of each kind runs at a
// time. A payment whose result comes after its deadline is left to RecoverPendingPurchases.
class MyketStoreBridge : public Component, public IStoreBridge {
 public:
  static inline Ref<MyketStoreBridge> Instance;
  static std::filesystem::path GetLogPath();

  bool IsInitialized() const override { return isInitialized; }
  bool IsAvailable() const override { return isAvailable; }
  void Init() override;
  void PurchaseProduct(const std::string& productId, const std::string& payload,
                       PurchaseCallback callback) override;
  void ConsumeProduct(const std::string& productId, const std::string& transactionId,
                      PurchaseCallback callback) override;
  void RestorePurchases(RestorePurchasesCallback callback) override;
  std::string GetLocalizedPrice(const std::string& productId) const override;
  void OpenStorePage() override;
  void OpenUpdateStorePage() override;
  void OpenRateStorePage() override { OpenStorePage(); }
  static void OpenCommentStorePage();
  std::string GatewayName() const override { return "myket"; }
  void Disconnect() override {}  // this store keeps no connection

  void OnCreate() override;
  void OnPause(bool paused) override;

 private:
  enum Kind { kPurchase, kConsume, kRestore, kKinds };
  struct Operation {
    std::string productId, payload;
    PurchaseCallback callback;
    RestorePurchasesCallback restored;
  };
  struct Lane {
    std::deque<Operation> waiting;
    std::optional<Operation> underWay;
    RoutineHandle patience;
  };

  void Ask(Kind kind, Operation operation);
  void SendNext(Kind kind);
  // Results that come after the deadline are ignored.
  bool IsUnderWay(Kind kind, std::string_view productId) const;
  // Ends the running operation and starts the next one.
  std::optional<Operation> Finish(Kind kind);
  static void Fail(const Operation& operation, const std::string& error,
                   PurchaseStatus status = PurchaseStatus::Failed);
  void FailAll(const std::string& error);
  Routine GiveUpStart();
  Routine GiveUpWaiting(Kind kind, int seconds);
  Routine RecoverAfterResume();

  void OnSupported();
  void OnNotSupported(const std::string& error);
  void OnPurchased(const StorePurchase& purchase);
  void OnPurchaseFailed(const std::string& error);
  void OnInventory(const std::vector<StorePurchase>& purchases, const std::vector<StoreProduct>& products);
  void SaveState();

  bool isInitialized = false, isAvailable = false, isInitializing = false, isListening = false;
  std::string statusError;
  std::array<Lane, kKinds> lanes;
  RoutineHandle startWatch;
  std::vector<StoreProduct> products;  // of the last inventory
};

}  // namespace economy
