#include <gtest/gtest.h>

#include "tests/support/ServerProgram.h"

namespace {

// Of every page that the gallery shows, the menu's and the table's.
TEST(GalleryTest, EscapeClosesWhateverHasAWayToCloseItFromTheFront) {
  std::string command = (ServerProgram::Folder() / "gallery").string() + " --leave | grep -v '^\\['";
  std::string told;
  FILE* pipe = popen(command.c_str(), "r");
  for (int c; (c = std::fgetc(pipe)) != EOF;) told += static_cast<char>(c);
  pclose(pipe);
  EXPECT_THAT(told, testing::MatchesRegex("[0-9]+ pages shown, 0 failed.\n"));
}

}  // namespace
