#include "social/ChatEmojiCatalog.h"
#include "social/ChatStickerCatalog.h"
#include "social/QuickChatManager.h"
#include "social/RecentItems.h"
#include "social/StickerDatabase.h"
#include "social/StickerRenderer.h"
#include "tests/social/SocialTest.h"

namespace social {
namespace {

using testing::ElementsAre;

class StickersTest : public SocialTest {
 protected:
  void Buy(const char* pack) {
    QuickChatManager::BuyChatPack(pack, Bind(stand, [this] { heard.push_back("bought"); }),
                                  Bind(stand, [this](const std::string& error) { heard.push_back(error); }));
  }
  std::vector<std::string> heard;
};

TEST_F(StickersTest, OnlyPlainNumbersNameASticker) {
  struct Case {
    const char* body;
    int id;
  };
  for (auto [body, id] : {Case{"[STICKER]:5", 5}, Case{"[STICKER]:000000005", 5}, Case{"[STICKER]:0", 0},
                          Case{"[STICKER]:-5", 0}, Case{"[STICKER]: 5", 0}, Case{"[STICKER]:", 0},
                          Case{"[STICKER]:1234567890", 0}, Case{"[STICKER]:5x", 0}, Case{"STICKER:5", 0}})
    EXPECT_EQ(ChatStickerMessage::TryParse(body), id) << body;
  EXPECT_TRUE(ChatStickerMessage::IsSticker("[STICKER]:placeholder"));
}

TEST_F(StickersTest, APackIsOpenUntilItsTimeIsOver) {
  DateTime now = DateTime::Of(2026, 5, 1, 10);
  struct Case {
    bool paid, golden;
    const char* expiry;
    bool isActive;
  };
  for (auto [paid, golden, expiry, isActive] :
       {Case{false, false, "", true}, Case{true, true, "", true}, Case{true, false, "", false},
        Case{true, false, "2026-05-01T10:00:00Z", false}, Case{true, false, "2026-05-01T10:00:01", true},
        Case{true, false, "2026-05-01T13:30:00+03:30", false},
        Case{true, false, "2026-05-01T13:31:00+03:30", true}, Case{true, false, "soon", false}})
    EXPECT_EQ(QuickChatAccessPolicy::IsActive(paid, golden, expiry, now), isActive) << expiry;
}

TEST_F(StickersTest, APurchaseEndsOnceWhateverHappens) {
  IsSilent("BuyChatPack");
  Buy("Pik");
  Buy("Pik");
  EXPECT_THAT(heard, ElementsAre("درخواست خرید این بسته در حال بررسی است."));
  Settle();
  EXPECT_EQ(std::ranges::count(called, std::string(R"(BuyChatPack {"PackId":"Pik"})")), 1);
  LogInAgain();
  EXPECT_THAT(heard, ElementsAre(testing::_, "قطعی ارتباط با سرور."));
  EXPECT_FALSE(QuickChatManager::IsPurchasePending("Pik"));

  heard.clear();
  Gives("BuyChatPack", R"({"Status":"Success","PackId":"Pik","ExpiryDate":"2100-01-31T10:00:00Z"})");
  Buy("Pik");
  Settle();
  EXPECT_THAT(heard, ElementsAre("bought"));
  EXPECT_TRUE(ChatStickerCatalog::CanSend("[STICKER]:201"));
  EXPECT_FALSE(ChatStickerCatalog::CanSend("[STICKER]:301"));

  Gives("BuyChatPack",
        R"({"Status":"Success","PackId":"AllPacks_Premium","ExpiryDate":"2100-01-31T10:00:00Z"})");
  Buy("DidAzaMessages");
  Settle();
  for (const ChatPack& pack : QuickChatDatabase::packs())
    EXPECT_TRUE(QuickChatManager::IsPackActive(pack)) << pack.packId;
  EXPECT_FALSE(ChatStickerCatalog::CanSend("[STICKER]:301"));
}

TEST_F(StickersTest, ANewAccountIsNotToldOfTheLastOnesPurchase) {
  Gives("BuyChatPack", R"({"Status":"Success","PackId":"Pik","ExpiryDate":"2100-01-31T10:00:00Z"})");
  stand.answers["FlexData.Update"] = [](auto&) { return std::nullopt; };
  Buy("Pik");
  Settle();
  EXPECT_THAT(heard, testing::IsEmpty());
  EXPECT_TRUE(QuickChatManager::IsPurchasePending("Pik"));
  content["AccountId"] = "acc-2002";
  LogInAgain();
  EXPECT_THAT(heard, ElementsAre("حساب کاربری تغییر کرده است؛ خرید را در حساب قبلی بررسی کنید."));
}

TEST_F(StickersTest, NoTwoThingsThatAreSaidShareAnId) {
  std::set<int> ids;
  for (const ChatPack& pack : QuickChatDatabase::packs())
    for (const ChatMessage& message : pack.messages)
      EXPECT_TRUE(ids.insert(message.id).second) << message.text;
  for (auto* packs : {&StickerDatabase::staticPacks(), &StickerDatabase::packs()})
    for (const StickerPack& pack : *packs)
      for (const StickerItem& sticker : pack.stickers)
        EXPECT_TRUE(ids.insert(sticker.id).second) << sticker.path;
  EXPECT_EQ(QuickChatDatabase::GetMessageText(201), "...");
}

TEST_F(StickersTest, ASheetPlaysAsManyPicturesAsItHolds) {
  struct Case {
    int height;  // at a width of 50
    const char* name;
    int rows, frames;
  };
  for (auto [height, name, rows, frames] :
       {Case{100, "a", 10, 50}, Case{70, "a", 7, 35}, Case{65, "a", 6, 30}, Case{100, "a[5][23]", 10, 23},
        Case{100, "a[x]", 10, 50}, Case{100, "a]2[", 10, 50}, Case{10, "a[0]", 1, 1}}) {
    Node& place = Scenes::Root().AddChild("Sticker");
    auto& image = place.Add<Image>();
    place.Add<UIStickerPlayer>([&](UIStickerPlayer& player) {
      player.SetupSticker(Picture::FromPixels(50, height, std::vector<uint32_t>(50u * height)), name);
    });
    place.SetActive(true);
    auto shown = [&](double seconds) {
      Advance(seconds);
      Rect cell = image.Shown().PartRect();
      return std::lround((1 - cell.y - cell.height) * rows) * 5 + std::lround(cell.x * 5);
    };
    EXPECT_EQ(shown((frames - 0.5) / 15), frames - 1) << height << name;
    EXPECT_EQ(shown(1 / 15.0), 0) << height << name;
  }
}

TEST_F(StickersTest, AStickerWithoutAFileIsACellOfTheSheet) {
  StickerDatabase::staticStickersAtlas = "Pictures/Stickers/Anar01";
  Rect cell = StickerDatabase::PictureOf({501, "", 5}).PartRect();
  StickerDatabase::staticStickersAtlas.clear();
  EXPECT_FLOAT_EQ(cell.x, 0.25f);
  EXPECT_FLOAT_EQ(cell.y, 10 / 12.f);
}

TEST_F(StickersTest, ShowsWhatStrangersWriteWithoutHarm) {
  EXPECT_EQ(ChatEmojiCatalog::Format("❤ و ❤️"), "❤️ و ❤️");
  EXPECT_EQ(ChatEmojiCatalog::Format("می‌روم a < b > c"), "می‌روم a < b > c");
  EXPECT_EQ(ChatEmojiCatalog::Format("یک\n\n\n\n \n\nدو"), "یک\n\nدو");
  EXPECT_LE(ChatEmojiCatalog::Format(std::string(100000, 'a')).size(), 1000u);
}

TEST_F(StickersTest, RemembersWhatWasUsedLast) {
  for (int i = 1; i <= 5; ++i) RecentItems::Add(RecentItems::kStickers, std::to_string(i), 4);
  RecentItems::Add(RecentItems::kStickers, "3", 4);
  EXPECT_THAT(RecentItems::Ids(RecentItems::kStickers), ElementsAre(3, 5, 4, 2));
  Preferences::SetText(RecentItems::kPhrases, "12,x,,40,12");
  EXPECT_THAT(RecentItems::Ids(RecentItems::kPhrases), ElementsAre(12, 40));
}

}  // namespace
}  // namespace social
