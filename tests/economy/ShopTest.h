// A player who buys with the test store's money, from a server that answers as a real one.
#pragma once

#include "economy/ShopManager.h"
#include "platform/device/Device.h"
#include "platform/device/TestStore.h"
#include "server_client/services/Market.h"
#include "tests/economy/EconomyTest.h"

namespace economy {

class ShopTest : public EconomyTest {
 protected:
  ShopTest() {
    content["StoreProducts"] =
        R"([{"ProductId":"gem1","IRR_Price":500000,"Dullers_Price":1,"KeyEntitys":[]},
            {"ProductId":"bundle1","IRR_Price":125000,"Dullers_Price":1,"KeyEntitys":[]},
            {"ProductId":"bundle2","IRR_Price":390000,"Dullers_Price":1,"KeyEntitys":[]},
            {"ProductId":"booster_gold","IRR_Price":490000,"Dullers_Price":1,"KeyEntitys":[]}])";
    stand.answers["Purchase.PreOrder"] = [this](const JsonObject& input) {
      std::string id = "o" + std::to_string(++orders);
      data[id] = TextOf(Find(input, "ProductFlexData"));
      return Order(id, products[id] = TextOf(Find(input, "ProductId")));
    };
    stand.answers["Purchase.ValidPurchase"] = [this](const JsonObject& input) {
      std::string id = TextOf(Find(input, "OrderId")), receipt = TextOf(Find(input, "MarketPurchaseToken"));
      return TestStore::IsReceipt(receipt, products[id], id, "")
                 ? Order(id, products[id])
                 : JsonObject{{"Success", false}, {"Error", "InvalidToken"}};
    };
    ShopManager::OnPurchaseCompleted().Add(Bind(stand, [this](const ShopManager::PurchaseResult& result) {
      told.push_back("completed " + result.productId);
    }));
  }

  JsonObject Order(const std::string& id, const std::string& product) {
    return {{"Success", true},
            {"Order", JsonObject{{"OrderId", id},
                                 {"BeginTime", "2026-12-31T10:00:00Z"},
                                 {"EndTime", "2026-12-31T11:00:00Z"},
                                 {"ProductId", product},
                                 {"State", "Valid"},
                                 {"Store", "Myket"},
                                 {"Consumed", false},
                                 {"ProductFlexData", data.contains(id) ? data[id] : "{}"}}}};
  }

  void Buy(const std::string& product, const std::string& offer = "") {
    ShopManager::PurchaseProduct(
        product, offer, Bind(stand, [this](const ShopManager::PurchaseResult& result) {
          told.push_back(result.success ? "bought " + result.productId : "failed " + result.errorMessage);
        }));
  }
  // What was told since the last call, once everything has come to rest.
  std::vector<std::string> Told() {
    Settle();
    return std::exchange(told, {});
  }
  // "PreOrder", "ValidPurchase o1" ...
  std::vector<std::string> Asked() {
    std::vector<std::string> asked;
    for (auto& [name, input] : stand.requests)
      if (name.starts_with("Purchase.")) {
        std::string id = TextOf(Find(input, "OrderId"));
        asked.push_back(name.substr(9) + (id.empty() ? "" : " " + id));
      }
    stand.requests.clear();
    return asked;
  }
  TestStore& Store() { return static_cast<TestStore&>(*Device::I().billing); }

  std::map<std::string, std::string> data, products;  // by order
  std::vector<std::string> told;
  int orders = 0;
};

}  // namespace economy
