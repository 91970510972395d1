#include <random>

#include "shell/menu/FooterMenu.h"
#include "tests/app/AppTest.h"

namespace app {
namespace {

using Fault = SessionServer::Fault;
class SenselessPlayerTest : public AppTest {};

// Taps, swipes and turns of the window at any moment, while the server comes and goes. Afterwards a player
// who means it still gets to the menu, and everything there stands in its place.
TEST_F(SenselessPlayerTest, AlwaysFindsBackToTheMenu) {
  const char* given = std::getenv("DOVI_SENSELESS_STEPS");
  const int steps = given ? std::atoi(given) : 400;
  std::minstd_rand random(20260520);
  auto any = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
  auto anywhere = [&] { return Vec2{static_cast<float>(any(1080)), static_cast<float>(any(1920))}; };
  Start();
  std::map<std::string, int> seen;
  for (int step = 0; step < steps; ++step) {
    ++seen[Scenes::Active()];
    MainThread::WaitForPending(0.002);
    switch (any(40)) {
      case 0:
      case 1:
      case 2: Drag(anywhere(), anywhere(), any(30) / 60.0); break;
      case 3: stand.server.SetFault(any(3) ? Fault::None : Fault::Silence); break;
      case 4:
        if (stand.session) stand.session->End();
        break;
      case 5: Live(any(60) / 60.0); break;
      case 6: Scenes::SetCanvasSize({900.f + static_cast<float>(any(400)), 1920}); break;
      default: {
        Vec2 place = anywhere();
        Drag(place, place, any(8) / 60.0);
      }
    }
    if (any(3) == 0) Advance(any(40) / 60.0);
  }

  EXPECT_GT(seen["Menu"], steps / 10);
  EXPECT_GT(seen["LoginScene"], 0);

  stand.server.SetFault(Fault::None);
  Scenes::SetCanvasSize({1080, 1920});
  Start();
  ASSERT_TRUE(Comes("Menu")) << VisibleTree();
  Advance(1);
  shell::FooterMenu::Instance->OpenTab(shell::FooterMenu::kHome);
  Advance(1);
  EXPECT_FLOAT_EQ(Scenes::Root().Find("HomePage")->Position().x, 0);
  EXPECT_TRUE(Tap("Play"));
}

}  // namespace
}  // namespace app
