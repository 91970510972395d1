#include "dev_server/DataTrees.h"

#include "dev_server/services/Clans.h"

namespace dev_server {
namespace {

JsonObject& TreeOf(Account& account, Tree tree) {
  return tree == Tree::Client ? account.client : account.profile;
}
const JsonObject& TreeOf(const Account& account, Tree tree) {
  return tree == Tree::Client ? account.client : account.profile;
}

// Only the server changes what lies under these keys: of the client's tree, and of the profile.
const std::set<std::string> kOwned[] = {
    {"Resource", "Booster", "BoosterHistory", "DailyReward", "FriendlyRoom", "ZiviveRaru", "ClanGifts",
     "limitation", "Donation", "Meta", "Events", "Inventory/OwnedSkins", "Inventory/SelectedSkin",
     "Inventory/Owned", "Inventory/ChatPacks", "Inventory/AghazinBought"},
    {"Progress", "Stats", "ZiviveRaru", "Badges", "SocialMedia"}};
const std::set<std::string>& Owned(Tree tree) { return kOwned[static_cast<size_t>(tree)]; }

// Whether an edit of this key would touch what is the server's; one that isn't an object replaces all below.
bool IsOwned(Tree tree, const std::string& path, const Json& edit) {
  auto below = Owned(tree).lower_bound(path + "/");
  return Owned(tree).contains(path) ||
         (!edit.is_object() && below != Owned(tree).end() && below->starts_with(path + "/"));
}

// In bytes. The app's own trees have a thousand.
size_t Largest(Tree tree) { return tree == Tree::Client ? 64 << 10 : 8 << 10; }  // profiles are read by all

// A balance as clients can read it.
int64_t Bounded(int64_t balance) { return std::clamp<int64_t>(balance, 0, INT32_MAX); }

// The object under a key, made where there is none.
JsonObject& Child(JsonObject& object, std::string_view key) {
  Json& value = object[key];
  if (!value.is_object()) value = JsonObject();
  return value.get_object();
}

void Put(JsonObject& object, Path path, const Json& value) {
  JsonObject* at = &object;
  for (auto key = path.begin(); key != path.end(); ++key)
    if (key + 1 == path.end())
      (*at)[*key] = value;
    else
      at = &Child(*at, *key);
}

// The stored value under the key of a refused edit, as far as the edit names its parts.
void Correct(std::string_view key, const Json& refused, const Json* truth, JsonObject& news) {
  if (!refused.is_object() || (truth && !truth->is_object())) {
    news[key] = truth ? *truth : Json("");  // nothing can be deleted by a push
    return;
  }
  JsonObject& below = Child(news, key);
  for (auto& member : refused.get_object())
    Correct(member.key(), member.value(), truth ? Find(*truth, member.key()) : nullptr, below);
}

}  // namespace

JsonObject* DataTrees::News(const Account& account, Tree tree) {
  // Also while the content is still on its way: it doesn't hold them.
  for (auto& connection : server.Connections())
    if (connection->account == &account)
      return tree == Tree::Client ? &connection->clientNews : &connection->profileNews;
  return nullptr;
}

void DataTrees::Set(Account& account, Tree tree, Path path, Json value) {
  if (value.is_double()) value = PlainNumber(value.get_double());
  const Json* before = Look(account, tree, path);
  if (before && *before == value) return;
  std::string whole;
  for (auto key : path) whole.append(key) += '/';
  if (std::ranges::none_of(Owned(tree), [&](auto& key) { return whole.starts_with(key + "/"); }))
    throw std::logic_error("Clients could write this, too: " + whole);
  Put(TreeOf(account, tree), path, value);
  server.world.Edit(account);
  if (JsonObject* news = News(account, tree)) Put(*news, path, value);
}

const Json* DataTrees::Look(const Account& account, Tree tree, Path path) {
  const JsonObject* at = &TreeOf(account, tree);
  const Json* found = nullptr;
  for (auto key : path) {
    found = at ? dev_server::Find(*at, key) : nullptr;
    at = found && found->is_object() ? &found->get_object() : nullptr;
  }
  return found;
}

void DataTrees::TakeEdits(Account& account, Tree tree, const JsonObject& edits, bool tell) {
  JsonObject& stored = TreeOf(account, tree);
  if (WriteJson(stored).size() + WriteJson(edits).size() > Largest(tree)) {
    JsonObject* news = tell ? News(account, tree) : nullptr;
    for (auto& edit : edits)
      if (news) Correct(edit.key(), edit.value(), Find(stored, edit.key()), *news);
    return;
  }
  Take(account, stored, edits, "", tree, tell ? News(account, tree) : nullptr);
}

void DataTrees::Take(Account& account, JsonObject& stored, const JsonObject& edits, const std::string& path,
                     Tree tree, JsonObject* news) {
  for (auto& member : edits) {
    std::string key(member.key()), at = path.empty() ? key : path + "/" + key;
    const Json& value = member.value();
    if (IsOwned(tree, at, value)) {
      const Json* truth = Find(stored, key);
      if (news && !(truth && *truth == value)) Correct(key, value, truth, *news);
    } else if (value.is_object()) {
      JsonObject* newsBelow = nullptr;
      JsonObject corrections;
      if (news) newsBelow = &corrections;
      Take(account, Child(stored, key), value.get_object(), at, tree, newsBelow);
      if (news && !corrections.empty()) Util::CombineJson(Child(*news, key), corrections);
    } else if (value.is_array()) {
      stored[key] = WriteJson(value);  // trees hold no lists
    } else if (!value.is_null()) {
      stored[key] = value;
    }
  }
}

int64_t DataTrees::Coin(const Account& account) {
  return IntOf(Look(account, Tree::Client, {"Resource", "Coin"}));
}
int64_t DataTrees::Cash(const Account& account) {
  return IntOf(Look(account, Tree::Client, {"Resource", "Cash"}));
}

bool DataTrees::CanPay(const Account& account, Price price) {
  return price.coin >= 0 && price.cash >= 0 && Coin(account) >= price.coin && Cash(account) >= price.cash;
}

bool DataTrees::Pay(Account& account, Price price) {
  if (!CanPay(account, price)) return false;
  Earn(account, {-price.coin, -price.cash});
  return true;
}

void DataTrees::Earn(Account& account, Price price, const std::string& cause) {
  Price before{Coin(account), Cash(account)};
  if (price.coin) Set(account, Tree::Client, {"Resource", "Coin"}, Bounded(before.coin + price.coin));
  if (price.cash) Set(account, Tree::Client, {"Resource", "Cash"}, Bounded(before.cash + price.cash));
  Price& booking = server.world.Edit(account).books[cause.empty() ? server.Handling() : cause];
  booking.coin += Coin(account) - before.coin;
  booking.cash += Cash(account) - before.cash;
}

int64_t DataTrees::Trophy(const Account& account) {
  return IntOf(Look(account, Tree::Profile, {"Progress", "Trophy"}));
}
int64_t DataTrees::XP(const Account& account) {
  return IntOf(Look(account, Tree::Profile, {"Progress", "XP"}));
}
bool DataTrees::IsPremium(const Account& account) {
  return IntOf(Look(account, Tree::Profile, {"ZiviveRaru", "IsPremium"})) > 0;
}

void DataTrees::AddProgress(Account& account, int64_t xp, int64_t trophy) {
  if (xp) Set(account, Tree::Profile, {"Progress", "XP"}, Bounded(XP(account) + xp));
  if (!trophy) return;
  int64_t now = Bounded(Trophy(account) + trophy);
  Set(account, Tree::Profile, {"Progress", "Trophy"}, now);
  SetResource(server, account, "Trophy", static_cast<double>(now));
  server.Get<Clans>().ScoreChanged(account);
}

void SetResource(Server& server, Account& account, const std::string& name, double value) {
  Resource& resource = server.world.Edit(account).resources[name];
  double before = std::exchange(resource.value, value);
  if (before != value)
    server.Tell(account.id, {{"type", "Resource.Set"},
                             {"ResourceName", name},
                             {"BeforValue", Number(before)},
                             {"AfterValue", Number(value)}});
}

}  // namespace dev_server
