#include "tools/soak/Books.h"

#include <fmt/format.h>

#include <functional>
#include <map>

#include "economy/CoinStorePanel.h"
#include "economy/CurrencyManager.h"
#include "economy/DailyRewardManager.h"
#include "framework/data/SampleContent.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"

namespace soak {
namespace {

using namespace platform;

struct Sum {
  int64_t coin = 0, cash = 0;
  Sum operator+(Sum other) const { return {coin + other.coin, cash + other.cash}; }
  bool operator==(const Sum&) const = default;
  std::string Text() const { return fmt::format("{} coins and {} notes", coin, cash); }
};

Sum SumIn(const Json* from) {
  return from ? Sum{IntOf(Find(*from, "Coin")), IntOf(Find(*from, "Cash"))} : Sum();
}

const JsonObject& Members(const Json* value) {
  static const JsonObject none;
  return value && value->is_object() ? value->get_object() : none;
}

const Json& Sample() {
  static const Json sample = framework::SampleContent::Read();
  return sample;
}

// What isn't there reads as nothing.
const Json& At(const Json& from, std::string_view key) {
  static const Json none;
  const Json* found = Find(from, key);
  return found ? *found : none;
}

// What each product gives.
Sum RewardOf(const std::string& product) {
  Sum reward;
  for (const Json& entity : Find(*Find(Sample(), "Content"), "Entities")->as_array()) {
    if (TextOf(Find(entity, "group")) != "Product" || TextOf(Find(entity, "name")) != product) continue;
    for (const Json& property : Find(entity, "properties")->as_array())
      (TextOf(Find(property, "name")) == "Coin" ? reward.coin : reward.cash) = IntOf(Find(property, "data"));
  }
  return reward;
}

// What kinds of requests may have done to a balance. The others only count in the sum.
bool IsExchange(const Json&, Sum sum) { return sum.coin == -sum.cash * 600; }
bool IsCoinPackages(const Json&, Sum sum) {
  auto& packages = economy::CoinStorePanel::kPackages;
  std::function<bool(Sum, size_t)> fits = [&](Sum rest, size_t from) {
    if (rest == Sum()) return true;
    for (size_t i = from; i < packages.size(); ++i)
      if (-rest.cash >= packages[i].cash &&
          fits({rest.coin - packages[i].coins, rest.cash + packages[i].cash}, i))
        return true;
    return false;
  };
  return fits(sum, 0);
}
bool IsOwnedSkins(const Json& account, Sum sum) {
  std::string owned = TextOf(Find(*Find(*Find(account, "Client"), "Inventory"), "OwnedSkins"));
  auto has = [&](const char* skin) { return owned.find(skin) != owned.npos; };
  return sum == Sum{has("[Skin_02]") ? -12000 : 0, has("[Skin_03]") ? -40 : 0};
}
bool IsCodesOnce(const Json& account, Sum sum) {
  Sum given;
  for (const Json& code : Find(account, "Redeemed")->as_array())
    given = given + SumIn(Find(*Find(Sample(), "RedeemCodes"), TextOf(&code)));
  return sum == given;
}

bool IsPresentsOfDays(const Json& account, Sum sum) {
  Sum given;
  auto taken = IntOf(Find(At(At(account, "Client"), "DailyReward"), "CurrentDay"), 1) - 1;
  for (auto& day : economy::DailyRewardManager::GetAllRewards())
    if (day.day <= taken) given = given + Sum{day.coinAmount, day.cashAmount};
  return sum == given;
}
bool IsClaimedLevels(const Json& account, Sum sum) {
  Sum given;
  const Json& season = At(At(account, "Client"), "ZiviveRaru");
  auto path = ParseJsonObject(Files::Read(Folders::Assets() / "GoldenPath.json").value_or(""));
  for (int64_t level = 1; const Json& gifts : path.at("levels").as_array()) {
    std::string its = fmt::format(",{},", level++);
    if (TextOf(Find(season, "ClaimedFree")).find(its) != std::string::npos) given.coin += IntOf(&gifts.at(0));
    if (TextOf(Find(season, "ClaimedPremium")).find(its) != std::string::npos)
      given = given + Sum{IntOf(&gifts.at(1)), IntOf(&gifts.at(2))};
  }
  return sum == given;
}
// The server remembers what its last requests about chests have done.
bool IsChests(const Json& account, Sum sum) {
  Sum given;
  const JsonArray& outcomes = At(At(account, "Chests"), "Outcomes").as_array();
  for (const Json& outcome : outcomes) {
    const Json& result = At(At(outcome, "Outcome"), "Result");
    given.cash -= IntOf(Find(result, "PaidCash"));
    given.coin += IntOf(Find(At(result, "Reward"), "Coin"));
  }
  return sum == given || outcomes.size() == 20;
}
bool IsBoosters(const Json&, Sum sum) { return sum.coin == 0 && sum.cash <= 0 && sum.cash % 4 == 0; }

const std::map<std::string, bool (*)(const Json& account, Sum sum)> kRules = {
    {"Manager>Economy>ExchangeCashForCoin", IsExchange},
    {"Manager>Economy>BuyCoinPackage", IsCoinPackages},
    {"Manager>SkinShop>BuySkin", IsOwnedSkins},
    {"Manager>Promo>RedeemPromoCode", IsCodesOnce},
    {"Manager>DailyReward>ClaimDailyReward", IsPresentsOfDays},
    {"Manager>ZiviveRaru>ClaimZiviveRaruReward", IsClaimedLevels},
    {"Manager>GachaInventory>Execute", IsChests},
    {"Manager>Booster>BuyBoosterWithCash", IsBoosters},
};

// Each payment belongs to one valid order, and each valid order to one payment.
std::string CheckPayments(const Json& world, const Json& store, const std::string& accountId, Sum& credited) {
  std::map<std::string, std::string> paid;  // receipts by order
  for (const Json& purchase : store.as_array()) {
    std::string order = TextOf(Find(purchase, "payload"));
    if (!paid.emplace(order, TextOf(Find(purchase, "token"))).second) return order + " was paid twice.";
    if (!BoolOf(Find(purchase, "consumed"))) return order + " is still open at the store.";
  }
  for (auto& member : Members(Find(world, "Orders"))) {
    const Json& order = member.value();
    std::string id(member.key());
    if (TextOf(Find(order, "AccountId")) != accountId) continue;
    bool isValid = TextOf(Find(order, "State")) == "Valid";
    auto found = paid.find(id);
    if (isValid != (found != paid.end()))
      return id + (isValid ? " was credited without payment." : " was paid and not credited.");
    if (!isValid) continue;
    if (found->second != TextOf(Find(order, "PurchaseToken"))) return id + " has another receipt.";
    credited = credited + RewardOf(TextOf(Find(order, "ProductId")));
    paid.erase(found);
  }
  return paid.empty() ? "" : paid.begin()->first + " was paid, and the server doesn't know it.";
}

}  // namespace

std::string CheckBooks(const Json& world, const Json& store, const std::string& accountId, int64_t coins,
                       int64_t cash) {
  const Json* account = Find(*Find(world, "Accounts"), accountId);
  if (!account) return "The server doesn't know " + accountId + ".";
  Sum credited;
  if (auto wrong = CheckPayments(world, store, accountId, credited); !wrong.empty()) return wrong;

  Sum all = SumIn(Find(*Find(*Find(Sample(), "Content"), "FlexData.Client"), "Resource"));
  for (auto& member : Members(Find(*account, "Books"))) {
    std::string cause(member.key());
    Sum sum = SumIn(&member.value());
    all = all + sum;
    auto rule = kRules.find(cause);
    bool isRight = cause == "Purchase.ValidPurchase" ? sum == credited
                                                     : rule == kRules.end() || rule->second(*account, sum);
    if (!isRight) return fmt::format("{} made {}.", cause, sum.Text());
  }
  Sum balance = SumIn(Find(*Find(*account, "Client"), "Resource"));
  if (all != balance) return fmt::format("The balance is {}, the books say {}.", balance.Text(), all.Text());
  if (Sum shown{coins, cash}; shown != balance)
    return fmt::format("The player sees {}, the server has {}.", shown.Text(), balance.Text());
  return "";
}

std::string CheckGifts(const Json& world) {
  int64_t given = 0, taken = 0, waiting = 0;
  for (auto& member : Members(Find(world, "Accounts"))) {
    const JsonObject& books = Members(Find(member.value(), "Books"));
    given -= SumIn(Find(books, "Manager>Donation>SendCoin")).coin;
    taken += SumIn(Find(books, "Manager>Donation>ClaimGift")).coin;
    for (auto& gift : Members(Find(At(At(member.value(), "Client"), "Donation"), "Inbox")))
      waiting += IntOf(Find(gift.value(), "Amount"));
  }
  if (given == taken + waiting) return "";
  return fmt::format("Of {} given coins {} were taken and {} wait.", given, taken, waiting);
}

}  // namespace soak
