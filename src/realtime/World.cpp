#include "realtime/World.h"

#include "platform/Log.h"
#include "realtime/Packets.h"

namespace realtime {
namespace {

constexpr int32_t kBaseSize = 100, kGrowth = 4, kLargestSize = 1'677'721'600;
constexpr int32_t kBelowTheRoot = 10'000;  // a cluster this large has no other parent

int32_t SizeFor(float radius) {
  int32_t size = kBaseSize;
  while (static_cast<float>(size) < 2 * radius && size < kLargestSize) size *= kGrowth;
  return size;
}

bool Touch(Vec3 a, float reachOfA, Vec3 b, float reachOfB) {
  return Distance(a, b) - reachOfA - reachOfB <= 0;
}

bool IsRadius(float value) {
  if (!(value >= 0)) Log::Error("Negetive radius!");
  return value >= 0;
}

bool IsPlace(Vec3 value) {
  if (!IsSound(value)) Log::Error("A body's place isn't a number.");
  return IsSound(value);
}

}  // namespace

World::World() { biggestCluster.cell.size = 999'999'999; }

std::shared_ptr<World::Sphere> World::CreateSphere(Vec3 position, float radius, uint8_t layer, Tracked* tag) {
  auto body = std::make_shared<Sphere>();
  body->position = position;
  body->radius = radius;
  body->layer = layer;
  body->tag = tag;
  body->world = this;
  File(body);
  body->Refresh();
  return body;
}

void World::File(std::shared_ptr<Sphere> body) {
  Cluster& cluster = UpsertCluster(body->position, SizeFor(body->radius));
  body->cluster = &cluster;
  cluster.bodies.push_back(std::move(body));
}

World::Cluster& World::UpsertCluster(Vec3 position, int32_t size) {
  Cell cell = CellOf(position, size);
  std::unique_ptr<Cluster>& place = idToCluster[cell.id];
  if (place) return *place;
  place = std::make_unique<Cluster>();
  Cluster& cluster = *place;
  cluster.cell = cell;
  cluster.position = cell.Center();
  cluster.reach = 2 * static_cast<float>(size);
  bool hasParent = size < kBelowTheRoot / kGrowth;
  cluster.parent = hasParent ? &UpsertCluster(cluster.position, size * kGrowth) : &biggestCluster;
  cluster.parent->subClusters.push_back(&cluster);
  return cluster;
}

std::shared_ptr<World::Sphere> World::TakeOut(Sphere& body) {
  Cluster& cluster = *std::exchange(body.cluster, nullptr);
  auto at = std::find_if(cluster.bodies.begin(), cluster.bodies.end(),
                         [&](auto& filed) { return filed.get() == &body; });
  std::shared_ptr<Sphere> taken = std::move(*at);
  cluster.bodies.erase(at);
  if (cluster.bodies.empty() && cluster.subClusters.empty()) {
    std::erase(cluster.parent->subClusters, &cluster);
    idToCluster.erase(cluster.cell.id);
  }
  return taken;
}

void World::Destroy(Sphere& body) {
  if (body.world != this) return;
  std::shared_ptr<Sphere> taken = TakeOut(body);
  body.world = nullptr;
  for (Ref<Sphere> contact : body.Contacts())
    if (contact && std::erase(contact->contacts, &body)) Note(*contact, body, false);
  Tell();
}

void World::Note(Sphere& to, Sphere& about, bool isEnter) {
  if ((isEnter ? to.OnEnterBody : to.OnExitBody).HasSubscribers())
    telling->news.push_back({to.shared_from_this(), about.shared_from_this(), isEnter});
}

void World::Tell() {
  std::shared_ptr<Telling> own = telling;
  if (std::exchange(own->isUnderWay, true)) return;
  while (!own->news.empty()) {
    News next = std::move(own->news.front());
    own->news.pop_front();
    if (next.to->world) (next.isEnter ? next.to->OnEnterBody : next.to->OnExitBody)(*next.about);
  }
  own->isUnderWay = false;
}

void World::Clear() {
  telling->news.clear();
  for (auto& [id, cluster] : idToCluster)
    for (auto& body : cluster->bodies) {
      body->world = nullptr;
      body->cluster = nullptr;
    }
  biggestCluster.subClusters.clear();
  idToCluster.clear();
}

std::vector<std::shared_ptr<World::Sphere>> World::SphereCastAll(
    Vec3 point, float radius, std::vector<const Cluster*>* clusters) const {
  std::vector<std::shared_ptr<Sphere>> found;
  auto enter = [&](auto& self, const Cluster& cluster) -> void {
    if (clusters) clusters->push_back(&cluster);
    for (auto& body : cluster.bodies)
      if (Touch(body->position, body->radius, point, radius)) found.push_back(body);
    for (const Cluster* inner : cluster.subClusters)
      if (Touch(inner->position, inner->reach, point, radius)) self(self, *inner);
  };
  enter(enter, biggestCluster);
  return found;
}

std::vector<const World::Cluster*> World::GetSubClusters() const {
  std::vector<const Cluster*> all;
  for (auto& [id, cluster] : idToCluster) all.push_back(cluster.get());
  return all;
}

std::vector<std::pair<std::shared_ptr<World::Sphere>, const World::Cluster*>> World::GetDatas() const {
  std::vector<std::pair<std::shared_ptr<Sphere>, const Cluster*>> all;
  for (auto& [id, cluster] : idToCluster)
    for (auto& body : cluster->bodies) all.emplace_back(body, cluster.get());
  return all;
}

bool World::Sphere::SetPosition(Vec3 value) {
  if (!IsPlace(value)) return false;
  position = value;
  Refresh();
  return true;
}

bool World::Sphere::SetRadius(float value) {
  if (!IsRadius(value)) return false;
  radius = value;
  Refresh();
  return true;
}

bool World::Sphere::SetPositionAndRadius(Vec3 newPosition, float newRadius) {
  if (!IsRadius(newRadius) || !IsPlace(newPosition)) return false;
  if (AreSame(newPosition, position) && newRadius == radius) return true;
  position = newPosition;
  radius = newRadius;
  Refresh();
  return true;
}

bool World::Sphere::Lists(const Sphere& other) const {
  return std::find(contacts.begin(), contacts.end(), &other) != contacts.end();
}

void World::Sphere::Part(Sphere& other) {
  if (std::erase(contacts, &other)) world->Note(*this, other, false);
  if (std::erase(other.contacts, this)) world->Note(other, *this, false);
}

void World::Sphere::Meet(Sphere& other) {
  if (Lists(other)) return;
  contacts.push_back(other);
  world->Note(*this, other, true);
  other.contacts.push_back(*this);
  world->Note(other, *this, true);
}

void World::Sphere::Refresh() {
  if (!world) return;
  if (Cell cell = CellOf(position, SizeFor(radius)); cell.id != cluster->cell.id)
    world->File(world->TakeOut(*this));

  std::vector<std::shared_ptr<Sphere>> now = world->SphereCastAll(position, radius);
  for (Ref<Sphere> old : Contacts())
    if (old && !Touch(position, radius, old->position, old->radius)) Part(*old);
  for (auto& met : now)
    if (met.get() != this) Meet(*met);
  world->Tell();
}

}  // namespace realtime
