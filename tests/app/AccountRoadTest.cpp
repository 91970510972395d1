// A device is lost, and its account found again by a message from the phone.
#include <fmt/format.h>

#include "tests/app/AppTest.h"
#include "tests/support/ServerProgram.h"

namespace app {
namespace {

class AccountRoadTest : public AppTest {
 protected:
  AccountRoadTest() { UseServer("ws://127.0.0.1:" + std::to_string(program.port)); }

  static void Press(std::initializer_list<const char*> buttons) {
    for (const char* button : buttons) {
      ASSERT_TRUE(Shows(button)) << button;
      Advance(0.5);
      ASSERT_TRUE(Tap(button)) << button;
      Live(0.5);
    }
  }
  void MessageArrives() {
    ++messages;
    ASSERT_TRUE(WaitFor([&] { return HandedOver().size() == messages; }));
    program.Tell("sms 09121234567");
    Live(6);  // until it is asked about
  }
  static bool ShowsNumber() {
    return WaitFor([] { return TextOf("PhoneAccount").find("09121234567") != std::string::npos; });
  }

  ServerProgram program;
  size_t messages = 0;  // that the app has prepared
};

TEST_F(AccountRoadTest, AnAccountIsFoundAgainByItsNumber) {
  GoToMenu();
  CloseThePresent();
  std::string mine = QuarnServer::AccountId();
  Press({"Settings", "PhoneAccount", "Choice/Primary", "RegisterIntro/Primary"});
  MessageArrives();
  ASSERT_TRUE(ShowsNumber());

  QuarnServer::SetLoginToken("");  // a new device
  GoToMenu();
  CloseThePresent();
  ASSERT_NE(QuarnServer::AccountId(), mine);
  Press({"Settings", "PhoneAccount", "Choice/Secondary", "Intro/Primary"});
  EXPECT_TRUE(IsVisible("Waiting"));
  MessageArrives();
  Press({"Accounts/Account", "Confirm/Secondary", "Accounts/Account", "Confirm/Primary"});
  ASSERT_TRUE(Comes("Menu"));
  CloseThePresent();
  EXPECT_EQ(QuarnServer::AccountId(), mine);

  // Nothing is lost when the server doesn't know the device's token any more.
  QuarnServer::SetLoginToken("forgotten");
  Start();
  Press(
      {"RetryUnknown", "NewPlayer", "KeepAccount", "Recover", "Intro/Secondary", "Recover", "Intro/Primary"});
  EXPECT_EQ(QuarnServer::LoginToken(), "forgotten");
  MessageArrives();
  Press({"Accounts/Account", "Confirm/Primary"});
  ASSERT_TRUE(Comes("Menu"));
  CloseThePresent();
  EXPECT_EQ(QuarnServer::AccountId(), mine);

  Press({"Settings"});
  ASSERT_TRUE(ShowsNumber());
  Press({"PhoneAccount", "UnlinkConfirm/Primary", "UnlinkDone/Primary"});
  EXPECT_EQ(TextOf("PhoneAccount"), "ثبت شماره");
  EXPECT_FALSE(Logged("09121234567"));

  QuarnServer::SetLoginToken("forgotten");
  Start();
  Press({"NewPlayer", "BeginAnew"});
  ASSERT_TRUE(Comes("Menu"));
  CloseThePresent();
  EXPECT_NE(QuarnServer::AccountId(), mine);
}

}  // namespace
}  // namespace app
