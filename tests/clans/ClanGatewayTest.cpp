#include "clans/QuarnClanGateway.h"
#include "profile/ChatPhoneAccess.h"
#include "profile/ProfileManager.h"
#include "tests/clans/ClanStand.h"

namespace clans {
namespace {

constexpr const char* kClan = R"({
  "Name":"شیران پارس","ClanId":"c1","UniqueId":"SHIR7","ClanType":1,
  "AvatarFlexData":"{\"DoviEmblemIndex\":2,\"Frame\":\"x\"}","ProfileFlexData":"{\"Description\":\"بازی تمیز\"}",
  "TotalResourceValue":9,"MinClanResourceValue":500,
  "BanTime":"2000-01-01T00:00:00Z","CreateDateTime":"2026-01-01T00:00:00Z",
  "Users":[{"AccountId":"acc-1001","Nickname":"Sara","Avatar":"{}","IsOnline":true,"InGame":false,"Access":0,
            "Resource":{"Trophy":620}},
           {"AccountId":"a2","Nickname":"علی","Avatar":"{}","IsOnline":false,"InGame":false,"Access":3,
            "Resource":{"Trophy":50}}],
  "Messages":[],"ClientFlexData":{"GoldenPassGifts":{"Items":"[]"}}})";

std::string MessageText(const std::string& id, const std::string& tree = "{}") {
  return R"({"SysMessageType":"Chat","Id":")" + id +
         R"(","FromUser":"acc-1001","Nickname":"Sara","Type":"text","Message":"salam","FlexData":)" +
         WriteJson(Json(tree)) + R"(,"Seen":false,"DateTime":"2026-12-31T11:59:00Z"})";
}

class ClanGatewayTest : public economy::EconomyTest {
 protected:
  void Begin() {
    HasEntity("ClanAccess");
    HasEntity("Profile");
    content["Clan"] = JsonObject{{"Exist", true}, {"Data", ParseJsonObject(kClan)}};
    Gives("Prepare", R"({"Status":"Success"})");
    GoOnline();
    gateway = std::make_unique<QuarnClanGateway>();
  }
  // How the command ended, and the requests that it took.
  template <class T>
  ClanResult<T> Wait(Task<ClanResult<T>> task) {
    EXPECT_TRUE(WaitFor([&] { return !task.IsOpen(); }));
    return task.IsDone() ? task.Result() : ClanResult<T>::Fail("cancelled");
  }
  std::string Answers(const char* request, ClanCommand command, const char* answer) {
    stand.answers[request] = [=](auto&) { return ParseJsonObject(answer); };
    return Wait(gateway->Execute(command, {})).Error;
  }
  void News(const std::string& type, const std::string& data) {
    stand.Push(R"({"type":"Clan","Data":{"Type":")" + type + R"(","Data":)" + data + "}}");
  }

  std::unique_ptr<QuarnClanGateway> gateway;
};

TEST_F(ClanGatewayTest, CommandsAreRequestsThatAreAnnouncedFirst) {
  Begin();
  using enum ClanOperation;
  EXPECT_EQ(Answers("Clan.RemoveMember", {.Operation = Kick, .TargetId = "a2"}, R"({"Data":{"Status":0}})"),
            "");
  EXPECT_THAT(called, ElementsAre("Prepare"));
  EXPECT_THAT(stand.Inputs("Clan.RemoveMember"), ElementsAre(R"({"TargetAccountId":"a2"})"));
  Answers("Report.Clan", {.Operation = ReportClan, .TargetId = "c2", .Reason = "زشت"},
          R"({"Data":{"Status":0}})");
  EXPECT_THAT(called, ElementsAre("Prepare"));

  Answers("Clan.ChangeSetting", {.Operation = Settings, .Name = "انار", .EmblemIndex = 4},
          R"({"Data":{"Status":0}})");
  EXPECT_THAT(stand.Inputs("Clan.ChangeSetting"),
              ElementsAre(R"({"Name":"انار","ClanType":0,"AvatarFlexData":{"DoviEmblemIndex":4,"Frame":"x"},)"
                          R"("ProfileFlexData":{"Description":""},"MinClanResourceValue":0.0})"));

  ClanCommand join{.Operation = Join, .TargetId = "c2"};
  EXPECT_EQ(Answers("Clan.Join", join, R"({"Data":{"Status":4}})"), "ظرفیت اتحاد تکمیل است.");
  for (auto damaged : {R"({"Status":4})", R"({"Data":{"Status":"full"}})"})
    EXPECT_EQ(Answers("Clan.Join", join, damaged), "پاسخ سرور نامعتبر است یا درخواست پذیرفته نشد.");
  Gives("Prepare", R"({"Status":"Error","Code":"AllianceDisabled"})");
  size_t joins = stand.Inputs("Clan.Join").size();
  EXPECT_EQ(Wait(gateway->Execute(join, {})).Error, "بخش اتحاد موقتاً در دسترس نیست.");

  IsSilent("Prepare");
  Cancellation stop;
  auto task = gateway->Execute(join, stop);
  stop.Cancel();
  EXPECT_TRUE(task.IsCancelled());
  Settle();
  EXPECT_EQ(stand.Inputs("Clan.Join").size(), joins);
}

