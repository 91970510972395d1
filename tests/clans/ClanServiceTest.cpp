#include "tests/clans/ClanStand.h"

namespace clans {
namespace {

using enum ClanRole;

class ClanServiceTest : public economy::EconomyTest {
 protected:
  ClanServiceTest() { HasEntity("ClanAccess"); }

  // The real server tells that clans are open; everything else comes from the stand.
  void Begin(ClanRole role = Owner) {
    Gives("GetStatus", R"({"Status":"Success","Allowed":true})");
    GoOnline();
    ClanAccessClient::Refresh();
    ASSERT_TRUE(WaitFor([] { return ClanAccessClient::Allowed(); }));
    auto made = std::make_unique<StandGateway>();
    gateway = made.get();
    gateway->own = ClanOf("c1", {{.Id = "me", .Name = "نازنین", .Role = role},
                                 {.Id = "sara", .Name = "سارا", .Role = Admin},
                                 {.Id = "ali", .Name = "علی", .Role = Member}});
    service = std::make_unique<ClanService>(std::move(made), std::make_unique<PreferenceClanReadStore>());
  }
  void Comes(const std::string& id, const std::string& sender, const std::string& clientId = "") {
    ClanMessage message{.Id = id,
                        .SenderId = sender,
                        .SenderName = service->Snapshot().FindMember(sender)->Name,
                        .Body = id,
                        .ClientId = clientId,
                        .SentAt = Clock::UtcNow(),
                        .ServerTime = Clock::UtcNow()};
    gateway->own.Messages.push_back(message);
    gateway->MessageAdded(message);
  }
  void Live(double seconds) {
    for (double end = Clock::UnscaledTime() + seconds; Clock::UnscaledTime() < end;) {
      Advance(0.1);
      service->Tick(Clock::UtcNow());
    }
  }
  void LoseLink() {
    gateway->online = false;
    gateway->StateChanged();
  }

