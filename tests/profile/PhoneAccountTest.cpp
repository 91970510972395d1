#include "platform/MainThread.h"
#include "platform/device/Device.h"
#include "platform/net/Sockets.h"
#include "platform/ui/Theme.h"
#include "profile/AccountLoginRecoveryUI.h"
#include "profile/PhoneRecoveryBridge.h"
#include "tests/economy/EconomyTest.h"

namespace profile {
namespace {

using namespace platform::Headless;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::SizeIs;

// The game server's web side, which answers as the test says.
class PhoneAccountTest : public economy::EconomyTest {
 protected:
  PhoneAccountTest() {
    WebAnswers("generate-recovery-sms-text",
               R"({"client_token":"ct 1","destination":"+983000","sms_text":"کد: 123456789012345"})");
    WebAnswers("recovery-get-access-token", R"({"state":"pending"})");
  }
  void SetUp() override {
    QuarnConfig::Use(
        QuarnConfig{.ServerAddress = "ws://127.0.0.1", .ServiceName = "Dovi", .Port = web.Port()});
    Node& node = Scenes::Root().AddChild("Accounts");
    client = node.Add<AccountRecoveryClient>();
    bridge = node.Add<PhoneRecoveryBridge>();
    node.SetActive(true);
    client->Failed.Add(Bind(stand, [this](const std::string& text) { heard.push_back(text); }));
    client->AccountsReceived.Add(Bind(
        stand, [this](const std::vector<AccountRecoveryClient::AccountRef>& found) { accounts = found; }));
    bridge->OnChangeBindStatus.Add(Bind(
        stand, [this](bool bound, const std::string& phone) { heard.push_back(bound ? phone : "free"); }));
  }
  // "" fails, "-" never comes.
  void WebAnswers(const std::string& endpoint, const std::string& answer) { answers[endpoint] = answer; }
  void Serve(const WebRequest& request) {
    std::string target = request.target.substr(request.target.rfind('/') + 1);
    asked.push_back(target);
    std::string answer = answers[target.substr(0, target.find('?'))];
    if (answer != "-") request.answer(answer.empty() ? 500 : 200, "application/json", answer);
  }
  bool Asks(size_t times) {
    return WaitFor([&] { return asked.size() >= times; });
  }
  // One poll with that answer. It comes a while after the last answer was heard, however long that took.
  void Poll(const std::string& answer) {
    WebAnswers("recovery-get-access-token", answer);
    size_t before = asked.size();
    EXPECT_TRUE(WaitFor([&] { return Advance(0.1), asked.size() > before; }));
  }

  std::map<std::string, std::string> answers;
  std::vector<std::string> asked, heard;
  std::vector<AccountRecoveryClient::AccountRef> accounts;
  Ref<AccountRecoveryClient> client;
  Ref<PhoneRecoveryBridge> bridge;
  Listener web{{.longestOfStrangers = 1 << 20, .mostUnsent = 1 << 20},
               [](auto) {},
               [this](WebRequest request) { MainThread::Post([this, request] { Serve(request); }); }};
};

TEST_F(PhoneAccountTest, FindsTheAccountsOfAProvedNumber) {
  WebAnswers("recovery-list-accounts", R"({"accounts":[{"id":"a","loginToken":"ta","trophy":-4,"xp":300},7,
      {"id":"b","loginToken":"tb","trophy":90,"level":0,"nickName":" "},{"id":"a","loginToken":"tc"},{"id":"d"}]})");
  client->Begin();
  ASSERT_TRUE(Asks(1));
  ASSERT_TRUE(WaitFor([] { return !HandedOver().empty(); }));
  EXPECT_THAT(HandedOver().back(), HasSubstr("sms +983000 "));
  EXPECT_THAT(HandedOver().back(), HasSubstr("123456789012345"));
  for (const char* answer : {"", "", R"({"state":null})", "", "[]"})
    Poll(answer);  // never three lost in a row
  EXPECT_TRUE(client->IsPending());
  EXPECT_EQ(asked.back(), "recovery-get-access-token?client_token=ct%201");
  Poll(R"({"state":"verify","access_token":"at"})");
  ASSERT_TRUE(WaitFor([&] { return !accounts.empty(); }));
  ASSERT_THAT(accounts, SizeIs(2));
  EXPECT_EQ(accounts[0]->Id + accounts[0]->Name, "bبازیکن");
  EXPECT_EQ(accounts[0]->Level, 1);
  EXPECT_EQ(accounts[1]->Trophy, 0);
  EXPECT_EQ(accounts[1]->Level, 3);

