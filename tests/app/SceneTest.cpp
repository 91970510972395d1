// What the log counts as a scene begins.
#include <sstream>

#include "tests/app/AppTest.h"

namespace app {
namespace {

TEST_F(AppTest, ScenesLeaveNothingBehind) {
  GoToMenu();
  std::map<std::string, std::vector<std::string>> counts;
  for (int visit = 0; visit < 3; ++visit)
    for (const char* scene : {"GameScene - Copy", "LoginScene"}) {
      log.clear();
      Scenes::Load(scene);
      Advance(1);
      ASSERT_TRUE(Comes(scene == std::string("LoginScene") ? "Menu" : scene));
      Advance(3);
      for (auto& line : log)
        if (line.starts_with("[Scenes] ")) counts[line.substr(0, line.find(':'))].push_back(line);
    }
  for (auto& [scene, lines] : counts) {
    EXPECT_EQ(lines.size(), 3u) << scene;
    EXPECT_EQ(lines.back(), lines[1]) << "The first visit may make what is kept.";
  }
}

}  // namespace
}  // namespace app
