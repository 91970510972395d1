// A short evening of matches between real programs, and what the server wrote down of them lived through
// again. The long forms are tools/soak and tools/replay themselves.
#include <gmock/gmock.h>

#include "platform/device/Files.h"
#include "tests/platform/device/TempFolder.h"
#include "tests/support/Program.h"

namespace {

using namespace platform;
using testing::AllOf;
using testing::HasSubstr;

Program::Ended RunTool(const char* tool, std::vector<std::string> arguments) {
  arguments.insert(arguments.begin(), Program::File(tool));
  return Program::Run(std::move(arguments));
}

void Soak(std::vector<std::string> arguments, const char* told) {
  auto soak = RunTool("soak", std::move(arguments));
  EXPECT_EQ(soak.code, 0) << soak.output;
  EXPECT_THAT(soak.output, HasSubstr(told));
}

TEST(SoakTest, MatchesEndTheSameForAllAndCanBeLivedThroughAgain) {
  TempFolder folder;
  Soak({"--matches", "3", "--seed", "12", "--short", "--speed", "20", "--jobs", "3", "--logs", folder.path},
       "3 matches");
  std::vector<std::string> replay = {"--runs", "60"};
  for (const char* seed : {"12", "13", "14"}) replay.push_back(folder.path / seed / "matches/m-0001.log");
  auto replayed = RunTool("replay", replay);
  EXPECT_EQ(replayed.code, 0) << replayed.output;
  EXPECT_THAT(replayed.output, AllOf(HasSubstr("60 runs over 3 matches"), HasSubstr(" 0 differences")));

  // A difference would be seen: the same match with other cards.
  std::string changed = Files::Read(replay[2]).value();
  const std::string seed = "2253656564223a";  // "Seed":
  size_t digit = changed.find(seed);
  ASSERT_NE(digit, std::string::npos);
  char& last = changed[digit + seed.size() + 1];  // of the first digit's two
  last = last == '1' ? '2' : '1';
  Files::Replace(folder.path / "changed.log", changed);
  replayed = RunTool("replay", {folder.path / "changed.log"});
  EXPECT_EQ(replayed.code, 1) << replayed.output;
}

// A few of the many trips that the tool makes: what was paid is credited once, and every coin is accounted
// for.
TEST(SoakTest, ShoppersAndServerAgreeToTheCoin) {
  Soak({"--purchases", "3", "--seed", "42", "--speed", "15", "--jobs", "3"}, "3 trips");
}

TEST(SoakTest, SharedWorldsAreWhatTheirOwnersLastSet) {
  Soak({"--worlds", "8", "--seed", "20", "--jobs", "2"}, "8 worlds");
}

// Three of the ways in which answers go wrong, each for the first things that a visitor asks.
TEST(SoakTest, NobodyIsLeftWaitingForAnAnswer) {
  Soak({"--answers", "3", "--seed", "4", "--short", "--jobs", "3"}, "45 wrong answers");
}

// A sample of all pages with all that can happen elsewhere while one of them is open.
TEST(SoakTest, PagesShowWhatIsSoNow) {
  Soak({"--company", "24", "--seed", "18", "--jobs", "3"}, "24 encounters");
}

}  // namespace