  EXPECT_EQ(client->TryGetLoginToken(accounts[1]), "ta");
  EXPECT_EQ(client->TryGetLoginToken(std::make_shared<AccountRecoveryClient::Account>(*accounts[1])), "");
  Advance(600);
  EXPECT_EQ(client->TryGetLoginToken(accounts[1]), "");
  EXPECT_TRUE(heard.empty());
}

TEST_F(PhoneAccountTest, SaysWhyNoAccountWasFound) {
  client->Begin();
  ASSERT_TRUE(WaitFor([] { return !HandedOver().empty(); }));
  for (int i = 0; i < 3; ++i) Poll("");
  ASSERT_TRUE(WaitFor([&] { return !heard.empty(); }));
  ASSERT_THAT(heard, ElementsAre("ارتباط با سرور قطع شد. دوباره تلاش کن."));
  WebAnswers("generate-recovery-sms-text",
             R"({"client_token":"c","destination":"+983000","sms_text":"کد: 12345678901234"})");
  client->Begin();
  ASSERT_TRUE(WaitFor([&] { return heard.size() == 2; }));
  EXPECT_THAT(heard.back(), HasSubstr("برنامه پیامک باز نشد"));
  client->Begin();
  ASSERT_TRUE(Asks(asked.size() + 1));
  client->Cancel();  // nothing more is heard of this one
  client->Begin();
  ASSERT_TRUE(WaitFor([&] { return heard.size() > 2; }));
  EXPECT_THAT(heard, SizeIs(3));
  EXPECT_EQ(AccountRecoveryClient::ExtractCode("1234 ۱۲۳۴۵۶۷۸۹۰۱۲۳۴۵۶"), "۱۲۳۴۵۶۷۸۹۰۱۲۳۴۵");
}

TEST_F(PhoneAccountTest, PagesEndWithTheirTime) {
  WebAnswers("recovery-list-accounts", R"({"accounts":[{"id":"a","loginToken":"ta"}]})");
  Node& screen = Scenes::Root().AddChild("Screen").Stretch();
  PhoneAccounts(screen, Column(screen));
  screen.SetActive(true);
  Advance(0);
  auto& pages = *AccountLoginRecoveryUI::Instance;
  pages.OpenSettings();
  for (const char* button : {"Choice/Secondary", "Intro/Primary"}) {
    Advance(0.5);
    ASSERT_TRUE(Tap(button));
  }
  Button& again = *pages.ui->FindPage("Waiting")->Primary;
  ASSERT_TRUE(Asks(1));
  Advance(59);
  EXPECT_FALSE(again.IsInteractable());
  Advance(1.5);
  EXPECT_TRUE(again.IsInteractable());

  Poll(R"({"state":"verify","access_token":"at"})");
  ASSERT_TRUE(WaitFor([] { return IsVisible("Accounts"); }));
  Advance(0.5);
  ASSERT_TRUE(Tap("Account"));
  Advance(0.5);
  EXPECT_THAT(TextOf("Confirm/Message"), HasSubstr("دیگر پیدا نمی‌شود"))
      << "the present one has no number";
  ASSERT_TRUE(Tap("Confirm/Secondary"));
  Advance(600);
  EXPECT_TRUE(HasText(
      "مهلت انتخاب حساب تمام شد. دوباره شماره‌ات را تأیید کن."));
  Press(Key::Escape);
  Advance(0.5);
  EXPECT_FALSE(AccountLoginRecoveryUI::IsOpen());
  EXPECT_FALSE(IsVisible("Error"));
}