  Ref<StandGateway> gateway;
  std::unique_ptr<ClanService> service;
};

TEST_F(ClanServiceTest, OwnMessagesWaitForTheirEcho) {
  Begin();
  EXPECT_TRUE(service->Send("  سلام  "));
  ASSERT_EQ(gateway->sent.size(), 1u);
  EXPECT_EQ(gateway->sent[0].first, "سلام");
  EXPECT_FALSE(service->Send("دوباره"));
  EXPECT_EQ(service->Notice(), "لطفاً کمی برای ارسال پیام قبلی صبر کنید.");

  Live(12.2);  // no echo: nobody knows, and writing goes on
  EXPECT_EQ(service->Outgoing()[0].Delivery, ClanDelivery::Unknown);
  EXPECT_TRUE(service->Send("هستید؟"));
  Comes("m1", "ali", gateway->sent[0].second);
  EXPECT_EQ(service->Outgoing().size(), 2u) << "an echo of somebody else's";
  Comes("m2", "me", gateway->sent[0].second);
  ASSERT_EQ(service->Outgoing().size(), 1u);
  EXPECT_EQ(service->Outgoing()[0].Body, "هستید؟");

  LoseLink();
  EXPECT_EQ(service->Outgoing()[0].Delivery, ClanDelivery::Unknown);
  EXPECT_EQ(service->Notice(), "برای انجام عملیات، دوباره به سرور متصل شوید.");
  EXPECT_FALSE(service->Send("هنوز اینجام"));

  // The session ends, and the menu's scene with it.
  service.reset();
  auto made = std::make_unique<StandGateway>();
  made->own = ClanOf("c1", {{.Id = "me", .Role = Member}});
  service = std::make_unique<ClanService>(std::move(made), std::make_unique<PreferenceClanReadStore>());
  ASSERT_EQ(service->Outgoing().size(), 1u);
  EXPECT_EQ(service->Outgoing()[0].Body, "هستید؟");
}

// An answer may have been written before what is heard while it is under way.
TEST_F(ClanServiceTest, DetailsReplaceTheClanButUndoNoNews) {
  Begin();
  gateway->details["c1"] = ClanOf("c1", {{.Id = "ali", .Trophy = 70}});
  service->RefreshDetails();
  ASSERT_EQ(service->Snapshot().Members.size(), 2u);
  EXPECT_EQ(service->Snapshot().Members[0].Trophy, 70);
  EXPECT_EQ(service->Role(), Owner) << "nobody vanishes from their own clan";

  gateway->details.clear();
  service->RefreshDetails();
  ClanSnapshot old = gateway->own;
  old.Clan->Capacity = 50;
  old.Blocked = {{.Id = "reza"}};
  gateway->own.Members[2].Online = true;
  gateway->own.Members[1].Role = Member;
  gateway->StateChanged();
  gateway->openDetails["c1"].Set(ClanResult<ClanSnapshot>::Ok(old));
  for (int i = 0; i < 2; ++i) {
    EXPECT_TRUE(service->Snapshot().FindMember("ali")->Online);
    EXPECT_EQ(service->Snapshot().FindMember("sara")->Role, Member);
    EXPECT_EQ(service->Snapshot().Clan->Capacity, 50);
    EXPECT_TRUE(service->Snapshot().Blocks("reza"));
    gateway->StateChanged();  // somebody else came
  }
}

TEST_F(ClanServiceTest, WhatWasReadStaysRead) {
  Begin();
  Comes("m1", "ali");
  Comes("m2", "me");
  EXPECT_EQ(service->UnreadCount(), 1);
  service->SetVisible(true);
  EXPECT_EQ(service->UnreadCount(), 0);
  service->SetVisible(false);

  // The next start of the app: the same messages, seen through a clock that stands otherwise: the server's
  // time came late, or somebody has set the phone's.
  ClanSnapshot later = gateway->own;
  for (ClanMessage& message : later.Messages) message.SentAt = message.SentAt + TimeSpan::FromSeconds(40);
  auto made = std::make_unique<StandGateway>();
  made->own = later;
  gateway = made.get();
  service = std::make_unique<ClanService>(std::move(made), std::make_unique<PreferenceClanReadStore>());
  EXPECT_EQ(service->UnreadCount(), 0);
  Advance(0.1);
  Comes("m3", "sara");
  EXPECT_EQ(service->UnreadCount(), 1);

  PreferenceClanReadStore marks;
  DateTime now = QuarnServer::ServerTime_utc();
  marks.Save("me", "c2", (now + TimeSpan::FromSeconds(1e4)).ticks);  // by a phone whose clock was ahead
  EXPECT_EQ(marks.Load("me", "c2"), now.ticks);
}

TEST_F(ClanServiceTest, BannedPlayersTalkToThemselves) {
  Begin();
  EXPECT_TRUE(service->Send("پیش از آن"));
  std::string later = std::to_string(static_cast<int64_t>(Clock::UtcNow().UnixSeconds()) + 1'000'000'000);
  QuarnServer::ClientFlexData()["limitation"]["shadowUntil"].SetString(later);
  Live(1.5);
  EXPECT_THAT(service->Outgoing(), IsEmpty());
  EXPECT_TRUE(service->Send("کسی هست؟"));
  EXPECT_EQ(gateway->sent.size(), 1u);
  service->Synchronize();
  ASSERT_EQ(service->Messages().size(), 2u);

  // Nothing of it betrays the ban: it can be deleted like any other, without the server.
  std::string id = service->Messages()[0].Id;
  service->Execute({.Operation = ClanOperation::DeleteMessage, .TargetId = id});
  service->Synchronize();
  EXPECT_EQ(service->Messages().size(), 1u);
  EXPECT_THAT(gateway->commands, IsEmpty());
}

TEST_F(ClanServiceTest, ALostLinkLeavesNothingHalfDone) {
  Begin();
  service->Execute({.Operation = ClanOperation::Kick, .TargetId = "ali"});
  ASSERT_EQ(gateway->commands.size(), 1u);
  EXPECT_TRUE(service->Busy());
  service->Search("شیران", 1);
  EXPECT_EQ(service->Notice(), "درخواست قبلی هنوز در حال انجام است.");
  LoseLink();
  EXPECT_FALSE(service->Busy());
  std::string notice = service->Notice();
  gateway->answers[0].Set(ClanResult<bool>::Fail("دیر شد"));
  EXPECT_EQ(service->Notice(), notice);
  Comes("m1", "ali");
  gateway->online = true;
  gateway->StateChanged();
  EXPECT_EQ(service->Messages().size(), 1u);
  gateway->own.Messages.clear();
  gateway->StateChanged();
  EXPECT_THAT(service->Messages(), IsEmpty());
}

TEST_F(ClanServiceTest, SilentServersAreGivenUp) {
  Begin();
  service->ShowDetails("c2");
  Advance(15.2);
  EXPECT_FALSE(service->Busy());
  EXPECT_EQ(
      service->Notice(),
      "پاسخ به‌موقع دریافت نشد؛ پیش از تکرار، وضعیت اتحاد را بررسی کنید.");
}

TEST_F(ClanServiceTest, LeavingSucceedsWheneverTheClanGoes) {
  for (bool isThrownOutFirst : {false, true}) {
    Begin(Member);
    std::vector<ClanOperation> succeeded;
    service->OperationSucceeded.Add(Bind(*service, [&](ClanOperation done) { succeeded.push_back(done); }));
    service->Execute({.Operation = ClanOperation::Leave});
    if (!isThrownOutFirst) gateway->answers[0].Set(ClanResult<bool>::Ok(true));
    gateway->own = {};
    gateway->StateChanged();
    if (isThrownOutFirst) gateway->answers[0].Set(ClanResult<bool>::Fail("no member"));
    EXPECT_THAT(succeeded, ElementsAre(ClanOperation::Leave));
    EXPECT_EQ(service->Notice(), "");
    EXPECT_FALSE(service->Snapshot().Clan);
  }
}

TEST_F(ClanServiceTest, ScoresOfAnOlderSearchComeTooLate) {
  Begin();
  auto clans = [](std::initializer_list<const char*> ids) {
    std::vector<ClanSummary> list;
    for (auto id : ids) list.push_back({.Id = id, .Name = id});
    return ClanResult<std::vector<ClanSummary>>::Ok(list);
  };
  service->Search("", 1);
  gateway->searches[0].Set(clans({"c1", "a", "b", "d", "e"}));
  EXPECT_THAT(gateway->calls, ElementsAre("Search  1")) << "before anybody looks at them";
  service->ReadScores();
  EXPECT_THAT(gateway->calls, ElementsAre("Search  1", "Details a", "Details b", "Details d"));
  EXPECT_EQ(service->SearchResults()[0].TotalScore, 100) << "the own clan's is known";

  auto late = gateway->openDetails["a"];
  service->Search("a", 1);
  gateway->searches[1].Set(clans({"a"}));
  service->ReadScores();
  late.Set(ClanResult<ClanSnapshot>::Ok(ClanOf("a", {})));
  EXPECT_TRUE(service->SearchResults()[0].ScorePending);
  gateway->openDetails["a"].Set(ClanResult<ClanSnapshot>::Ok(ClanOf("a", {})));
  EXPECT_FALSE(service->SearchResults()[0].ScorePending);
  EXPECT_EQ(service->SearchResults()[0].TotalScore, 100);
}

TEST_F(ClanServiceTest, JoiningAsksFirstWhetherItCanSucceed) {
  Begin();
  gateway->own = {};
  gateway->StateChanged();
  gateway->details["full"] = ClanOf("full", {});
  gateway->details["full"].Clan->MinimumScore = 500;
  service->Execute({.Operation = ClanOperation::Join, .TargetId = "full"});
  EXPECT_EQ(service->Notice(), "کاپ کافی برای پیوستن به این اتحاد ندارید.");
  gateway->details["strict"] = ClanOf("strict", {});
  gateway->details["strict"].Blocked.push_back({.Id = "me"});
  service->Execute({.Operation = ClanOperation::Join, .TargetId = "strict"});
  EXPECT_THAT(service->Notice(), testing::HasSubstr("لیست سیاه"));
  EXPECT_THAT(gateway->commands, IsEmpty());
}

TEST_F(ClanServiceTest, RulesAreCheckedBeforeTheServerIsAsked) {
  Begin(Admin);
  gateway->own.Members.push_back({.Id = "new", .Role = Pending});
  gateway->own.Members[1].Role = Owner;
  gateway->StateChanged();
  using enum ClanOperation;
  struct Case {
    ClanCommand command;
    const char* answer;
  };
  for (auto& [command, answer] : std::vector<Case>{
           {{.Operation = Settings, .Name = " ا "}, "نام اتحاد باید بین ۲ تا ۳۲ کاراکتر باشد."},
           {{.Operation = Settings, .Name = "انار", .MinimumScore = -1}, "حداقل امتیاز نامعتبر است."},
           {{.Operation = Settings, .Name = "انار", .EmblemIndex = 6}, "نماد اتحاد نامعتبر است."},
           {{.Operation = Settings, .Name = " انار "}, ""},
           {{.Operation = Join, .TargetId = "c2"}, "ابتدا از اتحاد فعلی خارج شوید."},
           {{.Operation = Kick, .TargetId = "me"}, "عضو موردنظر قابل مدیریت نیست."},
           {{.Operation = Kick, .TargetId = "sara"}, ""},  // the server knows better
           {{.Operation = ChangeRole, .TargetId = "new", .Role = Member}, ""},
           {{.Operation = ChangeRole, .TargetId = "ali", .Role = Owner},
            "مالکیت فقط به مدیر اتحاد قابل واگذاری است."},
           {{.Operation = ChangeRole, .TargetId = "ali", .Role = Admin}, "اجازهٔ تغییر این نقش را ندارید."},
           {{.Operation = ReportClan, .TargetId = "c1", .Reason = " "}, "اتحاد و دلیل گزارش را مشخص کنید."},
           {{.Operation = DeleteMessage, .TargetId = "m9"}, "اجازهٔ حذف این پیام را ندارید."}}) {
    ClanCommand checked = command;
    EXPECT_EQ(service->Validate(checked), answer) << static_cast<int>(command.Operation) << command.TargetId;
  }
}

TEST(ClanMessageCacheTest, KeepsTheNewestInOrder) {
  ClanMessageCache cache(2);
  EXPECT_TRUE(cache.Upsert({.Id = "b", .SentAt = {5}}));
  EXPECT_TRUE(cache.Upsert({.Id = "a", .SentAt = {5}}));
  EXPECT_TRUE(cache.Upsert({.Id = "old", .SentAt = {1}}));
  EXPECT_EQ(cache.Items()[0].Id, "a");
  EXPECT_FALSE(cache.Upsert({.Id = "a", .SentAt = {9}}));
  EXPECT_EQ(cache.Items()[1].Id, "a");
  EXPECT_EQ(cache.Items().size(), 2u);
}

}  // namespace
}  // namespace clans
