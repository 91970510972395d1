// Who may do what: every procedure of the server, tried by everybody.
//
// Five people know each other more or less: the owner, an admin and a member of a clan, a player who waits to
// be let in, and a stranger. The owner has letters, presents, a room for friends and an invitation out; the
// member and the waiting one play a match. Whoever may not do a thing changes nothing, is heard by nobody and
// sees no secret; whoever may does just what the row says.
#include <fmt/format.h>

#include <ranges>
#include <sstream>

#include "dev_server/Control.h"
#include "dev_server/DataTrees.h"
#include "dev_server/services/Clans.h"
#include "dev_server/services/PhoneProofs.h"
#include "dev_server/services/Services.h"
#include "framework/data/QuarnConfig.h"
#include "platform/device/TestStore.h"
#include "tests/dev_server/TestPlayer.h"

namespace dev_server {
namespace {

constexpr const char* kEverybody = "oamps";
// The owner only says to have this one; the admin has proved the other.
constexpr const char *kUnproved = "09120000001", *kProved = "09120000002";

struct Right {
  const char* procedures;  // those that are alike, with spaces between them
  const char* who;         // of "oamps": the weakest who may stands last
  const char* effect;      // "earns": money, cups or chests; "me", "others", "world": what changes; "tells"
                           // somebody else; "reads" a secret; "enters" a voice room
  const char* input = "";  // instead of one that names all that the owner has
};

// "forged" stands for what is the server's to say: nothing of it may stay.
const Right kRights[] = {
    // --- Accounts
    {"Register", kEverybody, "world"},  // greetings wait for the new player
    {"Login", kEverybody, "me",
     R"({"LoginToken":"{token}","Language":"Farsi","OfflineData":{"DiffFlexData.Client":{"Avatar":{"Frame":"x"}}}})"},
    {"Login", "", "",  // the edits of another player who used this device
     R"({"LoginToken":"{token}","Language":"Farsi","OfflineData":{"AccountId":"{o}",
        "DiffFlexData.Client":{"Avatar":{"Frame":"x"}}}})"},
    {"Login", "", "", R"({"LoginToken":""})"},
    {"Content", "oamp", "tells"},  // whoever waits to be let in reads nothing of the clan yet
    {"/v1/zarvaneland/web-hook/", "", "", kUnproved},
    {"/v1/zarvaneland/web-hook/", kEverybody, "reads", kProved},
    {"PhoneNumber.SetPhoneNumber", kEverybody, "me", R"({"phoneNumber":"09120000003"})"},
    {"PhoneNumber.SetVerifyCode", "o", "me", R"({"code":"1234"})"},
    {"PhoneNumber.RemovePhoneNumber GameSetup>Global>UnBindPhoneNumber", "oa", "me"},
    {"GooglePlay.SignIn", kEverybody, "me", R"({"Email":"a@b.c","UserId":"1"})"},
    {"GooglePlay.SignOut GooglePlay.FindAccount PhoneNumber.VerifyRequestCode", "", ""},
    {"Profile.SetLanguage SetRateScore Manager>Economy>ChangeName", kEverybody, "me"},
    {"Profile.ChangeNickname", kEverybody, "me", R"({"NewNickname":"Sara"})"},
    {"Profile.ChangeAvatar", kEverybody, "me",
     R"({"NewAvatar":"{\"Appearance\":{\"Selected\":\"Avatar03\"},\"Stats\":{\"XP\":\"forged\"}}"})"},
    {"Manager>Avatar>InitializeDefaultAvatars", "", ""},  // they are there
    {"Manager>Avatar>BuyAvatar", kEverybody, "me", "Avatar05"},
    {"Manager>SocialMedia>SetSocialMedia", "", "", "Telegram"},  // comes with the golden pass
    {"Profile.Get Friends.Search Leaderboard.Get Match.History Entity.Update Invite.GenerateInviteLink", "",
     ""},
    {"Manager>Profile>Get", "o", "reads", "{o}"},  // the own phone number
    {"SetMyInviter", "amps", "me others tells", R"({"UniqueId":"{ounique}"})"},

