#include <gtest/gtest.h>

#include "tests/support/ServerProgram.h"

namespace {

// Of every page that the gallery shows, the menu's and the table's.
std::string Told(const char* option) {
  std::string command = (ServerProgram::Folder() / "gallery").string() + option + " | grep -v '^\\['";
  std::string told;
  FILE* pipe = popen(command.c_str(), "r");
  for (int c; (c = std::fgetc(pipe)) != EOF;) told += static_cast<char>(c);
  pclose(pipe);
  return told;
}

TEST(GalleryTest, EscapeClosesWhateverHasAWayToCloseItFromTheFront) {
  EXPECT_THAT(Told(" --leave"), testing::MatchesRegex("[0-9]+ pages shown, 0 failed.\n"));
}

TEST(GalleryTest, EveryTextCanBeReadOnNarrowAndOnBroadScreens) {
  EXPECT_THAT(Told(" --check"), testing::MatchesRegex("[0-9]+ pages shown, 0 failed.\n"));
}

}  // namespace
