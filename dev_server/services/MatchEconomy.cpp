// Money around a match: its reward, what is paid at the table, and the clients' reports of each round.
//
// Amounts and prices are the server's own, whatever a client sends along.
#include <fmt/format.h>

#include "card_core/rules/GameModes.h"
#include "dev_server/services/Calls.h"
#include "dev_server/services/Matches.h"
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

constexpr Price kVoiceChat{500, 0};

const std::map<std::string, Price> kReDeals = {{"Default", {500, 0}},
                                               {"Table_1_v2", {100, 0}},
                                               {"Table_2_v2", {200, 0}},
                                               {"Table_3", {400, 0}},
                                               {"Table_4", {0, 5}}};
const std::map<std::string, Price> kThrowables = {
    {"tomato", {15, 0}}, {"egg", {15, 0}}, {"slipper", {30, 0}}, {"snowball", {10, 0}},
    {"pie", {40, 0}},    {"tea", {20, 0}}, {"rose", {0, 2}},     {"heart", {0, 1}}};

Json PriceList(const std::map<std::string, Price>& prices) {
  JsonObject list;
  for (auto& [name, price] : prices) list[name] = JsonArray{price.coin, price.cash};
  return JsonObject{{"Status", "Success"}, {"Prices", list}};
}

// The same sums in the same precision as the client's, whose result panel must agree with the new balance.
int64_t Boosted(int64_t amount, float multiplier) {
  return static_cast<int64_t>(static_cast<float>(amount) * multiplier);
}

float Booster(Server& server, const Account& account) {
  auto until = DateTime::Parse(TextOf(DataTrees::Look(account, Tree::Client, {"Booster", "ExpiryTime"})));
  if (!until || *until <= server.Utc()) return 1;
  return static_cast<float>(NumberOf(DataTrees::Look(account, Tree::Client, {"Booster", "Multiplier"}), 1));
}

int64_t LostTrophies(int64_t trophies, int64_t penalty) {
  if (trophies <= 500) return 0;
  if (trophies < 1000)
    penalty = static_cast<int64_t>(static_cast<float>(trophies - 500) / 500.0f * static_cast<float>(penalty));
  return std::min(trophies, penalty);
}

void Reward(Server& server, Account& me, const Table& table, bool won) {
  auto& trees = server.Get<DataTrees>();
  int64_t xp = table.Number("xpReward", 50);
  auto count = [&](const char* name) {
    trees.Set(me, Tree::Profile, {"Stats", name},
              IntOf(DataTrees::Look(me, Tree::Profile, {"Stats", name})) + 1);
  };
  count("TotalGames");
  if (!won) {
    trees.AddProgress(me, xp, -LostTrophies(DataTrees::Trophy(me), table.Number("loseTrophyPenalty", 10)));
    return;
  }
  count("TotalWins");
  float multiplier = Booster(server, me);
  Price reward = table.Reward();
  trees.Earn(me, {Boosted(reward.coin, multiplier), Boosted(reward.cash, multiplier)});
  int64_t cups = table.Number("winTrophy", 30);
  trees.AddProgress(me, Boosted(xp, multiplier), cups);
  CountCups(server, me, cups);
  GiveChest(me);
  SetResource(server, me, "WeeklyWins", me.resources["WeeklyWins"].value + 1);
}

}  // namespace

void BookMatch(Server& server, Match& match) {
  auto rules = card_core::GameModes::CreateRules(match.table.modeName);
  for (MatchMember& member : match.members) {
    if (!member.account) continue;
    Account& me = server.world.Edit(*member.account);
    auto stake = me.stakes.extract(match.id);
    if (!stake || match.table.isFriendly) continue;
    if (!match.winningTeam && !member.forfeits) {
      server.Get<DataTrees>().Earn(me, stake.mapped());  // nobody loses what had no result
      continue;
    }
    member.won = match.winningTeam == member.teamId && !member.forfeits;
    Reward(server, me, match.table, *member.won);
    // A match has up to seven hands; whoever loses it has won fewer.
    int64_t hands = std::clamp<int64_t>(match.table.Number("handsPerRound", 3), 1, 7);
    int64_t points =
        member.forfeits ? 0 : rules->GetRewardPoints(static_cast<int>(match.scores[member.teamId]));
    CountWonHands(server, me, *member.won ? hands : std::clamp<int64_t>(points, 0, hands - 1));
    SetAvatar(server, me, me.avatar);  // which shows the new level
  }
}