TEST_F(ClanGatewayTest, RowsThatCannotBeReadAreLeftOut) {
  Begin();
  auto search = [&](const std::string& data) {
    stand.answers["Clan.Search"] = [=](auto&) { return ParseJsonObject(R"({"Data":)" + data + "}"); };
    return Wait(gateway->Search("", 1, {}));
  };
  auto found = search(R"({"Status":0,"Items":[
      {"ClanId":""}, {"ClanId":"c3","Members":"many"}, {"ClanId":"c4","AvatarFlexData":"{"}, 7,
      {"ClanId":"c5","AvatarFlexData":{"DoviEmblemIndex":"x"}},
      {"ClanId":"c2","Name":"انار","AvatarFlexData":"{\"DoviEmblemIndex\":4}"}]})");
  ASSERT_EQ(found.Value.size(), 1u);
  EXPECT_EQ(found.Value[0].Name, "انار");
  EXPECT_EQ(found.Value[0].EmblemIndex, 4);
  EXPECT_FALSE(search(R"({"Items":[]})").Success);

  stand.answers["Clan.ClanDetails"] = [](auto&) {
    return ParseJsonObject(R"({"Data":{"Status":0,"ClanId":"c2",
        "Users":[{"AccountId":"a","Access":"x"},{"AccountId":"b"}],"BlockUsers":[{"Avatar":"{"}]}})");
  };
  auto details = Wait(gateway->Details("c2", {}));
  ASSERT_EQ(details.Value.Members.size(), 1u);
  EXPECT_EQ(details.Value.Members[0].Id, "b");
  EXPECT_THAT(details.Value.Blocked, IsEmpty());
}

TEST_F(ClanGatewayTest, SilentProfilesHoldNobodyUpForLong) {
  Begin();
  IsSilent("Get");
  std::string users;
  for (int i = 0; i < 20; ++i)
    users += (i ? "," : "") + (R"({"AccountId":"u)" + std::to_string(i) +
                               R"(","Avatar":"{\"A\":1}","Access":2,"Resource":{"Trophy":10}})");
  stand.answers["Clan.ClanDetails"] = [=](auto&) {
    return ParseJsonObject(R"({"Data":{"Status":0,"ClanId":"c2","UserCapacity":30,"Users":[)" + users +
                           "]}}");
  };
  double start = Clock::RealTime();
  auto details = gateway->Details("c2", {});
  ASSERT_TRUE(WaitFor([&] { return called.size() > 1; }));
  while (details.IsOpen() && Clock::RealTime() - start < 15) Advance(0.1);
  ASSERT_TRUE(details.IsDone());
  EXPECT_LT(Clock::RealTime() - start, 8);
  EXPECT_EQ(details.Result().Value.Clan->TotalScore, 200);
  EXPECT_EQ(details.Result().Value.Members[0].Avatar, R"({"A":1})") << "stays as the clan knows it";
}

TEST_F(ClanGatewayTest, TheOwnClanIsReadWithoutAsking) {
  Begin();
  ClanSnapshot own = gateway->Capture();
  ASSERT_TRUE(own.Clan);
  EXPECT_EQ(own.Clan->MemberCount, 1) << "those who wait are no members";
  EXPECT_EQ(own.Clan->TotalScore, 620);
  EXPECT_EQ(own.Clan->EmblemIndex, 2);
  EXPECT_EQ(own.Members.size(), 2u);
}

TEST_F(ClanGatewayTest, MembersAreAsTheirProfilesTellUntilThereIsNews) {
  Begin();
  Gives("Get", R"({"success":true,"user":{"profile":{"Progress":{"XP":5,"Trophy":700}}}})");
  stand.answers["Clan.ClanDetails"] = [](auto&) {
    return ParseJsonObject(R"({"Data":{"Status":0,"ClanId":"c1","Users":[{"AccountId":"acc-1001"}]}})");
  };
  EXPECT_EQ(Wait(gateway->Details("c1", {})).Value.Clan->TotalScore, 700);
  EXPECT_EQ(gateway->Capture().Members[0].Trophy, 700);
  News("User.Change", R"({"AccountId":"acc-1001","Resource":{"Trophy":730}})");
  Settle();
  EXPECT_EQ(gateway->Capture().Members[0].Trophy, 730);

  auto trophies = gateway->ReadTrophy("a2", {});
  ASSERT_TRUE(WaitFor([&] { return !trophies.IsOpen(); }));
  EXPECT_EQ(trophies.Result(), 700);
  IsSilent("Get");
  Advance(31);
  trophies = gateway->ReadTrophy("a2", {});
  Advance(11);
  EXPECT_EQ(trophies.Result(), std::nullopt) << "an old number isn't given as a new one";
}

