// The news that greets players, from the server's entities to the menu.
#include <fmt/format.h>

#include "tests/app/AppTest.h"

namespace app {
namespace {

std::string ReadHex(std::string_view digits) {
  std::string bytes;
  for (size_t i = 0; i < digits.size(); i += 2)
    bytes += static_cast<char>(std::stoi(std::string(digits.substr(i, 2)), nullptr, 16));
  return bytes;
}

class AnnouncementTest : public AppTest {
 protected:
  AnnouncementTest() : pictures(PictureServer()) {
    stand.answers["Entity.Update"] = [this](const JsonObject& input) -> std::optional<JsonObject> {
      std::string name = TextOf(Find(input, "Name"));
      if (name == "AnnouncementsV2")
        return Entity(name, {{"isPanelActive", "True"}, {"AnnouncementEntities", "yalda,silent"}});
      if (name == "silent" && isSilent) return std::nullopt;
      if (name != "yalda") return JsonObject{{"Success", false}};
      return Entity(name, {{"isPanelActive", "True"},
                           {"windowTitle", "یلدا"},
                           {"isButtonActive", "True"},
                           {"btnUrl", " https://t.me/dovi_news "},
                           {"Image", fmt::format("http://127.0.0.1:{}/yalda.png", pictures.Port())}});
    };
  }

  static JsonObject Entity(const std::string& name, const JsonObject& values) {
    JsonArray properties;
    for (auto& [key, value] : values)
      properties.push_back({{"name", key}, {"type", "String"}, {"data", value}});
    JsonObject entity{{"name", name}, {"group", "any"}, {"properties", std::move(properties)}};
    return {{"Success", true}, {"Data", WriteJson(entity)}};
  }
  // One black point is picture enough.
  static SessionServer::Options PictureServer() {
    SessionServer::Options options;
    options.webRequest = [](WebRequest request) {
      request.answer(200, "image/png",
                     ReadHex("89504e470d0a1a0a0000000d49484452000000010000000108000000003a7e9b550"
                             "000000a49444154789c636000000002000148afa4710000000049454e44ae426082"));
    };
    return options;
  }

  SessionServer pictures;
  bool isSilent = false;
};

TEST_F(AnnouncementTest, GreetsOnceARun) {
  GoToMenu();
  ASSERT_TRUE(Shows("AnnouncementPanel"));
  EXPECT_EQ(TextOf("AnnouncementPanel/Title"), "یلدا");
  Advance(0.7);
  ASSERT_TRUE(Tap("AnnouncementPanel/Action"));
  EXPECT_EQ(Headless::HandedOver().back(), "link https://t.me/dovi_news");
  Tap("AnnouncementPanel/CloseButton");
  Scenes::Load("Menu");
  Live(3);
  EXPECT_FALSE(IsVisible("AnnouncementPanel"));
}

// From servers without a catalogue.
TEST_F(AnnouncementTest, LeavesOutWhatCannotBeReadOfAnOldOne) {
  stand.answers["Content"] = [](auto&) {
    JsonObject content = server_client::SmallContent();
    content["Entities"] = R"([{"name":"Announcement","group":"Manager","properties":[]}])";
    return content;
  };
  stand.answers["Entity.Update"] = [this](const JsonObject& input) -> std::optional<JsonObject> {
    if (TextOf(Find(input, "Name")) != "Announcement") return JsonObject{{"Success", false}};
    return Entity("Announcement", {{"isPanelActive", "True"},
                                   {"isButtonActive", "False"},
                                   {"windowTitle", R"({"Fa":"خبر"})"},
                                   {"Desc", R"({"Fa":"نیمه)"},
                                   {"Image", fmt::format("http://127.0.0.1:{}/yalda.png", pictures.Port())}});
  };
  GoToMenu();
  ASSERT_TRUE(Shows("AnnouncementPanel"));
  EXPECT_EQ(TextOf("AnnouncementPanel/Title"), "خبر");
  EXPECT_EQ(TextOf("AnnouncementPanel/Message"), "");
}

TEST_F(AnnouncementTest, AnAnswerThatNeverComesHoldsNobodyUp) {
  isSilent = true;
  Start();
  ASSERT_TRUE(WaitFor([] { return QuarnServer::IsOnline(); }));
  Live(6);
  EXPECT_EQ(Scenes::Active(), "Menu");
  EXPECT_FALSE(IsVisible("AnnouncementPanel"));
  isSilent = false;
  Advance(90 + 31);  // the load is given up, and after a pause the next one begins
  EXPECT_TRUE(Shows("AnnouncementPanel"));
}

}  // namespace
}  // namespace app
