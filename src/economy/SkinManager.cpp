#include "economy/SkinManager.h"

#include "economy/CurrencyManager.h"
#include "platform/objects/Global.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/QuarnServer.h"
#include "ui_kit/CardSpriteData.h"

namespace economy::SkinManager {
namespace {

Global<char> waiting;

constexpr ManagerTexts kTexts{
    .noEntityLog = "[SkinManager] Entity 'SkinShop' not found!",
    .parseLog = "[SkinManager] Parse error: ",
    .refused = "خطای نامشخص.",
};

FlexData Inventory() { return QuarnServer::ClientFlexData()["Inventory"]; }

void Ask(const char* procedure, const std::string& skinName, Callback<> onSuccess,
         Callback<const std::string&> onError, float patience) {
  auto answered = Bind(waiting, [onSuccess, onError](const ManagerReply& reply) {
    if (!reply.succeeded) return onError(reply.error);
    QuarnServer::CheckSyncClientFlexData(onSuccess);
  });
  CallManager("SkinShop", procedure, {Tree({{"SkinName", skinName}})}, kTexts, answered, patience, answered);
}

}  // namespace

std::string CurrentSkin() { return Inventory()["SelectedSkin"].asStringDef("Skin_01"); }

bool HasSkin(std::string_view skinName) {
  std::string owned = Inventory()["OwnedSkins"].asStringDef("[Skin_01]");
  return owned.find("[" + std::string(skinName) + "]") != owned.npos;
}

void BuySkin(const std::string& skinName, Callback<> onSuccess, Callback<const std::string&> onError) {
  Ask("BuySkin", skinName,
      Bind(waiting,
           [onSuccess] {
             CurrencyManager::Refresh();
             onSuccess();
           }),
      std::move(onError), kLongPatience);
}

void SelectSkin(const std::string& skinName, Callback<> onSuccess, Callback<const std::string&> onError) {
  Ask("SelectSkin", skinName, std::move(onSuccess), std::move(onError), kShortPatience);
}

void ShowOnTable() { CardSpriteData::I().SetSkin(CurrentSkin()); }

}  // namespace economy::SkinManager
