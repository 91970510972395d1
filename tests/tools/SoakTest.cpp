// A short evening of matches between real programs, and what the server wrote down of them lived through
// again. The long forms are tools/soak and tools/replay themselves.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <sstream>

#include "tests/platform/device/TempFolder.h"

namespace {

using testing::AllOf;
using testing::HasSubstr;

struct Ended {
  int code = -1;
  std::string output;
};

Ended RunTool(const std::string& command) {
  std::filesystem::path folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  Ended ended;
  FILE* pipe = popen((folder / command).c_str(), "r");
  char buffer[4096];
  while (size_t count = std::fread(buffer, 1, sizeof buffer, pipe)) ended.output.append(buffer, count);
  int status = pclose(pipe);
  ended.code = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
  return ended;
}

TEST(SoakTest, MatchesEndTheSameForAllAndCanBeLivedThroughAgain) {
  platform::TempFolder folder;
  Ended soak = RunTool("soak --matches 3 --seed 12 --short --speed 20 --jobs 3 --no-return --logs " +
                       folder.path.string());
  ASSERT_EQ(soak.code, 0) << soak.output;
  EXPECT_THAT(soak.output, HasSubstr("Out of step: 0. Failed: 0."));

  std::string logs = folder.path.string() + "/*/matches/*.log";
  Ended replay = RunTool("replay " + logs + " --runs 60");
  EXPECT_EQ(replay.code, 0) << replay.output;
  EXPECT_THAT(replay.output, AllOf(HasSubstr("60 runs over 3 matches"), HasSubstr(" 0 differences")));

  // A difference would be seen: the same match with other cards.
  std::ifstream whole(folder.path / "12" / "matches" / "m-0001.log");
  std::stringstream text;
  text << whole.rdbuf();
  std::string changed = text.str();
  const std::string seed = "2253656564223a";  // "Seed":
  size_t digit = changed.find(seed);
  ASSERT_NE(digit, std::string::npos);
  char& last = changed[digit + seed.size() + 1];  // of the first digit's two
  last = last == '1' ? '2' : '1';
  std::ofstream(folder.path / "changed.log") << changed;
  replay = RunTool("replay " + (folder.path / "changed.log").string());
  EXPECT_EQ(replay.code, 1) << replay.output;
}

// A few of the many trips that the tool makes: what was paid is credited once, and every coin is accounted
// for.
TEST(SoakTest, ShoppersAndServerAgreeToTheCoin) {
  Ended soak = RunTool("soak --purchases 3 --seed 42 --speed 15 --jobs 3");
  EXPECT_EQ(soak.code, 0) << soak.output;
  EXPECT_THAT(soak.output, HasSubstr("Differences: 0."));
}

TEST(SoakTest, SharedWorldsAreWhatTheirOwnersLastSet) {
  Ended soak = RunTool("soak --worlds 8 --seed 20 --jobs 2");
  EXPECT_EQ(soak.code, 0) << soak.output;
  EXPECT_THAT(soak.output, HasSubstr("Differences: 0."));
}

// Three of the ways in which answers go wrong, each for the first things that a visitor asks.
TEST(SoakTest, NobodyIsLeftWaitingForAnAnswer) {
  Ended soak = RunTool("soak --answers 3 --seed 4 --short --jobs 3");
  EXPECT_EQ(soak.code, 0) << soak.output;
  EXPECT_THAT(soak.output, HasSubstr("while 45 answers went wrong"));
}

// A sample of all pages with all that can happen elsewhere while one of them is open.
TEST(SoakTest, PagesShowWhatIsSoNow) {
  Ended soak = RunTool("soak --company 24 --seed 18 --jobs 3");
  EXPECT_EQ(soak.code, 0) << soak.output;
  EXPECT_THAT(soak.output, HasSubstr("24 pages lay open"));
}

}  // namespace
