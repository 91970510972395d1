#include "economy/ComingSoonController.h"
#include "profile/FreeCompetitionPanel.h"
#include "tests/economy/EconomyTest.h"
#include "tests/support/TestTabs.h"

namespace profile {
namespace {

using namespace platform::Headless;

class FreeCompetitionTest : public economy::EconomyTest {
 protected:
  void SetUp() override {
    HasEntity("FreeCompetition");
    stand.answers["Entity.Update"] = [this](const JsonObject&) {
      ++updates;
      JsonArray list;
      for (auto& [name, value] : properties)
        list.push_back({{"name", name}, {"type", "String"}, {"data", value}});
      JsonObject entity{{"name", "FreeCompetition"}, {"group", "Manager"}, {"properties", list}};
      return JsonObject{{"Success", true}, {"Data", WriteJson(entity)}};
    };
    GoOnline();
    Node& screen = Scenes::Root().AddChild("Screen").Stretch();
    screen.Add<ui_kit::TestTabs>();
    FreeCompetitionLayout(screen);
    economy::ComingSoonLayout(screen);
    screen.SetActive(true);
    Advance(0);
  }
  // What the player sees after a tap in the menu, once the server's word is known.
  std::string Opens(const std::map<std::string, std::string>& config, int xp) {
    properties = config;
    PushProfile("{\"Progress\":{\"XP\":" + std::to_string(xp) + "}}");
    FreeCompetitionConfig::Fetch();
    Settle();
    FreeCompetitionPanel::Instance->OpenFromMenu();
    Advance(0.6);
    std::string seen = IsVisible("FreeCompetition") ? "sheet" : TextOf("ComingSoonPanel/Title");
    FreeCompetitionPanel::Instance->Close();
    ui_kit::AutoPanelAnimator::ClosePopup(economy::ComingSoonController::Instance->comingSoonPanel);
    Advance(0.6);
    return seen;
  }
  std::map<std::string, std::string> properties;
  int updates = 0;
};

TEST_F(FreeCompetitionTest, LetsInWhomTheServerAllows) {
  constexpr int kLevel1 = 0, kLevel5 = 2000;
  EXPECT_EQ(Opens({{"requiredLevel", "0"}}, kLevel5), "sheet");
  EXPECT_EQ(Opens({}, kLevel1), "نیازمند سطح بیشتر");
  EXPECT_EQ(Opens({{"requiredLevel", "7"}, {"lockedTitle", R"({"Fa":"سطح {level}"})"}}, kLevel5), "سطح 7");
  EXPECT_EQ(Opens({{"isActive", "false"}, {"disabledTitle", "{broken"}}, kLevel5), "به‌زودی ...");
  EXPECT_EQ(Opens({{"isActive", "false"}, {"allowedUsers", "12، #s4r4\n9"}}, kLevel5), "sheet");
}

TEST_F(FreeCompetitionTest, AsksOnceHoweverOftenItIsTapped) {
  PushProfile(R"({"Progress":{"XP":2000}})");
  Settle();
  for (int i = 0; i < 2; ++i) FreeCompetitionPanel::Instance->OpenFromMenu();
  Settle();
  EXPECT_EQ(updates, 1);
  Advance(0.4);
  EXPECT_TRUE(IsVisible("FreeCompetition"));
  Press(Key::Escape);
  Advance(0.4);
  EXPECT_FALSE(IsVisible("FreeCompetition"));
}

TEST_F(FreeCompetitionTest, OpensThoughTheServerNeverAnswers) {
  stand.answers["Entity.Update"] = [](const JsonObject&) { return std::nullopt; };
  PushProfile(R"({"Progress":{"XP":2000}})");
  Settle();
  auto& tabs = *Scenes::Root().GetInChildren<ui_kit::TestTabs>();
  for (bool isStillThere : {false, true}) {
    FreeCompetitionPanel::Instance->OpenFromMenu();
    tabs.isAtHome = isStillThere;
    Advance(11);
    EXPECT_EQ(IsVisible("FreeCompetition"), isStillThere);
  }
}

}  // namespace
}  // namespace profile
