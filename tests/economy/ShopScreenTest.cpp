// The shop's page, skins, codes and stars, as a player meets them.
#include "economy/NotEnoughCurrencyManager.h"
#include "economy/PromoCodePanel.h"
#include "economy/RateManager.h"
#include "economy/ShopUIManager.h"
#include "economy/SkinManager.h"
#include "economy/SkinShopItemUI.h"
#include "economy/ZiviveRaruUI.h"
#include "platform/device/Preferences.h"
#include "platform/input/OnScreenKeyboard.h"
#include "tests/economy/ShopTest.h"
#include "tests/support/TestTabs.h"
#include "ui_kit/CardSpriteData.h"
#include "ui_kit/CurrencyVFXManager.h"
#include "ui_kit/UltimateKeyboardOffset.h"

namespace economy {
namespace {

using testing::ElementsAre;

class ShopScreenTest : public ShopTest {
 protected:
  ShopScreenTest() {
    Scenes::Register("Shop", [](Node& root) {
      ShopLayout(root.AddChild("ShopPage").Stretch());
      NotEnoughCurrencyLayout(root);
      ShopOverlaysLayout(root);
      ZiviveRaruLayout(root);
    });
    Scenes::Register("Skins", [](Node& root) {
      SkinShopLayout(root);
      NotEnoughCurrencyLayout(root);
    });
    Scenes::Register("Rate", [](Node& root) {
      root.AddChild("Pages").Add<TestTabs>();
      RateLayout(root);
    });
    for (auto entity : {"Promo", "SkinShop"}) HasEntity(entity);
  }
  void Open(const char* scene) {
    Scenes::Load(scene);
    Advance(0.5);
  }
  void PayWithCash(const char* button) {
    ASSERT_TRUE(Tap(button));
    Advance(0.5);
    ASSERT_TRUE(Tap("PayWithCash/Confirm"));
  }
  void ScrollTo(float vertical) {
    Scenes::Root().Find("ShopList")->Get<ScrollView>()->SetVertical(vertical);
    Advance(0.05);
  }
};

TEST_F(ShopScreenTest, BuysAndSaysWhyNot) {
  GoOnline();
  Open("Shop");
  EXPECT_TRUE(HasText("39 هزار تومان"));
  Store().purchaseAnswers = {TestStore::Answer::Canceled};
  ASSERT_TRUE(Tap("RoyalBundle/Buy"));
  EXPECT_TRUE(IsVisible("ShopLoading"));
  Settle();
  EXPECT_FALSE(IsVisible("ShopLoading"));
  EXPECT_TRUE(HasText("خطا در انجام عملیات:\nPurchase failed or cancelled"));
  EXPECT_FALSE(Tap("CloseError")) << "Nobody has read it yet.";
  Advance(0.5);
  ASSERT_TRUE(Tap("CloseError"));
  Advance(0.5);
  EXPECT_FALSE(IsVisible("ShopError"));

  stand.answers["Purchase.ValidPurchase"] = [this](const JsonObject& input) {
    PushClient(R"({"Inventory":{"AghazinBought":1}})");
    return Order(TextOf(Find(input, "OrderId")), "bundle2");
  };
  ASSERT_TRUE(Tap("RoyalBundle/Buy"));
  Settle();
  EXPECT_FALSE(IsVisible("RoyalBundle"));
  EXPECT_FALSE(IsVisible("ShopLoading"));
}

TEST_F(ShopScreenTest, WhoGaveUpWaitingForOnePurchaseWaitsForTheNextUndisturbed) {
  GoOnline();
  Open("Shop");
  stand.answers["Purchase.PreOrder"] = [](auto&) { return std::nullopt; };
  ASSERT_TRUE(Tap("RoyalBundle/Buy"));
  Advance(5);
  ASSERT_TRUE(Tap("LeaveLoading"));
  Advance(0.5);
  ScrollTo(0.25f);
  ASSERT_TRUE(Tap("bundle1/Buy"));
  Advance(5);  // the first one is given up
  EXPECT_TRUE(IsVisible("ShopLoading"));
  EXPECT_FALSE(IsVisible("ShopError"));
  Advance(5);
  EXPECT_FALSE(IsVisible("ShopLoading"));
  EXPECT_TRUE(IsVisible("ShopError"));
}

TEST_F(ShopScreenTest, CallsNothingAFailureThatMayBePaid) {
  GoOnline();
  Open("Shop");
  ScrollTo(0);
  ASSERT_TRUE(Tap("ClearStuckPurchases"));
  Settle();
  EXPECT_TRUE(HasText("خرید معلقی پیدا نشد."));

  auto valid = std::exchange(stand.answers["Purchase.ValidPurchase"], [](auto&) { return std::nullopt; });
  ScrollTo(1);
  ASSERT_TRUE(Tap("RoyalBundle/Buy"));
  Settle();
  Advance(30);
  Settle();
  EXPECT_TRUE(IsVisible("ShopOpen"));
  EXPECT_FALSE(IsVisible("ShopError"));
  stand.answers["Purchase.ValidPurchase"] = valid;
  Advance(10.1);  // until it is asked about again
  Settle();
  Advance(0.5);
  EXPECT_THAT(told, ElementsAre("completed bundle2"));
  EXPECT_FALSE(IsVisible("ShopOpen"));
}

TEST_F(ShopScreenTest, ABoosterWaitsForItsNextTime) {
  GoOnline();
  auto last = [&](int hours) {
    DateTime then = QuarnServer::ServerTime_utc() - TimeSpan::FromSeconds(3600 * hours - 60);
    PushClient(R"({"BoosterHistory":{"Last_Gold":")" + then.General() + "\"}}");
    Settle();
    Open("Shop");
    ScrollTo(0.1f);
  };
  last(70);
  EXPECT_TRUE(HasText("3 ساعت بعد"));
  last(73);
  EXPECT_TRUE(HasText("49 هزار تومان"));
}

TEST_F(ShopScreenTest, ABundleKeepsItsPriceWhileItsCoinsFly) {
  GoOnline();
  Open("Shop");
  Node& header = Scenes::Root().AddChild("Header").Stretch();
  for (Token type : {Token::Coin, Token::Cash}) FliesTo(Box(header, "Counter", {60, 60}), type);
  CurrencyVFXLayout(header);
  header.SetActive(true);
  ScrollTo(0.25f);
  ASSERT_TRUE(Tap("bundle1/Buy"));
  EXPECT_THAT(Told(), ElementsAre("completed bundle1"));
  for (int i = 0; i < 20; ++i) {
    EXPECT_EQ(TextOf("bundle1/Buy"), "12.5 هزار تومان");
    Advance(0.1);
  }
}

TEST_F(ShopScreenTest, CoinsForCashAreAskedForFirst) {
  GoOnline();
  PushClient(R"({"Resource":{"Cash":30}})");
  Settle();
  Open("Shop");
  Gives("BuyCoinPackage", R"({"Status":"Success"})", R"({"Resource":{"Coin":20000,"Cash":5}})");
  ASSERT_TRUE(Tap("Package2/Buy"));
  Advance(0.5);
  EXPECT_THAT(called, testing::Not(testing::Contains(testing::HasSubstr("BuyCoinPackage"))));
  EXPECT_TRUE(HasText("۱۵٬۰۰۰ سکه می‌خرید؟"));
  ASSERT_TRUE(Tap("PayWithCash/Confirm"));
  auto& buy = *Scenes::Root().Find("Package2")->GetInChildren<Button>();
  EXPECT_FALSE(buy.IsInteractable());
  Settle();
  EXPECT_TRUE(buy.IsInteractable());
  EXPECT_THAT(called, testing::Contains(R"(BuyCoinPackage {"PackageId":2})"));

  Advance(2);
  Gives("BuyCoinPackage", R"({"Status":"Error","Message":"این بسته پیدا نشد."})");
  PayWithCash("Package1/Buy");
  Settle();
  Advance(0.5);  // to read it
  EXPECT_TRUE(HasText("خطا در انجام عملیات:\nاین بسته پیدا نشد."));
  ASSERT_TRUE(Tap("CloseError"));
  Advance(0.5);

  // It was bought, and only the answer got lost.
  Gives("BuyCoinPackage", "FAILED", R"({"Resource":{"Coin":22800,"Cash":0}})");
  PayWithCash("Package1/Buy");
  Settle();
  Advance(0.5);
  EXPECT_FALSE(IsVisible("ShopError"));
}

TEST_F(ShopScreenTest, TheGoldenPassIsBoughtWithEitherButton) {
  content["StoreProducts"] =
      R"([{"ProductId":"ziviveraru2","IRR_Price":1,"Dullers_Price":1,"KeyEntitys":[]}])";
  GoOnline();
  Open("Shop");
  ZiviveRaruUI::Instance->OpenBuyPassPopup();
  Advance(0.5);
  Store().purchaseAnswers = {TestStore::Answer::Canceled};
  ASSERT_TRUE(Tap("BuyPassPopup/Crown"));
  Settle();
  Advance(0.5);
  EXPECT_TRUE(IsVisible("ShopError"));
  ASSERT_TRUE(Tap("CloseError"));
  Advance(0.5);
  ASSERT_TRUE(Tap("ConfirmPass"));
  Settle();
  Advance(0.5);
  EXPECT_FALSE(IsVisible("BuyPassPopup"));
  EXPECT_THAT(Told(), ElementsAre("completed ziviveraru2"));
}

TEST_F(ShopScreenTest, TakesACodeAndSaysWhatItGave) {
  GoOnline();
  Open("Shop");
  ScrollTo(0);
  Type("x");
  ASSERT_TRUE(Tap("Submit"));
  EXPECT_TRUE(HasText("لطفاً یک کد وارد کنید."));
  auto redeem = [&](const char* result) {
    Gives("RedeemPromoCode", result);
    EXPECT_TRUE(Tap("PromoCode/Code"));
    Type(" GIFT ");
    EXPECT_TRUE(Tap("Submit"));
    Settle();
    Advance(0.4);
  };
  redeem(R"({"Status":"Success","CoinsAdded":1000,"CashAdded":2})");
  EXPECT_EQ(called.back(), R"(RedeemPromoCode {"Code":"GIFT"})");
  EXPECT_TRUE(HasText("دریافت شد! ۱٬۰۰۰ سکه و ۲ اسکناس."));
  auto& field = *Scenes::Root().GetInChildren<PromoCodePanel>()->codeInputField;
  EXPECT_EQ(field.Text(), "");
  field.SetText("FIRST");
  ASSERT_TRUE(Tap("Submit"));
  field.SetText("SECOND");  // written while the first is looked up
  Settle();
  EXPECT_EQ(field.Text(), "SECOND");
  field.SetText("");
  redeem(R"({"Status":"Success"})");
  EXPECT_TRUE(IsVisible("Invalid"));
  Advance(3);
  EXPECT_FALSE(IsVisible("Invalid"));
  redeem(R"({"Status":"Error","Message":"<b>نه</b>"})");
  EXPECT_TRUE(HasText("<b>نه</b>"));
  EXPECT_TRUE(IsVisible("Invalid"));
}

TEST_F(ShopScreenTest, TheCodeStaysAboveTheKeyboard) {
  Scenes::Kept().Add<UltimateKeyboardOffset>();
  GoOnline();
  Open("Shop");
  ScrollTo(0);
  OnScreenKeyboard::SimulateHeight(700);
  ASSERT_TRUE(Tap("PromoCode/Code"));
  Advance(1);
  const Node& code = *Find("PromoCode/Code");
  EXPECT_GT(code.LocalToWorld({0, code.LocalRect().y}).y, 700);
  Type("SPRING");
  ASSERT_TRUE(Tap("PromoCode/Submit"));
  EXPECT_TRUE(HasText("در حال بررسی..."));
}

TEST_F(ShopScreenTest, ABoughtSkinLiesOnTheTableAfterARestartToo) {
  content["FlexData.Client"] = ParseJsonObject(R"({"Resource":{"Coin":11900,"Cash":3}})");
  GoOnline();
  Open("Skins");
  // 100 coins are missing: paid in cash, then the skin is bought without a second tap.
  Gives("ExchangeCashForCoin", R"({"Status":"Success"})", R"({"Resource":{"Coin":12500,"Cash":2}})");
  Gives(
      "BuySkin", R"({"Status":"Success"})",
      R"({"Resource":{"Coin":500},"Inventory":{"SelectedSkin":"Skin_02","OwnedSkins":"[Skin_01][Skin_02]"}})");
  PayWithCash("Skin_02/BuyButton");
  Settle();
  Settle();
  EXPECT_THAT(called,
              ElementsAre(R"(ExchangeCashForCoin {"CashToSpend":1})", R"(BuySkin {"SkinName":"Skin_02"})"));
  EXPECT_TRUE(IsVisible("Skin_02/Chosen"));
  EXPECT_TRUE(IsVisible("Skin_01/ChooseButton"));
  auto& cards = CardSpriteData::I();
  EXPECT_EQ(cards.Back(), CardSpriteData::Of("Skin_02", {}));

  cards.SetSkin("Skin_01");  // as a new run begins
  SkinManager::ShowOnTable();
  EXPECT_EQ(cards.Back(), CardSpriteData::Of("Skin_02", {}));
  for (auto name : {"../Skin_03", "Skin_03/..", "", "Skin_99"}) {
    cards.SetSkin(name);
    EXPECT_EQ(cards.Back(), CardSpriteData::Of("Skin_01", {})) << name;
  }
  PushClient(R"({"Inventory":{"OwnedSkins":"[Skin_10]"}})");
  Settle();
  EXPECT_FALSE(SkinManager::HasSkin("Skin_1"));
}

TEST_F(ShopScreenTest, ASkinThatIsChosenLateLiesOnTheTableToo) {
  content["FlexData.Client"] =
      ParseJsonObject(R"({"Inventory":{"SelectedSkin":"Skin_01","OwnedSkins":"[Skin_01][Skin_02]"}})");
  GoOnline();
  Open("Skins");
  Gives("SelectSkin", R"({"Status":"Success"})");
  isSlow = true;
  Tap("Skin_02/ChooseButton");
  Settle();
  Advance(10);
  EXPECT_TRUE(IsVisible("Skin_02/ChooseButton"));
  PushClient(R"({"Inventory":{"SelectedSkin":"Skin_02"}})");
  SendLate();
  EXPECT_TRUE(IsVisible("Skin_02/Chosen"));
  EXPECT_EQ(CardSpriteData::I().Back(), CardSpriteData::Of("Skin_02", {}));
}

TEST_F(ShopScreenTest, ASkinWhoseAnswerIsLostIsNotSoldTwice) {
  content["FlexData.Client"] = ParseJsonObject(R"({"Resource":{"Coin":12000,"Cash":30}})");
  GoOnline();
  Open("Skins");
  procedures["BuySkin"] = [this]() -> std::optional<std::string> {
    PushClient(R"({"Resource":{"Coin":0},"Inventory":{"SelectedSkin":"Skin_02","OwnedSkins":"[Skin_02]"}})");
    return std::nullopt;
  };
  ASSERT_TRUE(Tap("Skin_02/BuyButton"));
  Settle();
  EXPECT_FALSE(IsVisible("Skin_02/Chosen"));
  Advance(91);
  EXPECT_TRUE(IsVisible("Skin_02/Chosen"));
  EXPECT_EQ(CardSpriteData::I().Back(), CardSpriteData::Of("Skin_02", {}));
}

TEST_F(ShopScreenTest, ASkinCanSoonBeChosenAgainWhenTheAnswerIsLost) {
  content["FlexData.Client"] = ParseJsonObject(R"({"Inventory":{"OwnedSkins":"[Skin_01][Skin_03]"}})");
  GoOnline();
  Open("Skins");
  IsSilent("SelectSkin");
  ASSERT_TRUE(Tap("Skin_03/ChooseButton"));
  Advance(11);
  Gives("SelectSkin", R"({"Status":"Success"})", R"({"Inventory":{"SelectedSkin":"Skin_03"}})");
  ASSERT_TRUE(Tap("Skin_03/ChooseButton"));
  Settle();
  EXPECT_TRUE(IsVisible("Skin_03/Chosen"));
}

TEST_F(ShopScreenTest, ASkinIsPaidForOnceWhileAnotherIsChosen) {
  content["FlexData.Client"] = ParseJsonObject(
      R"({"Resource":{"Coin":11900,"Cash":30},"Inventory":{"OwnedSkins":"[Skin_01][Skin_03]"}})");
  GoOnline();
  Open("Skins");
  IsSilent("ExchangeCashForCoin");
  Gives("SelectSkin", R"({"Status":"Success"})", R"({"Inventory":{"SelectedSkin":"Skin_03"}})");
  PayWithCash("Skin_02/BuyButton");
  Advance(0.5);
  ASSERT_TRUE(Tap("Skin_03/ChooseButton"));
  Settle();
  ASSERT_TRUE(IsVisible("Skin_03/Chosen"));
  Tap("Skin_02/BuyButton");
  Advance(0.5);
  EXPECT_FALSE(IsVisible("PayWithCash"));
}

TEST_F(ShopScreenTest, AsksForStarsAfterWins) {
  auto asks = [&](int wins, int rated = -1) {
    content["FlexData.Profile"] = JsonObject{{"Stats", JsonObject{{"TotalWins", wins}}}};
    if (rated > 0) content["RateStars"] = rated;
    if (QuarnServer::IsOnline())
      LogInAgain();
    else
      GoOnline();
    Open("Rate");
    Advance(2);
    return IsVisible("RatePanel");
  };
  EXPECT_FALSE(asks(0));
  ASSERT_TRUE(asks(1));
  ASSERT_TRUE(Tap("DismissRate"));
  Advance(0.5);
  EXPECT_FALSE(asks(2));
  ASSERT_TRUE(asks(3));
  ASSERT_TRUE(Tap("DismissRate"));
  Advance(0.5);
  EXPECT_FALSE(asks(8));
  ASSERT_TRUE(asks(9));
  EXPECT_TRUE(Tap("SubmitRate"));
  EXPECT_TRUE(stand.Inputs("SetRateScore").empty());
  ASSERT_TRUE(Tap("Star4"));
  ASSERT_TRUE(Tap("SubmitRate"));
  Settle();
  EXPECT_THAT(stand.Inputs("SetRateScore"), ElementsAre(R"({"stars":4})"));
  EXPECT_TRUE(IsVisible("RateThanks"));
  EXPECT_TRUE(HandedOver().empty());
  EXPECT_FALSE(asks(100, 4));
}

}  // namespace
}  // namespace economy
