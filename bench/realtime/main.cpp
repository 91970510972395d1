// A world shared by four clients, and the search for neighbours.
#include <fmt/format.h>

#include <random>

#include "bench/Rows.h"
#include "platform/Log.h"
#include "platform/ui/Headless.h"
#include "realtime/Cluster3D.h"
#include "realtime/GameNetworkHandler.h"
#include "realtime/KDTree.h"
#include "realtime/VirtualGameServer.h"

namespace realtime {

using namespace bench;
namespace {

void PrintSharedWorld() {
  Headless::Reset();
  int32_t thing = NetResources::Add("Thing", nullptr);
  auto& server = Scenes::Root().AddChild("Server").Add<VirtualGameServerHandler>();
  server.node.SetActive(true);
  std::vector<GameNetworkHandler*> clients;
  for (int i = 0; i < 4; ++i) {
    Node& node = Scenes::Root().AddChild("Client");
    clients.push_back(&node.Add<GameNetworkHandler>());
    node.SetActive(true);
    server.Join(*clients.back(), fmt::format("player {}", i), 1e6f);
  }
  std::minstd_rand generator(1);
  for (int i = 0; i < 10'000; ++i)
    clients[static_cast<size_t>(i % 4)]->NetInstantiate(
        thing, {static_cast<float>(generator() % 4000), static_cast<float>(generator() % 4000), 0}, {});
  for (int i = 0; i < 60; ++i) Frame::Run(0.02);

  std::vector<NetworkObject*> own;
  for (GameNetworkHandler* client : clients)
    for (auto& object : client->NetObjects())
      if (object->HasControl()) own.push_back(object);
  std::vector<double> ticks;
  for (int tick = 0; tick < 500; ++tick) {
    for (int i = 0; i < 100; ++i) {
      auto x = static_cast<float>(generator() % 4000);
      own[generator() % own.size()]->SetVector3("position", {x, 0, 0});
    }
    double start = Now();
    Frame::Run(0.02);
    ticks.push_back(Now() - start);
  }
  double middle = Middle(ticks);
  Rows::Print(fmt::format("A tick of a world shared by 4 clients, 100 of its {} things changing", own.size()),
              fmt::format("{:.2f} ms", middle * 1000), "<= 2 ms", middle <= 0.002 && own.size() == 10'000);
  Frame::Reset();
}

void PrintNeighbours(int count, int searches) {
  std::minstd_rand generator(2);
  std::uniform_real_distribution<float> place(-2000, 2000);
  std::vector<Vec3> items(static_cast<size_t>(count)), points(static_cast<size_t>(searches));
  for (Vec3& item : items) item = {place(generator), place(generator), 0};
  for (Vec3& point : points) point = {place(generator), place(generator), 0};
  Cluster3D<const Vec3*> clusters;
  KDTree<const Vec3*> tree(false, [](const Vec3* item) { return *item; });
  for (Vec3& item : items) {
    clusters.AddOrUpdate(&item, item);
    tree.Add(&item);
  }
  constexpr float kRadius = 30;
  size_t plainFound = 0, clusterFound = 0;
  float plainNearest = 0, treeNearest = 0;
  double plainRadius = BestOf(3, [&] {
    plainFound = 0;
    std::vector<const Vec3*> found;
    for (Vec3 point : points) {
      found.clear();
      for (Vec3& item : items)
        if (Distance(item, point) < kRadius) found.push_back(&item);
      plainFound += found.size();
    }
  });
  double byClusters = BestOf(3, [&] {
    clusterFound = 0;
    for (Vec3 point : points) clusterFound += clusters.VisibleItems(point, kRadius).size();
  });
  double plainClosest = BestOf(3, [&] {
    plainNearest = 0;
    for (Vec3 point : points) {
      float best = 1e30f;
      for (Vec3& item : items) best = std::min(best, Dot(item - point, item - point));
      plainNearest += best;
    }
  });
  double byTree = BestOf(3, [&] {
    treeNearest = 0;
    for (Vec3 point : points) {
      Vec3 apart = **tree.FindClosest(point) - point;
      treeNearest += Dot(apart, apart);
    }
  });
  bool right = plainFound == clusterFound && std::abs(plainNearest - treeNearest) <= 1e-3f * plainNearest;
  bool large = count >= 10'000;  // a handful is looked through faster than any tree
  Rows::Print(fmt::format("All within a distance among {}, by clusters against a plain search", count),
              fmt::format("{:.3f} times", byClusters / plainRadius), large ? "<= 0.2 times" : "-",
              right && byClusters <= 0.2 * plainRadius);
  Rows::Print(fmt::format("The nearest among {}, by the tree against a plain search", count),
              fmt::format("{:.3f} times", byTree / plainClosest), large ? "<= 0.2 times" : "-",
              right && byTree <= 0.2 * plainClosest);
}

const Rows rows([] {
  Log::SetConsole(false);
  PrintSharedWorld();
  PrintNeighbours(100, 1000);
  PrintNeighbours(10'000, 300);
  PrintNeighbours(600'000, 20);
});

}  // namespace
}  // namespace realtime

int main() { bench::Rows::PrintAll(); }
