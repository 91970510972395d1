// Who may write in the chats at all.
#include "profile/ChatPhoneAccess.h"
#include "tests/economy/EconomyTest.h"
#include "ui_kit/Say.h"

namespace profile {
namespace {

using namespace platform::Headless;

class ChatPhoneAccessTest : public economy::EconomyTest {
 protected:
  void SetUp() override {
    HasEntity("Settings", "ChatAccess");
    ChatPhoneAccess::Bootstrap();
    GoOnline();
  }
};

TEST_F(ChatPhoneAccessTest, AsksForAPhoneNumberOnlyWhenTheServerSaysSo) {
  int asked = 0;
  ChatPhoneAccess::RegistrationRequested().Add(Bind(stand, [&] { ++asked; }));
  struct Case {
    const char* answer;
    bool ready, canSend;
    int asked;
  };
  for (auto [answer, ready, canSend, times] :
       {Case{R"({"require_verified_phone":true,"has_verified_phone":true})", true, true, 0},
        Case{R"({"require_verified_phone":true})", false, false, 0}, Case{"FAILED", false, false, 0},
        Case{R"({"require_verified_phone":true,"has_verified_phone":false})", true, false, 1}}) {
    Gives("Get", answer);
    ChatPhoneAccess::Refresh();
    Advance(0.6);
    Settle();
    EXPECT_EQ(ChatPhoneAccess::IsReady(), ready) << answer;
    EXPECT_EQ(ChatPhoneAccess::RequestSendPermission(), canSend) << answer;
    EXPECT_EQ(asked, times) << answer;
  }
}

TEST_F(ChatPhoneAccessTest, AsksAgainWhenTheServerIsSilent) {
  IsSilent("Get");
  ChatPhoneAccess::Refresh();
  auto queries = [&] { return std::ranges::count(called, std::string("Get")); };
  called.clear();
  Advance(0.6);
  Settle();
  EXPECT_EQ(queries(), 1);
  ui_kit::SayLayout(Scenes::Root());
  EXPECT_FALSE(ChatPhoneAccess::RequestSendPermission());
  Advance(0.1);
  EXPECT_TRUE(HasText("در حال بررسی مجوز ارسال پیام؛ لطفاً دوباره تلاش کنید."));
  Advance(13.9);  // 10 seconds of patience and 5 of rest
  Settle();
  EXPECT_EQ(queries(), 1);
  Advance(2);
  Settle();
  EXPECT_EQ(queries(), 2);
}

}  // namespace
}  // namespace profile