TEST_F(ClanGatewayTest, MessagesComeOnceAndKeepTheirTime) {
  Begin();
  std::vector<std::string> heard;
  gateway->MessageAdded.Add(Bind(stand, [&](const ClanMessage& message) {
    heard.push_back(message.Body + " " + message.Type + " " + message.ClientId);
  }));
  gateway->MessageRemoved.Add(Bind(stand, [&](const std::string& id) { heard.push_back("gone " + id); }));
  News("NewMessage",
       MessageText("m1",
                   R"({"DoviClientMessageId":"k","DoviMessageStyle":"golden","DoviMessageBody":"سلام"})"));
  Settle();
  DateTime sent = gateway->Capture().Messages[0].SentAt;
  EXPECT_EQ(gateway->Capture().Messages[0].ServerTime, DateTime::Of(2026, 12, 31, 11, 59));
  Advance(0.5);
  EXPECT_EQ(gateway->Capture().Messages[0].SentAt, sent);
  News("RemoveMessage", R"({"MessageId":"m1"})");
  Settle();
  EXPECT_THAT(heard, ElementsAre("سلام golden k", "gone m1"));

  heard.clear();
  for (int i = 0; i < 305; ++i) News("NewMessage", MessageText("n" + std::to_string(i)));
  Settle();
  EXPECT_EQ(QuarnServer::Clan::Messages().size(), 300u);
  EXPECT_EQ(QuarnServer::Clan::Messages()[0]->Id, "n5");
  EXPECT_EQ(heard.size(), 305u) << "dropping old ones is no news";
}

TEST_F(ClanGatewayTest, ADamagedGiftListIsNone) {
  Begin();
  auto gifts = [&](const std::string& list) {
    News("FlexData.Update",
         R"({"DomainName":"Client","Diff":{"GoldenPassGifts":{"Items":)" + WriteJson(Json(list)) + "}}}");
    Settle();
    return gateway->Capture().Messages;
  };
  std::string good =
      R"({"GiftId":"c1|a2|500|1|650000000000000000|k7","Coins":500,"SentTicks":638990000000000000,"BuyerId":"a2","BuyerName":"Sara"})";
  auto lines = gifts("[" + good + "]");
  ASSERT_EQ(lines.size(), 1u);
  EXPECT_TRUE(lines[0].HasGoldenPassGift());
  EXPECT_EQ(lines[0].GiftBuyerId, "a2");
  EXPECT_THAT(gifts("[" + good + R"(,{"GiftId":"x","Coins":"many","SentTicks":5}])"), IsEmpty());
  EXPECT_THAT(gifts("nonsense"), IsEmpty());

  // Claimed once, whoever taps how often.
  EXPECT_FALSE(ClanAccessClient::IsGiftExpired(lines[0].GiftId));
  EXPECT_TRUE(ClanAccessClient::IsGiftExpired("c1|a2|500|1|638000000000000000|k7"));
  Gives("ClaimGoldenPassGift", R"({"Status":"Success","RewardCoin":500})");
  auto first = ClanAccessClient::ClaimGoldenPassGift(lines[0].GiftId);
  EXPECT_EQ(Wait(ClanAccessClient::ClaimGoldenPassGift(lines[0].GiftId)).Error,
            "درخواست دریافت جایزه در حال انجام است.");
  EXPECT_EQ(Wait(first).Value, 500);
  EXPECT_TRUE(ClanAccessClient::IsGiftClaimed(lines[0].GiftId));
}

TEST_F(ClanGatewayTest, AccessIsWhatTheServerLastSaid) {
  Begin();
  struct Case {
    const char *answer, *message;
    bool isAllowed;
  };
  for (auto [answer, message, isAllowed] :
       {Case{R"({"Status":"Success","Allowed":true,"CreateCostCoin":-5})",
             "بخش اتحاد به‌زودی در دسترس قرار می‌گیرد.", true},
        Case{R"({"Status":"Success","Allowed":false,"Code":"LevelRequired","MinLevel":5})",
             "بخش اتحاد از سطح 5 در دسترس قرار می‌گیرد.", false},
        Case{"nonsense", "پاسخ سرویس اتحاد نامعتبر است.", false}}) {
    Gives("GetStatus", answer);
    auto refresh = ClanAccessClient::Refresh();
    ASSERT_TRUE(WaitFor([&] { return !refresh.IsOpen(); }));
    EXPECT_EQ(ClanAccessClient::Allowed(), isAllowed) << answer;
    EXPECT_EQ(ClanAccessClient::Message(), message);
    EXPECT_EQ(ClanAccessClient::CreateCostCoin(), isAllowed ? 0 : 2000);
  }
}

}  // namespace
}  // namespace clans
