// Spheres in space that know whom they touch.
//
// The server gives every player a sphere of view and every object a small one; whoever lists the other among
// its contacts hears of it. Spheres are filed in nested cubes, so a search enters only those within reach.
// Main thread. A handler may create, move and destroy bodies of the same world: the contacts are right at
// once, and what others hear of it comes after what they are still to hear of the change before.
#pragma once

#include <deque>
#include <memory>
#include <unordered_map>
#include <vector>

#include "platform/objects/Event.h"
#include "realtime/Space.h"

namespace realtime {

class World {
 public:
  struct Cluster;

  class Sphere : public Tracked, public std::enable_shared_from_this<Sphere> {
   public:
    Vec3 Position() const { return position; }
    float Radius() const { return radius; }
    // False for a place that isn't a number and for a negative radius: that is logged, and nothing changes.
    bool SetPosition(Vec3 value);
    bool SetRadius(float value);
    bool SetPositionAndRadius(Vec3 newPosition, float newRadius);  // the same ones change nothing
    // Both sides of a change hear of it, all exits before any enter.
    void Refresh();
    // In the order in which they were met.
    std::vector<Ref<Sphere>> Contacts() const { return contacts; }

    uint8_t layer = 0;  // carried along; every search reports all layers
    Ref<Tracked> tag;   // what it stands for
    Event<Sphere&> OnEnterBody, OnExitBody;

   private:
    friend class World;
    // Both lists change; who listens is told by World::Tell.
    void Part(Sphere& other);
    void Meet(Sphere& other);
    bool Lists(const Sphere& other) const;

    Vec3 position;
    float radius = 0;
    World* world = nullptr;  // none once it is destroyed
    Cluster* cluster = nullptr;
    std::vector<Ref<Sphere>> contacts;
  };

  // A cube and the spheres whose size fits it. The one without a parent spans everything.
  struct Cluster {
    Cell cell;
    Vec3 position;
    float reach = 0;  // of what lies in it or below it, from its centre
    Cluster* parent = nullptr;
    std::vector<Cluster*> subClusters;
    std::vector<std::shared_ptr<Sphere>> bodies;
  };

  World();
  ~World() { Clear(); }
  World(const World&) = delete;

  std::shared_ptr<Sphere> CreateSphere(Vec3 position, float radius, uint8_t layer = 0,
                                       Tracked* tag = nullptr);
  void Destroy(Sphere& body);
  void Clear();  // nobody is told

  // All that touch that sphere, and on request the clusters that were searched for them.
  std::vector<std::shared_ptr<Sphere>> SphereCastAll(Vec3 point, float radius,
                                                     std::vector<const Cluster*>* clusters = nullptr) const;
  size_t Clusters() const { return idToCluster.size(); }  // but for the one that spans everything
  std::vector<const Cluster*> GetSubClusters() const;     // the same, in no order
  std::vector<std::pair<std::shared_ptr<Sphere>, const Cluster*>> GetDatas() const;  // all spheres
  static Vec3 GetClusterPosition(Vec3 point, int32_t size) { return CellOf(point, size).Center(); }

 private:
  // What happened and was not told yet. Shared with the one who tells: a handler may end the world.
  struct News {
    std::shared_ptr<Sphere> to, about;
    bool isEnter;
  };
  struct Telling {
    std::deque<News> news;
    bool isUnderWay = false;
  };
  void Note(Sphere& to, Sphere& about, bool isEnter);
  void Tell();

  Cluster& UpsertCluster(Vec3 position, int32_t size);
  void File(std::shared_ptr<Sphere> body);
  std::shared_ptr<Sphere> TakeOut(Sphere& body);

  std::unordered_map<int64_t, std::unique_ptr<Cluster>> idToCluster;
  Cluster biggestCluster;
  std::shared_ptr<Telling> telling = std::make_shared<Telling>();
};

}  // namespace realtime
