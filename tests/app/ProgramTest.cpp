// The program itself, as ./run starts it without a display.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <cstdlib>

#include "platform/device/Files.h"
#include "tests/platform/device/TempFolder.h"

namespace {

using namespace platform;

TEST(ProgramTest, TellsInOneLineWhatItReached) {
  struct Case {
    const char* arguments;
    int code;
    const char* line;
    bool hasPicture;
  };
  for (const Case& one : {Case{"--until LoginScene", 0, "LoginScene reached in .* s.\n", true},
                          Case{"--until Nowhere --timeout 0.5", 1,
                               "Nowhere did not come within .* s. The app is at LoginScene, .*\n", false},
                          Case{"", 2, ".*needs --until.*\n", false},
                          Case{"--until LoginScene ", 1, "This player.s game is already open.*\n", false}}) {
    SCOPED_TRACE(one.arguments);
    TempFolder folder;
    auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "dovi";
    auto picture = folder.path / "shot.png", output = folder.path / "output";
    std::string command = program.string() + " --headless --server ws://127.0.0.1:1 --data " +
                          (folder.path / "player").string() + " --shot " + picture.string() + " " +
                          one.arguments + " >" + output.string() + " 2>&1";
    std::filesystem::create_directories(folder.path / "player");
    if (std::string(one.line).starts_with("This")) ASSERT_TRUE(Files::Occupy(folder.path / "player"));
    int status = std::system(command.c_str());
    EXPECT_EQ(WEXITSTATUS(status), one.code);
    std::string told = Files::Read(output).value_or("");
    EXPECT_THAT(told, testing::MatchesRegex(one.line));
    if (one.code < 2) EXPECT_EQ(std::ranges::count(told, '\n'), 1);
    EXPECT_EQ(std::filesystem::exists(picture), one.hasPicture);
  }
}

}  // namespace
