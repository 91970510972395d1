#include "realtime/ClusterViewer.h"

#include "tests/support/TestHost.h"

namespace realtime {
namespace {

using namespace platform::Headless;

class ClusterViewerTest : public TestHost {};

TEST_F(ClusterViewerTest, AFollowerKeepsWhatLiesAroundIt) {
  Node& place = Scenes::Root().AddChild("Viewer");
  auto& viewer = place.Add<Cluster3DViewer>([](auto& made) { made.count = 0; });
  Node& walker = Scenes::Root().AddChild("Walker");
  auto& follower = walker.Add<ClusterFollower>([&](auto& made) { made.viewer = viewer; });
  place.SetActive(true);
  walker.SetActive(true);
  Character2 here{{200, 300, 0}}, there{{900, 300, 0}};
  for (Character2* item : {&here, &there}) viewer.index.AddOrUpdate(item, item->position);
  Advance(0.1);
  walker.SetWorldPosition({201, 300});
  Advance(0.1);
  EXPECT_EQ(follower.visibleItems, std::vector<const Character2*>{&here});
  follower.radius = 1000;
  Advance(0.1);
  EXPECT_EQ(follower.visibleItems.size(), 2u);
  walker.SetWorldPosition({-2000, 0});
  Advance(0.1);
  EXPECT_TRUE(follower.visibleItems.empty());
}

}  // namespace
}  // namespace realtime