    // --- The trees and numbers that players keep with the server
    {"FlexData.Update", kEverybody, "me", R"({"DomainName":"Client","Diff":{"Avatar":{"Frame":"x"}}})"},
    {"FlexData.Update", "", "", R"({"DomainName":"Client","Diff":{"Resource":{"Coin":"forged"},
        "Booster":{"Multiplier":"forged"},"ZiviveRaru":{"HandsWon":"forged"},"ClanGifts":{"Claimed":"forged"},
        "Donation":{"Inbox":{"x":{"Amount":"forged"}}},"DailyReward":{"CurrentDay":"forged"}}})"},
    {"FlexData.Update", "", "", R"({"DomainName":"Profile","Diff":{"Progress":{"XP":"forged"},
        "ZiviveRaru":{"IsPremium":"forged"},"Stats":{"TotalWins":"forged"},"Badges":{"first_win":"forged"}}})"},
    {"FlexData.Update", "", "", R"({"DomainName":"Client","Diff":{"Inventory":"","Booster":[],"Meta":0}})"},
    {"message:Resource.Set message:Resource.Earn", kEverybody, "me", R"({"ResourceName":"Hints","Value":3})"},
    {"message:Resource.Set message:Resource.Earn", "", "", R"({"ResourceName":"Trophy","Value":3})"},

    // --- Money
    {"Manager>Economy>ExchangeCashForCoin", kEverybody, "earns me", R"({"CashToSpend":2})"},
    {"Manager>Economy>ExchangeCashForCoin", "", "", R"({"CashToSpend":-2})"},
    {"Manager>Economy>BuyCoinPackage", kEverybody, "earns me", R"({"PackageId":1})"},
    {"Manager>DailyReward>ClaimDailyReward", kEverybody, "earns me"},
    {"Manager>Promo>RedeemPromoCode Redeem.Use", kEverybody, "earns me", R"({"Code":"WELCOME"})"},
    {"Manager>Donation>ClaimGift", "o", "earns me"},
    {"Manager>Donation>SendCoin", "", "", R"({"TargetAccountId":"{o}","PackageId":1})"},  // beginners don't
    {"Manager>Booster>BuyBoosterWithCash", kEverybody, "me", R"({"BoosterId":"booster_gold"})"},
    {"Manager>QuickChat>BuyChatPack", kEverybody, "me", R"({"PackId":"FriendlyMessages"})"},
    {"Manager>SkinShop>BuySkin", kEverybody, "me", R"({"SkinName":"Skin_03"})"},
    {"Manager>SkinShop>SelectSkin", "", "", R"({"SkinName":"Skin_03"})"},
    {"Manager>ZiviveRaru>ClaimZiviveRaruReward Manager>ZiviveRaru>BuyGoldenPass", "", "", R"({"Level":1})"},
    {"Manager>GachaInventory>Execute", "", "",  // its time isn't over
     R"({"RequestId":"1","Revision":2,"Action":"OpenChest","Payload":"{\"ChestId\":\"chest-1\"}"})"},
    {"Manager>GachaInventory>Execute", kEverybody, "me",
     R"({"RequestId":"1","Revision":2,"Action":"SpeedupChest","Payload":"{\"ChestId\":\"chest-1\"}"})"},
    {"Manager>GachaInventory>UpgradeItem", "", ""},  // of a piece that nobody has
    {"Manager>Leaderboard>CheckAndClaimBadges Manager>Leaderboard>CollectMonthlyPrizes", "", ""},
    {"Purchase.PreOrder", kEverybody, "world", R"({"ProductId":"gem1"})"},
    {"Purchase.ValidPurchase", "o", "earns me world",
     R"({"OrderId":"{order}","MarketPurchaseToken":"{receipt}"})"},
    {"Purchase.ValidPurchase Purchase.Consume", "", ""},  // not paid

    // --- Matches
    {"Match.Make", "", "", R"({"MatchName":"main","flexData":{"ModeName":"Table_4"}})"},
    {"Match.Cancel", "oa", "world tells"},
    {"frame:10", "mp", "tells", R"({"Type":"Giveup"})"},
    {"frame:10", "", "", R"({"Type":"Finish","Info":{"TeamsScore":[{"TeamId":1,"Score":1}]}})"},
    {"Manager>Economy>ClaimMatchReward", "", "", R"({"IsWinner":true,"RewardAmount":900})"},  // still runs
    {"Manager>MatchEconomy>PayForReDeal Manager>MatchEconomy>PayForVoiceChat", "mp", "me"},
    {"Manager>ThrowableManager>ThrowItemRequest", "mp", "me", R"({"ItemId":"pie"})"},
    {"Manager>Economy>ReportRoundHash message:Lobby", "", ""},
    {"Manager>FriendlyMatch>GenerateRoomCode", kEverybody, "me world"},
    {"Manager>FriendlyMatch>SaveActiveRoomCode", "amps", "me", "{code}"},
    {"Manager>FriendlyMatch>ClearActiveRoomCode", "o", "me"},
    {"Manager>FriendlyMatch>DestroyRoom", "o", "me world", "{code}"},
    {"Manager>FriendlyMatch>ValidateRoomCode Manager>FriendlyMatch>GetActiveRoomCode", "", "", "{code}"},
    {"Friends.CreateGameRequest", "a", "world tells", R"({"MatchName":"match_zodar","Targets":["{o}"]})"},
    {"Friends.AcceptGameRequest", "a", "me others world tells"},
    {"Friends.RejectGameRequest", "a", "tells"},
    {"Friends.CancellGameRequest", "o", "tells"},

    // --- Friends, letters, chats, voices
    {"Friends.SendFriendRequest", "mp", "others tells"},
    {"Friends.CancellFriendRequest", "s", "others tells"},
    {"Friends.AcceptFriendRequest", "o", "me others tells", R"({"AccountId":"{s}"})"},
    {"Friends.RejectFriendRequest", "o", "me tells", R"({"AccountId":"{s}"})"},
    {"Friends.GetInBoxFriendRequests", "", ""},
    {"Friends.RemoveFriend", "a", "me others tells"},
    {"Inbox.Get Inbox.GetList", "o", "reads"},
    {"Inbox.ReadMessage Inbox.Remove", "o", "me"},
    {"Inbox.ActionMessage", "o", "earns me reads"},
    {"Inbox.Send", "amps", "others tells",
     R"({"accountId":"{o}","subject":"a","body":"b","flexData":{"Gift":{"Coin":"forged"}}})"},
    {"ChatRoom.Join", "o", "reads"},
    {"ChatRoom.Join", "mp", "reads", R"({"RoomId":"match_m-0001"})"},
    {"ChatRoom.Leave ChatRoom.SendMessage ChatRoom.SendIsTyping", "", "",
     R"({"RoomId":"global_chat","Body":"a"})"},
    {"GameSetup>LiveKit>CreateVoiceRoom GameSetup>LiveKit>GetActiveRooms GameSetup>LiveKit>GetRoomPlayerCount",
     kEverybody, "enters"},
    {"GameSetup>LiveKit>JoinVoiceRoom", "mp", "enters", "voice_match_m-0001"},
    {"GameSetup>LiveKit>GetToken", "mp", "world tells enters", "voice_match_m-0001"},  // the relay wakes
    {"GameSetup>LiveKit>LeaveVoiceRoom", kEverybody, "enters"},
    {"GameSetup>LiveKit>NukeAllRooms", "", ""},
    {"Report.Account Report.AccountReport Report.ChatRoom.Message Report.Clan Report.Clan.Message "
     "Report.ClanReport Report.GameSessionReport",
     kEverybody, "world"},

    // --- Clans
    {"Clan.CreateClan", "s", "me world", R"({"Name":"Sher"})"},
    {"Manager>ClanAccess>Create", "s", "me world", R"({"RequestId":"1","Name":"Sher","QuotedCost":2000})"},
    {"Clan.Join", "s", "me world tells"},
    {"Clan.Leave", "oamp", "me world tells"},
    {"Clan.Search Clan.ClanDetails Clan.ActionMessage", "", ""},
    {"Clan.GetMessage", "oam", "reads"},
    {"Clan.RemoveMessage", "oa", "world tells"},
    {"Clan.AddToBlocklist Clan.RemoveMember", "oa", "others world tells"},
    {"Clan.RemoveFromBlocklist", "oa", "world tells", R"({"TargetAccountId":"acc-1"})"},
    {"Clan.ChangeMemberAccess", "oa", "world tells", R"({"TargetAccountId":"{p}","Access":2})"},
    {"Clan.ChangeMemberAccess", "o", "world tells", R"({"TargetAccountId":"{m}","Access":1})"},
    {"Clan.ChangeSetting", "oa", "world tells", R"({"Name":"Sher"})"},
    {"message:Clan", "oam", "world tells",
     R"({"Type":"NewMessage","Data":{"Type":"text","Message":"a","FlexData":{"DoviGiftCoins":"forged"}}})"},
    {"message:Clan", "", "",
     R"({"Type":"FlexData.Update","Data":{"DomainName":"Client","Diff":{"GoldenPassGifts":{"Items":"forged"}}}})"},
    {"Manager>ClanAccess>ClaimGoldenPassGift", "om", "earns me", R"({"GiftId":"{clangift}"})"},
    {"Clan.CreateMatchRequest", "oam", "world tells", R"({"MatchName":"match_zodar"})"},
    {"Clan.CancelMatchRequest", "a", "world tells"},
    {"Clan.AcceptMatchRequest", "om", "tells", R"({"MessageId":"{request}"})"},

    // --- What everybody may read, and what is only heard
    {"ServerTime DevTools Timer.Set Manager>Economy>LoginOrRegister Manager>MatchEconomy>GetPrices "
     "Manager>ThrowableManager>GetThrowablePrices Manager>Booster>GetBoosterConfig ChatAccess>Settings>Get "
     "Manager>ClanAccess>GetStatus Manager>ClanAccess>Prepare Manager>ClanWeeklyLeaderboard>Global "
     "Manager>Leaderboard>Global Manager>DailyReward>GetDailyRewardConfig Manager>Donation>GetDonationInfo "
     "Manager>GachaInventory>GetCatalog Manager>GachaInventory>GetInventory Manager>GachaInventory>GetState "
     "Manager>GachaInventory>GetUpgradeQuote message:Advertisement.SetId message:Analytics.AddEvent "
     "message:Firebase.SetToken message:Response /pictures/",
     "", ""},
};

