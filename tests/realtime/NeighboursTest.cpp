#include <gtest/gtest.h>

#include <random>

#include "realtime/Cluster3D.h"
#include "realtime/DataCurves.h"
#include "realtime/KDTree.h"
#include "realtime/NetworkObjectUtil.h"
#include "realtime/World.h"

namespace realtime {
namespace {

struct Places {
  std::minstd_rand generator{7};
  float Between(float low, float high) { return std::uniform_real_distribution(low, high)(generator); }
  Vec3 Next(float reach) { return {Between(-reach, reach), Between(-reach, reach), Between(-reach, reach)}; }
};

TEST(CellTest, HasThePlaceAndIdThatSavedWorldsRelyOn) {
  Cell cell = CellOf({150, -20, 0}, 100);
  EXPECT_EQ(cell.Center(), (Vec3{150, -50, 50}));
  EXPECT_EQ(cell.id, 7381225082302717072);
  // Places beyond all numbers stay in the grid.
  EXPECT_GT(CellOf({1e30f, 0, 0}, 20).x, 2'000'000'000);
  EXPECT_EQ(CellOf({NAN, 0, 0}, 20).x, 0);
}

TEST(TurnTest, AnglesAndQuaternionsAreOneTurn) {
  for (Vec3 angles : {Vec3{0, 0, 0}, {10, 20, 30}, {350, 200, 100}, {90, 40, 0}, {270, 10, 0}, {0, 0, 180}}) {
    Quaternion turn = FromEuler(angles);
    EXPECT_GT(std::abs(Dot(FromEuler(ToEuler(turn)), turn)), 0.99999f) << angles.x << ' ' << angles.y;
  }
  Vec3 quarter = ToEuler({0, 0.70710678f, 0, 0.70710678f});
  EXPECT_NEAR(quarter.y, 90, 0.01);
}

// Whatever is created, moved, resized and destroyed, the contacts are those that a look at every pair gives.
TEST(WorldTest, ContactsFollowEveryChange) {
  World world;
  Places places;
  std::vector<std::shared_ptr<World::Sphere>> live;
  std::map<const World::Sphere*, int> heard;  // enters less exits
  bool exitAfterEnter = false, entered = false;
  auto listen = [&](World::Sphere& body) {
    body.OnEnterBody.Add(Bind(body, [&, self = &body](World::Sphere&) { ++heard[self], entered = true; }));
    body.OnExitBody.Add(
        Bind(body, [&, self = &body](World::Sphere&) { --heard[self], exitAfterEnter |= entered; }));
  };
  for (int step = 0; step < 1500; ++step) {
    entered = false;
    auto what = static_cast<int>(places.Between(0, 10));
    float radius = places.Between(0, 1) < 0.1f ? places.Between(200, 5000) : places.Between(0, 90);
    if (live.size() < 20 || what < 2) {
      live.push_back(world.CreateSphere(places.Next(600), radius));
      heard[live.back().get()] = static_cast<int>(live.back()->Contacts().size());
      listen(*live.back());
    } else {
      size_t at = static_cast<size_t>(places.Between(0, static_cast<float>(live.size()) - 0.01f));
      if (what < 7) live[at]->SetPosition(places.Next(600));
      if (what == 7) live[at]->SetPositionAndRadius(places.Next(600), radius);
      if (what == 8) live[at]->SetRadius(radius);
      if (what == 9) {
        world.Destroy(*live[at]);
        heard.erase(live[at].get());
        live.erase(live.begin() + static_cast<ptrdiff_t>(at));
      }
    }
  }
  EXPECT_FALSE(exitAfterEnter);
  for (auto& body : live) {
    std::set<const World::Sphere*> expected, listed;
    for (auto& other : live)
      if (other != body &&
          Distance(body->Position(), other->Position()) - body->Radius() - other->Radius() <= 0)
        expected.insert(other.get());
    for (auto& contact : body->Contacts()) listed.insert(contact.Get());
    ASSERT_EQ(listed, expected);
    ASSERT_EQ(heard[body.get()], static_cast<int>(expected.size()));
  }
  EXPECT_FALSE(live[0]->SetRadius(-1));
  for (auto& body : live) world.Destroy(*body);
  EXPECT_TRUE(world.SphereCastAll({}, 1e6f).empty());
}

TEST(WorldTest, AHandlerMayDestroyWhatItMeets) {
  World world;
  auto mine = world.CreateSphere({0, 0, 0}, 10);
  auto a = world.CreateSphere({100, 0, 0}, 10), b = world.CreateSphere({105, 0, 0}, 10);
  mine->OnEnterBody.Add(Bind(*mine, [&](World::Sphere&) {
    world.Destroy(*b);
    world.Destroy(*mine);
  }));
  mine->SetPosition({100, 0, 0});
  EXPECT_TRUE(a->Contacts().empty());
}

// One that runs away from whatever it meets, and one that follows it.
TEST(WorldTest, AHandlerMayMoveWhatItMeets) {
  World world;
  auto shy = world.CreateSphere({0, 0, 0}, 10), tree = world.CreateSphere({100, 0, 0}, 10),
       friendly = world.CreateSphere({0, 30, 0}, 10);
  std::vector<std::string> heard;
  auto listen = [&](World::Sphere& body, const std::string& name) {
    body.OnEnterBody.Add(Bind(body, [&, name](World::Sphere&) { heard.push_back(name + " met"); }));
    body.OnExitBody.Add(Bind(body, [&, name](World::Sphere&) { heard.push_back(name + " left"); }));
  };
  shy->OnEnterBody.Add(Bind(*shy, [&](World::Sphere& met) {
    if (&met == tree.get()) shy->SetPosition({0, 45, 0});
  }));
  listen(*shy, "shy");
  listen(*tree, "tree");
  shy->SetPosition({100, 0, 0});
  EXPECT_TRUE(tree->Contacts().empty());
  ASSERT_EQ(shy->Contacts().size(), 1u);
  EXPECT_EQ(shy->Contacts()[0].Get(), friendly.get());
  EXPECT_EQ(heard, (std::vector<std::string>{"shy met", "tree met", "shy left", "tree left", "shy met"}));
}

TEST(WorldTest, WhatIsNoPlaceOrNoRadiusChangesNothing) {
  World world;
  auto body = world.CreateSphere({1, 2, 3}, 10);
  EXPECT_FALSE(body->SetPosition({NAN, 0, 0}));
  EXPECT_FALSE(body->SetRadius(-1));
  EXPECT_FALSE(body->SetPositionAndRadius({NAN, 0, 0}, 20));
  EXPECT_FALSE(body->SetPositionAndRadius({0, 0, 0}, NAN));
  EXPECT_EQ(body->Position(), (Vec3{1, 2, 3}));
  EXPECT_EQ(body->Radius(), 10);
}

TEST(WorldTest, ShowsWhatIsFiledWhere) {
  World world;
  auto small = world.CreateSphere({150, -20, 0}, 50), large = world.CreateSphere({150, -20, 0}, 50.001f);
  EXPECT_EQ(world.GetSubClusters().size(), world.Clusters());
  std::map<const World::Sphere*, int> sizes;
  for (auto& [body, cluster] : world.GetDatas()) {
    sizes[body.get()] = cluster->cell.size;
    EXPECT_EQ(cluster->position, World::GetClusterPosition({150, -20, 0}, cluster->cell.size));
  }
  EXPECT_EQ(sizes, (std::map<const World::Sphere*, int>{{small.get(), 100}, {large.get(), 400}}));
}

TEST(NeighboursTest, BothTreesFindWhatAPlainSearchFinds) {
  Places places;
  std::vector<Vec3> items(3000);
  Cluster3D<const Vec3*> clusters;
  KDTree<const Vec3*> tree(false, [](const Vec3* item) { return *item; });
  for (Vec3& item : items) {
    item = places.Next(500);
    EXPECT_TRUE(clusters.AddOrUpdate(&item, item));
    tree.Add(&item);
  }
  EXPECT_FALSE(clusters.AddOrUpdate(&items[0], {}));
  for (int i = 0; i < 200; ++i) {
    Vec3 point = places.Next(600);
    float radius = places.Between(0, 150);
    std::set<const Vec3*> near;
    const Vec3* nearest = &items[0];
    for (Vec3& item : items) {
      if (Distance(item, point) < radius) near.insert(&item);
      if (Distance(item, point) < Distance(*nearest, point)) nearest = &item;
    }
    auto found = clusters.VisibleItems(point, radius);
    ASSERT_EQ(std::set<const Vec3*>(found.begin(), found.end()), near);
    ASSERT_FLOAT_EQ(Distance(**tree.FindClosest(point), point), Distance(*nearest, point));
  }
  EXPECT_EQ(clusters.GetDatas().size(), items.size());
  EXPECT_EQ(clusters.GetSubClusters().size(), clusters.Clusters());
  auto isRight = [](const Vec3* item) { return item->x > 0; };
  size_t right = tree.CountAll(isRight);
  EXPECT_EQ(*tree.Find(isRight), &*std::ranges::find_if(items, isRight, [](Vec3& item) { return &item; }));
  EXPECT_EQ(tree.Find([](const Vec3*) { return false; }), nullptr);
  auto half = tree.FindAll(isRight);
  EXPECT_EQ(half.Count(), right);
  EXPECT_GT((*half.FindClosest({-400, 0, 0}))->x, 0);
  EXPECT_EQ(tree.RemoveAll(isRight), right);
  EXPECT_LE((*tree.FindClosest({400, 0, 0}))->x, 0);
  EXPECT_FALSE(tree.RemoveAt(tree.Count()));
}

TEST(NeighboursTest, AnObserverHearsWhatComesAndGoes) {
  Cluster3D<int> index;
  index.AddOrUpdate(1, {0, 0, 0});
  index.AddOrUpdate(2, {10, 0, 0});
  index.AddOrUpdate(3, {100, 0, 0});
  auto& observer = index.CreateObserver({0, 0, 0}, 10);  // the second lies exactly at its edge
  std::vector<int> heard;
  observer.OnShowItem.Add(Bind(observer, [&](int item) { heard.push_back(item); }));
  observer.OnHideItem.Add(Bind(observer, [&](int item) { heard.push_back(-item); }));
  observer.SetRadius(11);
  observer.SetPosition({100, 0, 0});
  index.Remove(3);
  observer.Refresh();
  EXPECT_EQ(heard, (std::vector{2, 3, -1, -2, -3}));
}

TEST(NeighboursTest, AnObserverMayMoveOrLeaveWhileItHears) {
  Cluster3D<int> index;
  for (int i = 0; i < 5; ++i) index.AddOrUpdate(i, {static_cast<float>(100 * i), 0, 0});
  auto& observer = index.CreateObserver({-100, 0, 0}, 10);
  std::vector<int> heard;
  observer.OnHideItem.Add(Bind(index, [&](int item) { heard.push_back(-item); }));
  observer.OnShowItem.Add(Bind(index, [&](int item) {
    heard.push_back(item);
    if (item == 1) observer.SetPosition({300, 0, 0});
    if (item == 4) index.RemoveObserver(observer);
  }));
  observer.SetPosition({100, 0, 0});
  EXPECT_EQ(heard, (std::vector{1, 3, -1}));
  observer.SetRadius(150);  // 2 and 4 come; nothing is told after the farewell
  EXPECT_EQ(heard, (std::vector{1, 3, -1, 2, 4}));
}

TEST(SampleCurveTest, IsStraightBetweenItsLastHundredSamples) {
  FloatDataCurve curve(7);
  EXPECT_EQ(curve.Evalulate(3), 7);
  for (int i = 1; i <= 101; ++i) curve.AddValue(static_cast<float>(i), static_cast<float>(i * 10));
  EXPECT_EQ(curve.MinTime(), 2);
  curve.AddValue(0, 5);  // earlier than the hundred that are there
  for (auto [time, value] : {std::pair{0.0f, 20.0f}, {2.5f, 25.0f}, {3.0f, 30.0f}, {500.0f, 1010.0f}})
    EXPECT_FLOAT_EQ(curve.Evalulate(time), value) << time;

  QuaternionDataCurve turns;
  turns.AddValue(0, {});
  turns.AddValue(1, FromEuler({0, 90, 0}));
  EXPECT_NEAR(ToEuler(turns.Evalulate(0.5f)).y, 45, 0.01);

  for (auto [now, value] : {std::pair{9.0, 2.f}, {10.0, 2.f}, {10.5, 3.f}, {20.0, 4.f}})
    EXPECT_EQ(NetworkObjectUtil::Interpolate(2.f, 10, 4.f, 11, now), value) << now;
  EXPECT_EQ(NetworkObjectUtil::Interpolate(Vec3{1, 2, 3}, 5, Vec3{}, 5, 9), (Vec3{1, 2, 3}));
}

}  // namespace
}  // namespace realtime
