// The base of tests that drive the app as a player does: each begins as at a first start.
//
//   using namespace platform::Headless;
//   class LoginTest : public TestHost {};
//   TEST_F(LoginTest, ...) { Tap("SendButton"); Advance(1); EXPECT_EQ(TextOf("Status"), "..."); }
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/ui/Headless.h"

class TestHost : public testing::Test {
 protected:
  TestHost() { platform::Headless::Reset(); }
  // While the test's own members still live: last callbacks may reach them.
  void TearDown() override { platform::Frame::Reset(); }
};
