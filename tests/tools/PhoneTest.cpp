// An account that is kept under a phone number outlives its device.
#include "tests/support/Puppet.h"

namespace {

using namespace platform;
using testing::HasSubstr, testing::Not;

#define DO(app, order) ASSERT_NE((app).Do(order), "") << order << (app).Do("tree")

void OpenPhone(Puppet& app) {
  DO(app, "scene Menu");
  DO(app, "see DailyRewardPanel");
  DO(app, "live 0.8");
  DO(app, "tap DailyRewardPanel/CloseButton");
  DO(app, "live 0.5");
  DO(app, "tap Settings");
  DO(app, "live 0.5");
  DO(app, "tap PhoneAccount");
  DO(app, "live 0.5");
}

void Bind(Puppet& app, const ServerProgram& server, const char* number) {
  OpenPhone(app);
  DO(app, "tap Choice/Primary");
  DO(app, "live 0.5");
  DO(app, "tap RegisterIntro/Primary");
  DO(app, "see RegisterWaiting");
  DO(app, "live 1");
  ASSERT_THAT(server.Tell(std::string("sms ") + number), HasSubstr("Done"));
  DO(app, "miss RegisterWaiting");
  EXPECT_NE(app.Do("text PhoneAccount").find(number), std::string::npos);
}

TEST(PhoneTest, ALostDevicesAccountIsFoundAgain) {
  ServerProgram server;
  TempFolder data;
  auto open = [&](const char* name) { return std::make_unique<Puppet>(server, data.path / name); };
  for (const char* name : {"first", "second"}) Bind(*open(name), server, "09121111111");

  // A new device: its own account is another one.
  auto device = open("new");
  OpenPhone(*device);
  DO(*device, "tap Choice/Secondary");
  DO(*device, "live 0.5");
  DO(*device, "tap Intro/Primary");
  DO(*device, "see Waiting");
  DO(*device, "live 1");
  EXPECT_THAT(server.Tell("sms 09121111111 123456789012345"), Not(HasSubstr("Done")));
  ASSERT_THAT(server.Tell("sms 09121111111"), HasSubstr("Done"));
  DO(*device, "see AccountsScroll");
  DO(*device, "live 0.5");
  DO(*device, "tap AccountsScroll/Account");
  DO(*device, "live 0.5");
  DO(*device, "tap Confirm/Primary");
  DO(*device, "scene LoginScene");
  OpenPhone(*device);
  DO(*device, "see UnlinkConfirm");
  DO(*device, "tap UnlinkConfirm/Primary");
  DO(*device, "see UnlinkDone");
}

}  // namespace