TEST_F(PhoneAccountTest, AMessageThatNoProgramTakesIsShownToBeCopied) {
  struct NoProgram : SmsComposer {
    bool Start(const std::string&, const std::string&) override { return false; }
  };
  Device::I().sms = std::make_unique<NoProgram>();
  Node& screen = Scenes::Root().AddChild("Screen").Stretch();
  PhoneAccounts(screen, Column(screen));
  screen.SetActive(true);
  Advance(0);
  for (bool isRecovery : {true, false}) {
    SCOPED_TRACE(isRecovery);
    AccountLoginRecoveryUI::Instance->OpenSettings();
    for (std::string button : {isRecovery ? "Choice/Secondary" : "Choice/Primary",
                               isRecovery ? "Intro/Primary" : "RegisterIntro/Primary"}) {
      Advance(0.5);
      ASSERT_TRUE(Tap(button));
    }
    ASSERT_TRUE(WaitFor([] { return Advance(0.1), IsVisible("UnsentMessage"); }));
    EXPECT_TRUE(HasText("+983000"));
    EXPECT_TRUE(HasText("123456789012345"));
    Advance(0.5);
    ASSERT_TRUE(Tap("CopyMessage"));
    EXPECT_THAT(Device::I().clipboard->Text(), testing::MatchesRegex("\\+983000\n.*123456789012345"));
    Press(Key::Escape);
    Advance(0.5);
  }
  AccountLoginRecoveryUI::Instance->OpenSettings();
  AccountLoginRecoveryUI::Instance->client->Unsent("+983000", "late");  // who waited for it has gone back
  EXPECT_TRUE(IsVisible("Choice"));
}

TEST_F(PhoneAccountTest, BindsANumberThoughAPollHangs) {
  WebAnswers("recovery-get-access-token", "-");
  bridge->RecoveryAccount();
  ASSERT_TRUE(Asks(2));
  EXPECT_THAT(asked[0], HasSubstr("generate-recovery-sms-text?device_id="));
  Advance(9);
  EXPECT_THAT(asked, SizeIs(2));
  bridge->OnFocus(true);  // back from writing the message
  ASSERT_TRUE(Asks(3));
  bridge->RecoveryAccount();
  ASSERT_TRUE(Asks(5));
  EXPECT_TRUE(PhoneRecoveryBridge::IsRecoveryActive());

  WebAnswers("recovery-get-access-token", R"({"state":"verify","access_token":"at"})");
  WebAnswers("recovery-bind-account", R"({"phone":"09120000000"})");
  bridge->OnFocus(true);
  ASSERT_TRUE(WaitFor([&] { return !heard.empty(); }));
  EXPECT_THAT(heard, ElementsAre("09120000000"));
  EXPECT_FALSE(PhoneRecoveryBridge::IsRecoveryActive());

  // Or it goes over to the best account of that number.
  std::string log;
  bridge->OnLog.Add(Bind(stand, [&](const std::string& line) { log += line; }));
  bridge->isLoginRecovery = true;
  WebAnswers(
      "recovery-list-accounts",
      R"({"accounts":[{"id":"a","loginToken":"ta","trophy":4},{"id":"b","loginToken":"tb","trophy":9}]})");
  bridge->Init(Bind(stand, [this] { heard.push_back("write"); }),
               Bind(stand, [this] { heard.push_back("log in with " + QuarnServer::LoginToken()); }),
               Bind(stand, [this] { heard.push_back("ask"); }));
  bridge->RecoveryAccount();
  ASSERT_TRUE(WaitFor([&] { return heard.size() == 4; }));
  EXPECT_THAT(heard, ElementsAre("09120000000", "write", "ask", "log in with tb"));
  EXPECT_THAT(log, HasSubstr("A recoverable account was found."));
  for (const char* secret : {"ct 1", "tb", "+983000", "12345"})
    EXPECT_EQ(log.find(secret), std::string::npos) << secret;

  bool isFree = true;
  bridge->UnBindAccount(Bind(stand, [&](bool done) { isFree = done; }));  // offline
  EXPECT_FALSE(isFree);
}

}  // namespace
}  // namespace profile
