#include "economy/CurrencyManager.h"
#include "economy/ProgressManager.h"
#include "profile/AvatarManager.h"
#include "profile/LeaderboardManager.h"
#include "profile/ProfileManager.h"
#include "profile/ReportService.h"
#include "tests/economy/EconomyTest.h"

namespace profile {
namespace {

using economy::EconomyTest;
using testing::ElementsAre;

class ProfileServicesTest : public EconomyTest {
 protected:
  ProfileServicesTest() {
    for (const char* entity : {"Profile", "Avatar", "Leaderboard"}) HasEntity(entity);
    economy::ProgressManager::Init();
    economy::CurrencyManager::Init();
  }
};

TEST_F(ProfileServicesTest, ShowsOthersWhatThePlayerIs) {
  std::vector<std::string> sent;
  stand.answers["Profile.ChangeAvatar"] = [&](const JsonObject& input) {
    sent.push_back(TextOf(Find(input, "NewAvatar")));
    return JsonObject();
  };
  GoOnline();
  std::vector<std::string> names, faces;
  ProfileManager::OnNicknameChanged().Add(Bind(stand, [&](auto& name) { names.push_back(name); }));
  ProfileManager::OnAvatarChanged().Add(Bind(stand, [&](auto& key) { faces.push_back(key); }));
  for (int i = 0; i < 2; ++i) ProfileManager::Initialize("Player", "Avatar01");
  Settle();
  sent.clear();
  PushProfile(R"({"Progress":{"XP":350}})");
  Settle();
  EXPECT_THAT(sent, ElementsAre(R"({"Appearance":{"Selected":"Avatar01"},)"
                                R"("Stats":{"Trophy":0,"XP":350,"TotalGames":0,"TotalWins":0}})"));

  names.clear(), faces.clear();
  for (const char* name : {" سا ", "x", "  ", "123456789012345678901"}) ProfileManager::SetNickname(name);
  EXPECT_THAT(names, ElementsAre("سا"));
  PushClient(R"({"Inventory":{"Owned":",avatar02,,"}})");
  Settle();
  ProfileManager::SetAvatar("Avatar02");
  ProfileManager::SetAvatar("Avatar09");
  EXPECT_THAT(faces, ElementsAre("Avatar02"));
  EXPECT_EQ(ProfileManager::CurrentAvatarKey(), "Avatar02");
  EXPECT_FALSE(AvatarManager::IsOwned("Avatar02"));  // there the case counts
}

TEST_F(ProfileServicesTest, SellsPortraits) {
  Gives("InitializeDefaultAvatars", "Success");
  AvatarManager::Init();
  GoOnline();
  EXPECT_TRUE(AvatarManager::IsOwned("Avatar04"));
  std::vector<std::string> heard;
  auto buy = [&](const char* key) {
    AvatarManager::BuyAvatar(key, Bind(stand, [&] { heard.push_back("bought"); }),
                             Bind(stand, [&](const std::string& error) { heard.push_back(error); }));
    Settle();
  };
  Gives("BuyAvatar", "Insufficient cash");
  buy("Avatar05");
  Gives("BuyAvatar", "Success");
  buy("Avatar05");
  buy("Avatar05");
  EXPECT_THAT(heard, ElementsAre("Insufficient cash", "bought"));
  EXPECT_TRUE(AvatarManager::IsOwned("Avatar05"));
}

TEST_F(ProfileServicesTest, TheLatestBoardIsShown) {
  GoOnline();
  int updates = 0;
  LeaderboardManager::OnLeaderboardUpdated().Add(Bind(stand, [&] { ++updates; }));
  auto row = [](const char* name) {
    return std::string(R"({"Rank":1,"Score":5,"PlayerInfo":{"AccountId":"a","Nickname":")") + name +
           R"(","AvatarFlexData":{"Appearance":{}}}})";
  };
  Gives("Global", R"({"rows":[7,{"Rank":2},)" + row("سارا") + "," + row("علی") + "," + row("رضا") + "]}");
  LeaderboardManager::FetchLeaderboard("monthly");
  LeaderboardManager::FetchLeaderboard("daily");
  LeaderboardManager::FetchPreviousTop3("daily");
  Settle();
  EXPECT_EQ(updates, 1);
  ASSERT_EQ(LeaderboardManager::Rows().size(), 3u);
  EXPECT_EQ(LeaderboardManager::Rows()[0].AvatarFlexData, R"({"Appearance":{}})");
  ASSERT_EQ(LeaderboardManager::PreviousTop3Rows().size(), 1u);  // of the first three elements
  EXPECT_THAT(called, testing::Contains(R"(Global {"Type":"previous_daily"})"));
  std::vector<size_t> sizes;  // of boards for somebody else
  for (int most : {-1, 4})
    LeaderboardManager::SendLeaderboardRequest(
        "previous_weekly", Bind(stand, [&](auto* rows) { sizes.push_back(rows ? rows->size() : 99); }), most);
  Settle();
  EXPECT_THAT(sizes, testing::ElementsAre(3, 2));
  EXPECT_EQ(updates, 1);
  Gives("Global", "FAILED");
  LeaderboardManager::FetchLeaderboard("weekly");
  Settle();
  EXPECT_EQ(updates, 2);
  EXPECT_TRUE(LeaderboardManager::Rows().empty());

  // Without the clans' entity the screen learns at once that there is nothing.
  int clans = 0;
  LeaderboardManager::OnClanLeaderboardUpdated().Add(Bind(stand, [&] { ++clans; }));
  LeaderboardManager::FetchClanLeaderboard();
  EXPECT_EQ(clans, 1);
}

TEST_F(ProfileServicesTest, AReportIsCutBetweenLettersAndCanBeRefused) {
  GoOnline();
  std::string text(199, 'a');
  EXPECT_EQ(ReportService::Clip(text + "😀"), text);
  std::vector<bool> taken;
  auto done = Bind(stand, [&](bool ok) { taken.push_back(ok); });
  for (const char* answer : {R"({"Success":true})", R"({"Success":false})", "{}"}) {
    stand.answers["Report.Account"] = [=](auto&) { return ParseJsonObject(answer); };
    ReportService::ReportUniqueId("U1", "بد", done);
    Settle();
  }
  ReportService::ReportAccount("nobody", "بد", done);
  Settle();
  EXPECT_THAT(taken, ElementsAre(true, false, true, false));
  EXPECT_EQ(stand.Inputs("Report.Account").front(), R"({"UniqueId":"U1","Reason":"بد"})");
}

}  // namespace
}  // namespace profile