class Company {
 public:
  Company() {
    for (auto& player : players) player.GoOnline();
    TestPlayer &owner = Who('o'), &admin = Who('a'), &member = Who('m'), &waiting = Who('p');
    auto& trees = server.Get<DataTrees>();
    for (auto& player : players) trees.Earn(player.account(), {10'000, 1000});
    owner.Ask("Clan.CreateClan", R"({"Name":"Palang","ClanType":1})");
    Clan& clan = *server.world.clans.Edit(owner.account().clanId);
    clan.members = {{owner.id, Owner}, {admin.id, Admin}, {member.id, User}, {waiting.id, Pending}};
    for (TestPlayer* player : {&admin, &member, &waiting}) player->account().clanId = clan.id;
    clan.blocked = {"acc-1"};
    clan.messages.push_back({.id = "thing-1", .fromUser = owner.id, .message = "secret"});
    server.Get<Clans>().ShareGift(admin.account());
    names["clan"] = clan.id;
    names["clangift"] =
        TextOf(Find(Parse(Text(Part(clan.client, "GoldenPassGifts"), "Items")).at(0), "GiftId"));

    Account& mine = owner.account();
    mine.token = "secret-1";
    mine.phone = kUnproved;
    mine.inbox = {{.id = "thing-1", .subject = "secret", .flexData = {{"Gift", JsonObject{{"Coin", 5}}}}}};
    for (const char* key : {"SenderId", "Amount"})
      trees.Set(mine, Tree::Client, {"Donation", "Inbox", "thing-1", key}, 100);
    admin.account().token = "secret-2";
    admin.account().phone = kProved, admin.account().phoneVerified = true;
    for (auto& player : players) {
      GiveChest(player.account());
      Chest& chest = player.account().chests.slots[0];
      chest.started = server.Utc(), chest.ready = chest.started + TimeSpan::FromSeconds(600);
    }

    for (TestPlayer* player : {&member, &waiting}) player->Send("Match.Make", kMake);
    server.Advance(server.settings.botWait);
    mine.friendRequests = {Who('s').id};
    mine.friends = {admin.id}, admin.account().friends = {owner.id};
    owner.Ask("Friends.CreateGameRequest",
              R"({"MatchName":"match_table_1_v2","InputFlexData":{},"Targets":[")" + admin.id + "\"]}");
    names["invitation"] = TextAt(Part(admin.heard.back(), "Data"), "Data", "RequestId");
    names["code"] = Text(Parse(owner.Call("FriendlyMatch", "GenerateRoomCode")).get_object(), "roomCode");
    names["order"] = TextAt(owner.Ask("Purchase.PreOrder", R"({"ProductId":"gem1"})"), "Order", "OrderId");
    names["receipt"] = TestStore::Receipt("store-1", "gem1", names["order"], QuarnConfig::Load()->StoreKey);
    names["ounique"] = mine.uniqueId;
    admin.Send("Clan.CreateMatchRequest", R"({"MatchName":"match_zodar"})");
    names["request"] = clan.messages.back().id;
    // With an account whose id begins like the stranger's.
    names["talk"] = "pv_" + Who('s').id + "0_" + owner.id;
    for (auto& room : {names["talk"], std::string("match_m-0001")})
      server.world.chatRooms[room].push_back({"chat-1", "normal", "secret", owner.id, server.Utc()});
    for (auto& player : players) names[std::string(1, kEverybody[&player - players])] = player.id;
  }

  // What comes of it, in the words of the table.
  std::string Try(char who, const std::string& procedure, std::string input) {
    TestPlayer& me = Who(who);
    names["me"] = me.id, names["token"] = me.token;
    for (auto& [name, value] : names)
      for (size_t at; (at = input.find("{" + name + "}")) != std::string::npos;)
        input.replace(at, name.size() + 2, value);
    for (auto& player : players) player.Forget();
    auto before = Look(me);
    bool enters = Do(me, procedure, input);
    server.Advance(0);
    auto after = Look(me);

    std::string effect;
    auto add = [&](bool is, const char* word) {
      if (is) effect += std::string(effect.empty() ? "" : " ") + word;
    };
    add(std::ranges::any_of(std::views::iota(0u, before.riches.size()),
                            [&](size_t i) { return after.riches[i] > before.riches[i]; }),
        "earns");
    add(before.me != after.me, "me");
    add(before.others != after.others, "others");
    add(before.world != after.world, "world");
    add(std::ranges::any_of(
            players,
            [&](auto& other) { return &other != &me && (!other.heard.empty() || !other.frames.empty()); }),
        "tells");
    std::string heard = page;
    for (auto& message : me.heard) heard += WriteJson(message);
    for (auto& frame : me.frames) heard.append(frame.begin(), frame.end());
    add(heard.find("secret") != heard.npos || heard.find(kUnproved) != heard.npos, "reads");
    add(enters, "enters");
    EXPECT_EQ((after.me + after.others + after.world).find("forged"), std::string::npos)
        << "A client's word about what is the server's was taken.";
    return effect;
  }

  Server server{[] {
    Settings settings;
    static const JsonObject sample = SampleContent::Read();
    settings.sample = sample;
    return settings;
  }()};

 private:
  static constexpr const char* kMake = R"({"MatchName":"match_table_1_v2","flexData":{}})";
  struct Sight {
    std::vector<int64_t> riches;
    std::string me, others, world;
  };

  TestPlayer& Who(char who) { return players[std::string_view(kEverybody).find(who)]; }

  Sight Look(TestPlayer& me) {
    Sight sight;
    for (auto& player : players) {
      Json account = Save(player.account());
      for (auto noise : {"Books", "SaveNumber", "LastOfflineEdits"}) account.as_object().erase(noise);
      account.as_object()["Chests"].as_object().erase("Outcomes");  // of refusals too
      (&player == &me ? sight.me : sight.others) += WriteJson(account);
    }
    Account& mine = me.account();
    sight.riches = {DataTrees::Coin(mine), DataTrees::Cash(mine), DataTrees::XP(mine),
                    DataTrees::Trophy(mine), std::ssize(mine.chests.items)};
    World& world = server.world;
    for (const Json& part : {Save(world.clans), Save(world.chatRooms), Save(world.friendlyRooms),
                             Save(world.orders), Save(world.entities), Save(world.reports)})
      sight.world += WriteJson(part);
    return sight;
  }

  // Whether it opened a voice room to the player.
  bool Do(TestPlayer& me, const std::string& procedure, const std::string& input) {
    page.clear();
    if (procedure.ends_with("/web-hook/")) {  // whoever has the phone asks for the accounts of its number
      auto ask = [&](const std::string& what) {
        Browse(procedure + what);
        return ParseJsonObject(page);
      };
      std::string client = Text(ask("generate-recovery-sms-text"), "client_token");
      server.Get<PhoneProofs>().Arrive(input, "");
      ask("recovery-list-accounts?access_token=" +
          Text(ask("recovery-get-access-token?client_token=" + client), "access_token"));
    } else if (procedure.starts_with('/')) {
      Browse(procedure + input);
    } else if (procedure.starts_with("message:")) {
      me.Say(R"({"type":")" + procedure.substr(8) + R"(","Data":)" + input + "}");
    } else if (procedure.starts_with("frame:")) {
      me.Say(ByteWriter()
                 .Byte(static_cast<uint8_t>(std::stoi(procedure.substr(6))))
                 .Int32(Util::CalculateHash("m-0001"))
                 .Block(ByteWriter().Byte(2).Text(input).data)
                 .data);
    } else if (size_t at = procedure.rfind('>'); at != std::string::npos) {
      std::string entity = procedure.substr(0, at), name = procedure.substr(at + 1);
      std::string answer =
          input.starts_with('{') ? me.Call(entity, name, input) : me.CallWithText(entity, name, input);
      return entity == "GameSetup>LiveKit" && !answer.starts_with("failed");
    } else {
      me.Send(procedure, input);
    }
    return false;
  }

  void Browse(const std::string& target) {
    server.Browse({.method = "POST", .target = target, .answer = [this](int, std::string, std::string text) {
                     page = text;
                   }});
    server.Advance(0);
  }

  TestPlayer players[5] = {TestPlayer(server), TestPlayer(server), TestPlayer(server), TestPlayer(server),
                           TestPlayer(server)};
  std::map<std::string, std::string> names;  // of what an input may speak of
  std::string page;
};

// What most procedures call the things of the owner.
constexpr const char* kTheirs =
    R"({"AccountId":"{o}","accountId":"{o}","TargetAccountId":"{m}","ClanId":"{clan}",
    "Id":"thing-1","messageId":"thing-1","MessageId":"thing-1","RoomId":"{talk}","OrderId":"{order}",
    "RequestId":"{invitation}","GiftId":"thing-1","ActionName":"Claim"})";

TEST(AccessTest, EverybodyDoesWhatTheyMayAndNoMore) {
  Log::SetConsole(false);
  std::vector<std::string> missing = Company().server.Procedures();
  for (const Right& right : kRights) {
    std::istringstream procedures(right.procedures);
    for (std::string name; procedures >> name;) {
      std::erase(missing, name);
      SCOPED_TRACE(name + " " + right.input);
      Company company;
      std::string input = *right.input ? right.input : kTheirs;
      std::string_view may = right.who;
      for (char who : std::string_view(kEverybody))
        if (may.find(who) == may.npos) EXPECT_EQ(company.Try(who, name, input), "") << "tried by " << who;
      if (!may.empty())
        EXPECT_EQ(company.Try(may.back(), name, input), right.effect) << "done by " << may.back();
    }
  }
  EXPECT_THAT(missing, testing::IsEmpty()) << "Who may do this? It needs a row.";
  Log::SetConsole(true);
}

}  // namespace
}  // namespace dev_server