const Service service([](Server& server) {
  // Clients claim with the last card. The answer comes when the match is settled: nobody wins by saying so.
  server.OnCall(
      "Manager>Economy>ClaimMatchReward", [&](Account& me, const JsonArray& arguments, Result result) {
        Match* match = server.Get<Matches>().LastOf(me);
        if (!match || match->table.isFriendly) return result(Refused("NoReward"));
        MatchMember& member = *match->MemberOf(me);
        if (std::exchange(member.claimed, true)) {
          ++server.counts["repeated claims"];
          return result(Refused("AlreadyClaimed"));
        }
        ++server.counts["claims"];
        bool saysWon = BoolOf(Find(TreeIn(arguments), "IsWinner"));
        match->WhenSettled([&server, &member, match, saysWon, result] {
          if (!member.won) return result(Refused("NoReward"));
          if (saysWon && !*member.won) {
            Log::Error(fmt::format("[Economy] {} claims to have won {}.", member.account->id, match->id));
            ++server.counts["false claims"];
          }
          result(Done());
        });
      });

  server.OnCall("Manager>Economy>ReportRoundHash", [&](Account& me, const JsonArray& arguments) -> Json {
    const JsonObject& report = TreeIn(arguments);
    Match* match = server.Get<Matches>().ById(Text(report, "SessionId"));
    MatchMember* member = match ? match->MemberOf(me) : nullptr;
    if (member) match->ReportHash(*member, static_cast<int>(Int(report, "Round")), Text(report, "Hash"));
    return Done();
  });

  // For a call of the match, such as "Net_ReDeal", that costs money.
  auto pay = [&](Account& me, Match* match, const std::string& call, Price price) -> Json {
    if (!match) return Refused("بازی در جریان نیست.");
    auto& paidCalls = match->MemberOf(me)->paidCalls;
    for (auto& [paid, isLost] : paidCalls)  // the app never heard of it
      if (isLost && paid == call) {
        isLost = false;
        return Done();
      }
    if (!server.Get<DataTrees>().Pay(me, price)) return Refused("موجودی کافی نیست.");
    paidCalls.emplace(call, false);
    return Done();
  };

  server.OnCall("Manager>MatchEconomy>GetPrices",
                [](Account&, const JsonArray&) { return PriceList(kReDeals); });
  server.OnCall(
      "Manager>MatchEconomy>PayForReDeal", [&server, pay](Account& me, const JsonArray& arguments) -> Json {
        if (Int(TreeIn(arguments), "CurrentRedealCount") > 2)
          return Refused("سه بار بر زده‌اید.");
        Match* match = server.Get<Matches>().Of(me);
        auto price = kReDeals.find(match ? match->table.modeName : "Default");
        return pay(me, match, "Net_ReDeal", price == kReDeals.end() ? kReDeals.at("Default") : price->second);
      });
  // People go on talking after the match. One pays for all; whoever comes later hears who that was.
  server.OnCall(
      "Manager>MatchEconomy>PayForVoiceChat", [&server, pay](Account& me, const JsonArray&) -> Json {
        Match* match = server.Get<Matches>().LastOf(me);
        if (match && match->talkPaidBy)
          return match->talkPaidBy == &me ? Done() : Done({{"PaidBy", match->talkPaidBy->nickname}});
        Json result = pay(me, match, "Net_ExtendVoiceChat", kVoiceChat);
        if (Text(result.as_object(), "Status") == "Success") match->talkPaidBy = &me;
        return result;
      });

  server.OnCall("Manager>ThrowableManager>GetThrowablePrices",
                [](Account&, const JsonArray&) { return PriceList(kThrowables); });
  server.OnCall("Manager>ThrowableManager>ThrowItemRequest",
                [&server, pay](Account& me, const JsonArray& arguments) -> Json {
                  auto item = kThrowables.find(Text(TreeIn(arguments), "ItemId"));
                  if (item == kThrowables.end()) return Refused("این وسیله پیدا نشد.");
                  return pay(me, server.Get<Matches>().Of(me), "Net_ThrowItem " + item->first, item->second);
                });
});

}  // namespace dev_server
