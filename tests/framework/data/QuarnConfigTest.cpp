#include "framework/data/QuarnConfig.h"

#include <gtest/gtest.h>

#include "platform/Log.h"
#include "platform/device/Files.h"

using namespace framework;

namespace {

TEST(QuarnConfig, NoServerIsBuiltIn) {
  auto file = std::filesystem::path(testing::TempDir()) / "QuarnConfig.json";
  std::filesystem::remove(file);
  EXPECT_FALSE(QuarnConfig::Read(file));
  Files::Replace(file, "{broken");
  Log::SetConsole(false);
  EXPECT_FALSE(QuarnConfig::Read(file));
  Log::SetConsole(true);
  Files::Replace(file, R"({"ServerAddress":"ws://127.0.0.1","Port":8090,"Version":1.25})");
  auto config = QuarnConfig::Read(file);
  ASSERT_TRUE(config);
  EXPECT_EQ(config->ServerAddress, "ws://127.0.0.1");
  EXPECT_EQ(config->Port, 8090);
  EXPECT_EQ(config->Version, 1.25);
  EXPECT_EQ(config->ApiKey, "");
  std::filesystem::remove(file);
}

}  // namespace
