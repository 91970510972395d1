// Four players who do anything at any time, with sense or without: the server answers every request and stays
// sound.
#include <random>
#include <sstream>

#include "dev_server/Control.h"
#include "dev_server/DataTrees.h"
#include "tests/dev_server/TestPlayer.h"

namespace dev_server {
namespace {

constexpr const char* kRequests =
    "Content Profile.ChangeNickname Profile.ChangeAvatar SetRateScore Profile.SetLanguage Timer.Set "
    "Entity.Update "
    "FlexData.Update Match.Make Match.Cancel Match.History Friends.Search Friends.GetInBoxFriendRequests "
    "Friends.SendFriendRequest Friends.CancellFriendRequest Friends.AcceptFriendRequest "
    "Friends.RejectFriendRequest "
    "Friends.RemoveFriend Friends.CreateGameRequest Friends.CancellGameRequest Friends.RejectGameRequest "
    "Friends.AcceptGameRequest ChatRoom.Join ChatRoom.Leave ChatRoom.SendMessage ChatRoom.SendIsTyping "
    "Inbox.GetList "
    "Inbox.Remove Inbox.Get Inbox.ReadMessage Inbox.Send Inbox.ActionMessage Profile.Get Report.Account "
    "Clan.CreateClan Clan.Search Clan.ClanDetails Clan.Join Clan.Leave Clan.RemoveMember Clan.AddToBlocklist "
    "Clan.RemoveFromBlocklist Clan.ChangeSetting Clan.ChangeMemberAccess Clan.RemoveMessage Clan.GetMessage "
    "Clan.CreateMatchRequest Clan.AcceptMatchRequest Clan.CancelMatchRequest Purchase.PreOrder "
    "Purchase.ValidPurchase "
    "Purchase.Consume Redeem.Use Leaderboard.Get SetMyInviter PhoneNumber.SetPhoneNumber GooglePlay.SignIn";

class Trouble {
 public:
  Trouble(Server& server, unsigned seed) : server(server), random(seed) {
    std::istringstream names(kRequests);
    for (std::string name; names >> name;) requests.push_back(name);
    for (auto& player : players) player = std::make_unique<TestPlayer>(server), player->GoOnline();
    Control(server).Run("give all 90000 900 9000 900");  // every door is open
  }

  void Step() {
    TestPlayer& player = *players[random() % 4];
    switch (random() % 12) {
      case 0: return server.Advance(random() % 50 * 0.1);
      case 1: return random() % 8 ? server.SetAway(*player.connection, random() % 2) : void(player.Return());
      case 2: return player.Say(Frame());
      case 3: return player.Say(WriteJson(OneWay()));
      case 4: return Call(player);
      case 5:
        return void(Control(server).Run(random() % 2 ? "drop " + player.id : "time " + Pick({"hold", "go"})));
      default: Ask(player, requests[random() % requests.size()]);
    }
  }

 private:
  std::string Pick(std::vector<std::string> choices) { return choices[random() % choices.size()]; }

