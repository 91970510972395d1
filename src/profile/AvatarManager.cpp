#include "profile/AvatarManager.h"

#include "economy/CurrencyManager.h"
#include "platform/Json.h"
#include "platform/objects/Global.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/QuarnServer.h"

namespace profile {
namespace {

constexpr int kCount = 24, kFirstNew = 21;  // the last four count as new
constexpr char kFirstPortraits[] = "Avatar01,Avatar02,Avatar03,Avatar04";

struct State {
  Event<const std::string&> purchased;
  bool isFollowing = false;
};
Global<State> state;

EntityRef Portraits() { return QuarnServer::EntityManager::GetEntity("Avatar", "Manager"); }
FlexData Owned() { return QuarnServer::ClientFlexData()["Inventory"]["Owned"]; }

void GrantFirstPortraits() {
  if (!QuarnServer::IsOnline() || !Owned().asString().empty()) return;
  auto answered = [](const RPCCallBack& result) {
    if (result.Success && result.Value == "Success") Owned().SetString(kFirstPortraits);
  };
  QuarnServer::EntityManager::Call("Manager>Avatar", "InitializeDefaultAvatars", Bind(state, answered));
}

}  // namespace

const std::vector<AvatarEntry>& AllAvatars() {
  static const std::vector<AvatarEntry> kAll = [] {
    std::vector<AvatarEntry> all;
    for (int i = 1; i <= kCount; ++i)
      all.push_back({(i < 10 ? "Avatar0" : "Avatar") + std::to_string(i), i >= kFirstNew});
    return all;
  }();
  return kAll;
}

namespace AvatarManager {

void Init() {
  if (std::exchange(state->isFollowing, true)) return;
  QuarnServer::OnLoginToServer().Add(Bind(state, GrantFirstPortraits));
  GrantFirstPortraits();
}

bool IsOwned(std::string_view avatarKey) {
  return !avatarKey.empty() &&
         ("," + Owned().asString() + ",").find("," + std::string(avatarKey) + ",") != std::string::npos;
}

Event<const std::string&>& OnAvatarPurchased() { return state->purchased; }

std::map<std::string, int> KnownPrices() {
  EntityRef portraits = Portraits();
  if (!portraits) return {};
  std::map<std::string, int> prices;
  for (auto& price : ParseJsonObject((*portraits)["Prices"].AsString())) {
    auto number = TryInt(&price.value());
    if (!number) return {};  // unreadable: everything costs kUsualPrice
    prices[std::string(price.key())] = static_cast<int>(std::clamp<int64_t>(*number, 0, 1'000'000'000));
  }
  return prices;
}

void RefreshPrices(Callback<> done) {
  EntityRef portraits = Portraits();
  if (portraits)
    portraits->Update(done);
  else
    done();
}

void BuyAvatar(const std::string& avatarKey, Callback<> onSuccess, Callback<const std::string&> onError) {
  if (IsOwned(avatarKey)) return;
  auto answered = [=](const RPCCallBack& result) {
    if (!result.Success || result.Value != "Success") return onError(result.Value);
    if (!IsOwned(avatarKey)) {
      std::string owned = Owned().asString();
      Owned().SetString(owned.empty() ? avatarKey : owned + "," + avatarKey);
    }
    state->purchased(avatarKey);
    economy::CurrencyManager::Refresh();
    onSuccess();
  };
  QuarnServer::EntityManager::Call("Manager>Avatar", "BuyAvatar", Bind(state, answered), {avatarKey});
}

}  // namespace AvatarManager
}  // namespace profile
