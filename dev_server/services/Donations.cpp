// Coins that players give to each other. They wait in the receiver's inbox until they are taken.
#include "dev_server/services/Calls.h"
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

constexpr int64_t kPackages[] = {100, 500, 1000};  // 1 to 3
constexpr int64_t kGivenADay = 1500, kReceivedADay = 3000, kNeededLevelXp = 300, kMostWaiting = 100;

class Donations {
 public:
  explicit Donations(Server& server) : server(server) {
    auto on = [&](const char* procedure, auto call) {
      server.OnCall(std::string("Manager>Donation>") + procedure,
                    [this, call](Account& me, const JsonArray& arguments) {
                      return (this->*call)(me, TreeIn(arguments));
                    });
    };
    on("GetDonationInfo", &Donations::Info);
    on("SendCoin", &Donations::Send);
    on("ClaimGift", &Donations::Claim);
    server.OnDeparture([](Account& me) { ForgetTaken(me); });
  }

 private:
  Json Info(Account& me, const JsonObject&) {
    return Done({{"CurrentCoin", DataTrees::Coin(me)},
                 {"RemainingQuota", Left(me, "Given", kGivenADay)},
                 {"Pkg1_Amount", kPackages[0]},
                 {"Pkg2_Amount", kPackages[1]},
                 {"Pkg3_Amount", kPackages[2]}});
  }

  Json Send(Account& me, const JsonObject& input) {
    Account* other = server.world.accounts.Edit(Text(input, "TargetAccountId"));
    int64_t package = Int(input, "PackageId");
    if (!other || other == &me) return Refused("این بازیکن پیدا نشد.");
    if (package < 1 || package > std::ssize(kPackages)) return Refused("این بسته پیدا نشد.");
    if (DataTrees::XP(me) < kNeededLevelXp) return Refused("برای اهدای سکه باید به سطح ۳ برسید.");
    int64_t amount = kPackages[package - 1];
    if (Left(me, "Given", kGivenADay) < amount) return Refused("سهمیهٔ امروز شما کافی نیست.");
    const Json* gifts = DataTrees::Look(*other, Tree::Client, {"Donation", "Inbox"});
    bool isFull = gifts && gifts->is_object() && gifts->get_object().size() >= kMostWaiting;
    if (int64_t room = isFull ? 0 : Left(*other, "Received", kReceivedADay); room < amount)
      return JsonObject{{"Status", "Error"},
                        {"ErrorCode", "RecipientDailyLimitReached"},
                        {"Message", "سهمیهٔ دریافت امروز این کاربر پر است."},
                        {"RemainingRecipientQuota", room}};
    auto& trees = server.Get<DataTrees>();
    if (!trees.Pay(me, {amount, 0})) return Refused("سکهٔ کافی نیست.");
    Count(me, "Given", amount);
    Count(*other, "Received", amount);
    std::string id = server.world.NewId("gift");
    auto put = [&](const char* key, Json value) {
      trees.Set(*other, Tree::Client, {"Donation", "Inbox", id, key}, std::move(value));
    };
    JsonObject avatar = ParseJsonObject(me.avatar);
    put("SenderId", Json(me.id));
    put("SenderName", Json(me.nickname));
    put("SenderAvatar", Json(Text(Part(avatar, "Appearance"), "Selected")));
    put("Amount", amount);
    return Done(
        {{"NewBalance", DataTrees::Coin(me)}, {"RemainingDailyQuota", Left(me, "Given", kGivenADay)}});
  }

  Json Claim(Account& me, const JsonObject& input) {
    std::string id = Text(input, "GiftId");
    auto& trees = server.Get<DataTrees>();
    int64_t amount = IntOf(DataTrees::Look(me, Tree::Client, {"Donation", "Inbox", id, "Amount"}));
    if (amount <= 0) return Refused("این هدیه پیدا نشد.");
    trees.Set(me, Tree::Client, {"Donation", "Inbox", id, "Amount"}, 0);
    trees.Earn(me, {amount, 0});
    return Done({{"Amount", amount}});
  }

  // While the player is there, nothing can be taken out of a tree.
  static void ForgetTaken(Account& me) {
    Json* donation = me.client.if_contains("Donation");
    Json* inbox = donation && donation->is_object() ? donation->get_object().if_contains("Inbox") : nullptr;
    if (!inbox || !inbox->is_object()) return;
    JsonObject waiting;
    for (auto& gift : inbox->get_object())
      if (IntOf(Find(gift.value(), "Amount")) > 0) waiting[gift.key()] = gift.value();
    *inbox = waiting;
  }

  // How much of a daily limit is left. The counts stand beside the inbox, with the day on which they began.
  int64_t Left(const Account& account, const char* what, int64_t limit) const {
    if (TextOf(DataTrees::Look(account, Tree::Client, {"Donation", "Day"})) != Today()) return limit;
    return std::max<int64_t>(limit - IntOf(DataTrees::Look(account, Tree::Client, {"Donation", what})), 0);
  }
  void Count(Account& account, const char* what, int64_t amount) {
    auto& trees = server.Get<DataTrees>();
    if (TextOf(DataTrees::Look(account, Tree::Client, {"Donation", "Day"})) != Today()) {
      trees.Set(account, Tree::Client, {"Donation", "Day"}, Json(Today()));
      trees.Set(account, Tree::Client, {"Donation", "Given"}, 0);
      trees.Set(account, Tree::Client, {"Donation", "Received"}, 0);
    }
    int64_t before = IntOf(DataTrees::Look(account, Tree::Client, {"Donation", what}));
    trees.Set(account, Tree::Client, {"Donation", what}, before + amount);
  }
  std::string Today() const { return server.Utc().Iso().substr(0, 10); }

  Server& server;
};

const Service service([](Server& server) { server.Get<Donations>(); });

}  // namespace

}  // namespace dev_server