  // Whatever the world holds, and what it doesn't.
  std::string Name() {
    std::vector<std::string> names = {"", "global_chat", "nowhere", "gem1", "WELCOME", "Table_1_v2", "Zodar"};
    for (auto& player : players) names.push_back(player->id);
    auto& [id, somebody] = *server.world.accounts.begin();  // who is always there
    names.push_back(id), names.push_back(somebody.uniqueId);
    for (auto& [id, clan] : server.world.clans) {
      names.push_back(id);
      if (!clan.messages.empty()) names.push_back(clan.messages.back().id);
    }
    for (auto& [code, room] : server.world.friendlyRooms) names.push_back(code);
    for (auto& [id, order] : server.world.orders) names.push_back(id);
    names.push_back("invitation-" + std::to_string(server.world.lastId - random() % 5));
    return Pick(names);
  }
  Json Value(int depth = 0) {
    switch (random() % 9) {
      case 0: return static_cast<int64_t>(random() % 7) - 1;
      case 1: return nullptr;
      case 2: return random() % 2 == 0;
      case 3: return -1.5e300;
      case 4: return depth > 2 ? Json(1) : Json(JsonArray{Value(depth + 1), Value(depth + 1)});
      case 5: return depth > 2 ? Json("") : Json(Input(depth + 1));
      default: return Json(Name());
    }
  }
  JsonObject Input(int depth = 0) {
    static const std::vector<std::string> keys = {"AccountId", "TargetAccountId",
                                                  "ClanId",    "Id",
                                                  "MessageId", "messageId",
                                                  "RequestId", "RoomId",
                                                  "Body",      "Message",
                                                  "Name",      "Access",
                                                  "ClanType",  "Page",
                                                  "PerPage",   "SearchText",
                                                  "Code",      "OrderId",
                                                  "ModeName",  "RoomCode",
                                                  "Targets",   "Diff",
                                                  "Resource",  "Coin",
                                                  "UniqueId",  "CashToSpend",
                                                  "ItemId",    "Time",
                                                  "ProductId", "accountId",
                                                  "flexData",  "IsWinner"};
    JsonObject input;
    for (unsigned i = 0; i < 2 + random() % 12; ++i) input[keys[random() % keys.size()]] = Value(depth);
    return input;
  }
  void Ask(TestPlayer& player, const std::string& name) {
    JsonObject input = Input();
    if (name == "FlexData.Update") input["DomainName"] = Pick({"Client", "Profile"});
    if (name.find("Match") != std::string::npos || name == "Friends.CreateGameRequest") {
      input["MatchName"] = Pick({"match_table_1_v2", "match_zodar", "FriendlyMatch", "main"});
      JsonArray targets;
      for (auto& other : players) targets.push_back(Json(other->id));
      input["Targets"] = targets;
      JsonObject declared{{"ModeName", Pick({"Table_1_v2", "Zodar"})}, {"RoomCode", Name()}};
      for (auto key : {"flexData", "InputFlexData", "MatchInputFlexData"}) input[key] = declared;
    }
    bool mayWait =
        name == "Match.Make" || name == "Clan.CreateMatchRequest" || name == "Clan.AcceptMatchRequest";
    player.Forget();
    std::string id = player.Send(name, WriteJson(input));
    bool answered = std::ranges::any_of(player.heard, [&](auto& m) { return TextAt(m, "data", "id") == id; });
    EXPECT_TRUE(answered || mayWait) << name << WriteJson(input);
  }
  JsonObject OneWay() {
    std::string type = Pick({"Lobby", "Clan", "Resource.Set", "Resource.Earn", "Response", "Nonsense"});
    JsonObject data = Input();
    data["Type"] = Pick({"Message", "NewMessage", "IsTyping", "FlexData.Update"});
    data["Message"] = Pick({"PLAY_WITH_BOT", "SWAP_PLAYERS_1", "SYNC_HANDS_7", "hello"});
    data["Data"] = Input();
    return {{"type", type}, {"Data", data}};
  }
  Bytes Frame() {
    ByteWriter inner;
    std::string message =
        Pick({R"({"Type":"Giveup"})", R"({"Type":"Finish","Info":null})", R"({"Type":"Finish"})", "{", ""});
    if (random() % 2)
      inner.Byte(2).Text(message);
    else
      inner.Byte(1).Int32(1).Float(0).Text(message);
    if (random() % 4 == 0 && !inner.data.empty()) inner.data.resize(random() % inner.data.size());
    std::string match = "m-" + std::string(4 - std::to_string(server.world.lastMatch).size(), '0') +
                        std::to_string(server.world.lastMatch);
    return ByteWriter().Byte(10).Int32(Util::CalculateHash(match)).Block(inner.data).data;
  }
  void Call(TestPlayer& player) {
    static const std::vector<std::pair<std::string, std::string>> calls = {
        {"Economy", "ClaimMatchReward"},
        {"Economy", "ReportRoundHash"},
        {"Economy", "ExchangeCashForCoin"},
        {"MatchEconomy", "PayForReDeal"},
        {"Profile", "Get"},
        {"FriendlyMatch", "GenerateRoomCode"},
        {"FriendlyMatch", "DestroyRoom"},
        {"FriendlyMatch", "ValidateRoomCode"},
        {"ThrowableManager", "ThrowItemRequest"},
        {"Nobody", "Nothing"}};
    auto& [entity, procedure] = calls[random() % calls.size()];
    player.Call(entity, procedure, random() % 4 ? WriteJson(Input()) : "");
  }

  Server& server;
  std::mt19937 random;
  std::vector<std::string> requests;
  std::unique_ptr<TestPlayer> players[4];
};

TEST_F(ServerTest, StaysSoundInAnyTrouble) {
  int matches = 0;
  int listener = Log::AddListener([&](LogType type, std::string_view text) {
    if (type != LogType::Exception) return;
    ADD_FAILURE() << text;
  });
  for (unsigned seed = 1; seed <= 20 && !HasFailure(); ++seed) {
    SCOPED_TRACE(seed);
    TempFolder folder;
    Server one(Plain(folder.path));
    Trouble trouble(one, seed);
    for (int i = 1; i <= 600; ++i) {
      trouble.Step();
      if (i % 60 == 0) ExpectSaved(one);
    }
    matches += one.world.lastMatch;
    for (auto& [id, account] : one.world.accounts) {
      EXPECT_GE(DataTrees::Coin(account), 0);
      EXPECT_GE(DataTrees::Trophy(account), 0);
      EXPECT_TRUE(account.clanId.empty() || one.world.clans.Find(account.clanId)) << id;
    }
  }
  Log::RemoveListener(listener);
  EXPECT_GT(matches, 20);  // the trouble was real
}

}  // namespace
}  // namespace dev_server
