// The program itself, as ./run starts it without a display.
#include <gmock/gmock.h>

#include "platform/device/Files.h"
#include "tests/platform/device/TempFolder.h"
#include "tests/support/Program.h"

namespace {

using namespace platform;

TEST(ProgramTest, TellsInOneLineWhatItReached) {
  struct Case {
    std::vector<std::string> arguments;
    int code;
    const char* line;
    bool hasPicture;
  };
  for (const Case& one :
       {Case{{"--until", "LoginScene"}, 0, "LoginScene reached in .* s.\n", true},
        Case{{"--until", "Nowhere", "--timeout", "0.5"},
             1,
             "Nowhere did not come within .* s. The app is at LoginScene, .*\n",
             false},
        Case{{}, 2, ".*needs --until.*\n", false},
        Case{{"--until", "LoginScene"}, 1, "This player.s game is already open.*\n", false}}) {
    SCOPED_TRACE(one.line);
    TempFolder folder;
    auto player = folder.path / "player", picture = folder.path / "shot.png";
    std::vector<std::string> command = {Program::File("dovi"),
                                        "--headless",
                                        "--server",
                                        "ws://127.0.0.1:1",
                                        "--data",
                                        player,
                                        "--shot",
                                        picture};
    command.insert(command.end(), one.arguments.begin(), one.arguments.end());
    std::filesystem::create_directories(player);
    if (std::string(one.line).starts_with("This")) ASSERT_TRUE(Files::Occupy(player));
    auto ended = Program::Run(command);
    EXPECT_EQ(ended.code, one.code);
    EXPECT_THAT(ended.output, testing::MatchesRegex(one.line));
    if (one.code < 2) EXPECT_EQ(std::ranges::count(ended.output, '\n'), 1);
    EXPECT_EQ(std::filesystem::exists(picture), one.hasPicture);
  }
}

}  // namespace
