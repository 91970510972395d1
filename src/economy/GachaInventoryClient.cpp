#include "economy/GachaInventoryClient.h"

#include "economy/CurrencyManager.h"
#include "economy/ProgressManager.h"
#include "platform/objects/Global.h"
#include "server_client/core/ManagerCall.h"

namespace economy::GachaInventoryClient {
namespace {

Global<char> waiting;

void Call(const char* procedure, const Arguments& arguments, Success success, Failure error) {
  QuarnServer::EntityManager::Call(
      "Manager>GachaInventory", procedure,
      Bind(waiting,
           [success, error](const RPCCallBack& result) {
             if (!result.Success)
               return error(result.Error == kNoEntity ? "GachaInventoryUnavailable" : "GachaRequestFailed");
             GachaService::ReadAnswer(result.Value, success, error);
           }),
      arguments);
}

}  // namespace

void GetInventory(Success success, Failure error) { Call("GetInventory", {}, success, error); }

void GetUpgradeQuote(int32_t itemId, Success success, Failure error) {
  Call("GetUpgradeQuote", {itemId}, success, error);
}

void UpgradeItem(int32_t itemId, int32_t expectedLevel, Success success, Failure error) {
  Call("UpgradeItem", {itemId, expectedLevel},
       Bind(waiting,
            [success](const JsonObject& reply) {
              CurrencyManager::Refresh(Bind(waiting, [success, reply] {
                ProgressManager::Refresh(Bind(waiting, [success, reply] { success(reply); }));
              }));
            }),
       error);
}

}  // namespace economy::GachaInventoryClient
