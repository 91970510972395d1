#include "shell/menu/AnnouncementManager.h"

#include "tests/economy/EconomyTest.h"

namespace shell {
namespace {

using namespace AnnouncementV2Catalog;
using testing::ElementsAre;

server_client::EntityRef Announcement(const char* name, JsonObject values) {
  JsonArray properties;
  for (auto& [key, value] : values)
    properties.push_back({{"name", key}, {"type", "String"}, {"data", value}});
  return server_client::Entity::Parse(
      {{"name", name}, {"group", "AnnouncementsV2"}, {"properties", std::move(properties)}});
}

TEST(AnnouncementCatalogTest, NamesEachOnce) {
  EXPECT_THAT(ParseNames("a, b;b\nc\r\n,"), ElementsAre("a", "b", "c"));
  EXPECT_EQ(
      ParseNames("1,2,3,4,5,6,7,8,9,10,11,12,13,14,15,16,17,18,19,20,21,22,23,24,25,26,27,28,29,30,31,32,33")
          .size(),
      MaxItems);
}

TEST(AnnouncementCatalogTest, ReadsTextsAsTheyAreMeant) {
  auto item = ReadItem(*Announcement("yalda", {{"isPanelActive", "True"},
                                               {"Priority", "5"},
                                               {"windowTitle", R"({"Fa":"یلدا","En":"Yalda"})"},
                                               {"Title", "{no json"},
                                               {"Desc", "متن"}}));
  ASSERT_TRUE(item);
  EXPECT_EQ(item->Priority, 5);
  EXPECT_THAT((std::vector{item->Data.title, item->Data.subtitle, item->Data.message}),
              ElementsAre("یلدا", "{no json", "متن"));
  EXPECT_FALSE(ReadItem(*Announcement("odd", {{"isPanelActive", "Perhaps"}})));
  EXPECT_FALSE(ReadItem(*Announcement("vague", {{"isPanelActive", "True"}, {"Priority", "high"}})));
  EXPECT_FALSE(ReadItem(*Announcement("empty", {})));
}

TEST(AnnouncementCatalogTest, TakesTheMostImportantThatIsLive) {
  const DateTime now = DateTime::Of(2026, 1, 10, 12);
  auto item = [](const char* name, int priority, const char* start = "", const char* end = "",
                 const char* image = "http://x/y.png") {
    return std::optional(AnnouncementV2Item{.Name = name,
                                            .IsActive = true,
                                            .Priority = priority,
                                            .StartTime = start,
                                            .EndTime = end,
                                            .Data = {.isActive = true, .imageUrl = image}});
  };
  struct Case {
    std::vector<std::optional<AnnouncementV2Item>> items;
    const char* chosen;
  };
  for (auto& [items, chosen] :
       {Case{{item("first", 5), item("second", 5), item("third", 7),
              item("ended", 9, "", "01/10/2026 12:00:00")},
             "third"},
        Case{{std::nullopt, item("first", 5), item("second", 5)}, "first"},
        Case{{item("begins", 1, "01/10/2026 12:00:00"), item("later", 9, "2026-01-10T12:00:01Z"),
              item("blind", 9, "", "", " "), item("odd", 9, "soon")},
             "begins"}}) {
    auto* found = Select(items, now);
    ASSERT_TRUE(found);
    EXPECT_EQ(found->Name, chosen);
  }
  EXPECT_FALSE(Select({}, now));
}

class AnnouncementManagerTest : public economy::EconomyTest {};

TEST_F(AnnouncementManagerTest, AsksAgainWhereAnAnswerWasLost) {
  HasEntity("Announcement");
  std::string lost;
  stand.answers["Entity.Update"] = [&](const JsonObject& input) -> std::optional<JsonObject> {
    std::string name = TextOf(Find(input, "Name"));
    if (name == lost) return std::nullopt;
    auto entity = Announcement(name.c_str(), {{"isPanelActive", name == "AnnouncementsV2" ? "True" : "False"},
                                              {"isButtonActive", "False"},
                                              {"AnnouncementEntities", "spring"}});
    return JsonObject{{"Success", true}, {"Data", WriteJson(entity->ToJObject())}};
  };
  GoOnline();
  for (const char* name : {"AnnouncementsV2", "spring", ""}) {
    lost = name;
    AnnouncementManager::PreloadAnnouncement();
    Settle();
    platform::Headless::Advance(11);
    EXPECT_EQ(AnnouncementManager::IsPreloaded(), lost.empty()) << name;
  }
}

}  // namespace
}  // namespace shell
