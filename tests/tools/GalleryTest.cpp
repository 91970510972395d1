#include <gmock/gmock.h>

#include "tests/support/Program.h"

namespace {

// Of every page that the gallery shows, the menu's and the table's.
TEST(GalleryTest, EscapeClosesWhateverHasAWayToCloseItFromTheFront) {
  auto gallery = Program::Run({Program::File("gallery"), "--leave"});
  EXPECT_EQ(gallery.code, 0) << gallery.output;
}

TEST(GalleryTest, EveryTextCanBeReadOnNarrowAndOnBroadScreens) {
  auto gallery = Program::Run({Program::File("gallery"), "--check"});
  EXPECT_EQ(gallery.code, 0) << gallery.output;
}

}  // namespace
