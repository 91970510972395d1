/*
 * Tests the shared world with one server session and 4 to 24 clients in one process. Each client
 * has a queue in either direction, which holds batches back as a slow link would. What a person
 * does travels beside the batch that carries it and enters `things`, the picture of what should be
 * seen, when the server gets that batch. In each round people act, something may befall them all,
 * and then Frame delivers what is due and advances server and clients. At the end everybody is
 * connected again, a calm lets the queues drain, and Compare holds each client against `things`.
 * One seeded generator makes all choices, so an added or moved draw changes the whole course of a
 * seed.
 */
#include "tools/soak/Trials.h"

#include <fmt/format.h>

#include <deque>
#include <map>
#include <random>
#include <set>

#include "framework/data/BinaryWriterUtil.h"
#include "platform/Log.h"
#include "platform/time/Clock.h"
#include "platform/ui/Headless.h"
#include "realtime/GameNetworkHandler.h"
#include "realtime/Space.h"
#include "realtime/VirtualGameServer.h"

namespace soak {
namespace {

using namespace platform;
using namespace realtime;
using framework::Value;

// A batch takes at most 0.299 s times 1.99, about 0.6 s, so the calm has room for several trips
// each way.
constexpr double kPlayed = 40, kCalm = 4;  // seconds
constexpr float kWide = 1000;
// Outside the 1 to 1000 that Change draws, and different from the -1 by which SetDefaults knows a
// missing speed.
constexpr int32_t kUsualSpeed = -7;
// Change picks the type of the value by position: [2] gets a text, [3] a place, the others a
// number. Keep the order.
const char* const kNames[] = {"speed", "height", "name", "position"};

// What an owner did. It counts from the moment in which the server hears of it.
struct Deed {
  enum Kind { Make, Set, Destroy } kind;
  int thing;  // by the number that its maker gave it
  // For Set the parameter; for Make "broken" where no client can build the thing, else empty.
  std::string name;
  Value value;
  Vec3 place;
};

// What everybody should see.
struct Thing {
  std::string owner;
  Vec3 place;
  // Where it is false, Compare doesn't complain that somebody misses the thing.
  bool canBeBuilt = true;
  std::map<std::string, Value> values;
};
using Things = std::map<int, Thing>;

// Values are compared by these texts, too. A place is written without its z, which Place() leaves
// at 0.
std::string TextOf(const Value& value) {
  if (auto* number = std::get_if<int32_t>(&value)) return std::to_string(*number);
  if (auto* text = std::get_if<std::string>(&value)) return *text;
  if (auto* on = std::get_if<bool>(&value)) return *on ? "on" : "off";
  if (auto* place = std::get_if<Vec3>(&value)) return fmt::format("({}, {})", place->x, place->y);
  return "nothing";
}

// The same parameter as this client has it.
Value Present(const NetworkObject& object, const std::string& name, const Value& like) {
  // `like` only lends its type, by which the parameter is asked for; its value plays no part.
  return std::visit(
      [&](const auto& value) -> Value {
        using T = std::decay_t<decltype(value)>;
        return object.GetParam<T>(name);
      },
      like);
}

class World {
 public:
  explicit World(unsigned seed) : random(seed) {}

  void Run() {
    // The order matters: Make takes resources[0] for a usual thing and resources[1] for a broken
    // one.
    for (const char* path : {"Thing", "Broken"})
      resources.push_back(
          NetResources::Add(path, [this, path](NetworkObject& object) { Build(object, path); }));
    int count = 4 + Below(21);
    for (int i = 0; i < count; ++i) {
      Person& person = people.emplace_back();
      person.account = fmt::format("player {}", i);
      // About half see everything: places lie within 1000 by 1000, so no two are more than some
      // 1414 apart, well below 4000.
      person.radius = Below(2) ? kWide * 4 : 300;
      person.view = Place();
      person.delay = Below(300) / 1000.0;
      Enter(person);
    }
    while (Clock::UnscaledTime() < kPlayed) {
      for (Person& person : people) Act(person);
      Stir();
      Frame();
    }
    // The server may still hold a player whose link is lost; that one has to leave before it can
    // enter again.
    for (Person& person : people) {
      if (person.noticedAt >= 0) LeaveServer(person);
      if (!person.isConnected) Enter(person);
    }
    for (double until = Clock::UnscaledTime() + kCalm; Clock::UnscaledTime() < until;) Frame();
    for (Person& person : people) Compare(person);
  }

  JsonObject Result() {
    return {{"Done", JsonObject{{"clients", people.size()}, {"deeds", deeds}}},
            {"Troubles", boost::json::value_from(troubles)},
            {"Problem", problem}};
  }

 private:
  struct Person {
    std::string account;
    Ref<GameNetworkHandler> client;
    Vec3 view;
    float radius = 0;
    double delay = 0;  // of its link, one way; up to twice as long now and then
    bool isConnected = false;
    double backAt = 0;                                // once it has left
    double noticedAt = -1;                            // when the server sees that it vanished
    // Compare expects its maker to see such a thing even if it lies out of view.
    std::set<int> made;                               // since it got its last picture of the world
    std::vector<Deed> undertaken;                     // in this frame
    std::map<int, std::map<std::string, Value>> own;  // things as set here
    struct Batch {
      double due;
      Bytes data;
      // Empty on the way to the client.
      std::vector<Deed> deeds;
    };
    std::deque<Batch> toServer, toClient;
  };

  // From 0 to limit - 1; the limit must be at least 1.
  int Below(int limit) { return std::uniform_int_distribution(0, limit - 1)(random); }
  // Braces fix the order of the two draws, x before y, which a call's arguments wouldn't.
  Vec3 Place() { return {static_cast<float>(Below(1000)), static_cast<float>(Below(1000)), 0}; }

  // --- What the things are made of

  // Sets defaults as it wakes, as apps do.
  struct Habits : Component {
    World* world = nullptr;
    Ref<NetworkObject> object;
    void OnCreate() override {
      // Only the client that controls the thing sets defaults; the others would overrule its
      // owner.
      if (object->HasControl()) world->SetDefaults(*object);
    }
  };
  void Build(NetworkObject& object, std::string_view path) {
    // Thrown on purpose: a client must get over a thing that it can't build, and go on with the
    // others.
    if (path == "Broken") throw std::runtime_error("This can't be built.");
    object.node.Add<Habits>([&](Habits& habits) {
      habits.world = this;
      habits.object = object;
    });
    object.AnswerCall("Trip", Bind(object, [](const Player*, const std::vector<Value>&) {
                        throw std::runtime_error("This can't be done.");
                      }));
  }
  void SetDefaults(NetworkObject& object) {
    // Looked up before SetInt, after which there would be a speed in any case. A missing parameter
    // gives back the fallback: -1 for speed, while "active" is there only if asking with true and
    // with false gives the same answer.
    bool hasSpeed = object.GetInt("speed", -1) != -1,
         hasActive = object.GetBool("active", true) == object.GetBool("active", false);
    object.SetInt("speed", kUsualSpeed);
    for (Person& person : people) {
      if (person.account != object.Owner->AccountId) continue;
      // This copy has just been built, so what was set on an earlier one no longer goes along.
      person.own.erase(object.UniqueId);
      if (!hasSpeed) Undertake(person, object, "speed", kUsualSpeed);
      if (!hasActive) Undertake(person, object, "active", true);
    }
  }
  // Whatever was set on this copy of the thing goes along with each change of it.
  static void Undertake(Person& person, const NetworkObject& object, const char* name, Value value) {
    // With speed 5 and name "a" set before, a new height of 9 makes three deeds: height, name and
    // speed. This follows what the server is sent, and the picture would go wrong if only the new
    // value were noted.
    auto& values = person.own[object.UniqueId];
    values[name] = std::move(value);
    for (auto& [each, now] : values) person.undertaken.push_back({Deed::Set, object.UniqueId, each, now, {}});
  }

  // --- Links

  void Enter(Person& person) {
    // After a killed client there is none and a new one is made; after a lost link the old one
    // goes on, with the world it still has.
    if (!person.client) {
      Node& node = Scenes::Root().AddChild(person.account);
      person.client = node.Add<GameNetworkHandler>();
      node.SetActive(true);
    }
    person.toClient.clear();
    person.toServer.clear();
    // The exchange gives the deeds to this one batch and leaves the list empty, so none is counted
    // twice.
    person.client->ToServer = [this, &person](ByteView batch) {
      Send(person, person.toServer, batch, std::exchange(person.undertaken, {}));
    };
    person.made.clear();
    // Must come before EnterPlayer: what the server sends while the player enters goes through
    // Send, which drops everything for somebody who isn't connected.
    person.isConnected = true;
    bool entered =
        session.EnterPlayer(person.account, person.radius, person.view, [this, &person](ByteView packet) {
          Send(person, person.toClient, packet, {});
        }) != nullptr;
    if (!entered) Fail(person.account + " can't come back.");
    person.noticedAt = -1;
  }
  void Send(Person& person, std::deque<Person::Batch>& way, ByteView data, std::vector<Deed> done) {
    if (!person.isConnected) return;
    // One batch in ten is slower, by up to 1.99 times the usual delay.
    double due = Clock::UnscaledTime() + person.delay * (Below(10) ? 1 : 1 + Below(100) / 100.0);
    // No batch overtakes another. With a delay of 0.2 s, one sent at 10.0 may be due at 10.38; the
    // next, sent at 10.1, would be due at 10.3 and is put off to 10.38. Frame relies on this, as
    // it looks only at the front of each queue.
    if (!way.empty()) due = std::max(due, way.back().due);
    way.push_back({due, Bytes(data.begin(), data.end()), std::move(done)});
  }
  void LeaveServer(Person& person) {
    if (auto player = session.GetPlayer(person.account)) session.ExitPlayer(*player);
  }

  void Frame() {
    double now = Clock::UnscaledTime();
    for (Person& person : people) {
      if (person.noticedAt >= 0 && now >= person.noticedAt) {
        person.noticedAt = -1;
        LeaveServer(person);
      }
      while (!person.toServer.empty() && person.toServer.front().due <= now) {
        Person::Batch batch = std::move(person.toServer.front());
        person.toServer.pop_front();
        // The deeds are noted right with the data, so `things` changes in the order in which the
        // server hears of it, across all people.
        if (auto player = session.GetPlayer(person.account)) session.OnData(*player, batch.data);
        for (const Deed& deed : batch.deeds) Note(person, deed);
      }
      while (!person.toClient.empty() && person.toClient.front().due <= now) {
        Person::Batch batch = std::move(person.toClient.front());
        person.toClient.pop_front();
        if (person.client) person.client->OnIncomeBytes(batch.data);
      }
    }
    session.Advance(Headless::kFrame);
    Headless::Advance(Headless::kFrame);
    // A client without a link still runs and may set things. Left here, those deeds would go with
    // the first batch after its return.
    for (Person& person : people)
      if (!person.isConnected) person.undertaken.clear();  // nobody heard of it
  }
  void Note(Person& person, const Deed& deed) {
    // Counts what reached the server, also where the thing is gone by then.
    ++deeds;
    if (deed.kind == Deed::Make) {
      things[deed.thing] = {person.account, deed.place, deed.name.empty(), {}};
      person.made.insert(deed.thing);
      return;
    }
    auto found = things.find(deed.thing);  // none where an older world was loaded meanwhile
    if (found == things.end()) return;
    if (deed.kind == Deed::Destroy)
      things.erase(found);
    else
      found->second.values[deed.name] = deed.value;
  }

  // --- What people do

  void Act(Person& person) {
    if (!person.isConnected) {
      // Back only when the server has noticed the loss: with backAt at 10.8 and noticedAt at 11.5,
      // not before 11.5.
      if (person.noticedAt < 0 && Clock::UnscaledTime() >= person.backAt) Enter(person);
      return;
    }
    // Acts in about one frame of three.
    if (Below(3)) return;
    std::vector<NetworkObject*> own;
    for (auto& object : person.client->NetObjects())
      if (object && object->HasControl()) own.push_back(object);
    // Out of 400: 30 make something, 330 change, 10 destroy, 26 call "Trip", 2 leave and 2 vanish.
    // Whoever owns nothing makes something whatever was drawn.
    int what = Below(400);
    if (what < 30 || own.empty()) return Make(person);
    NetworkObject& object = *own[static_cast<size_t>(Below(static_cast<int>(own.size())))];
    if (what < 360) return Change(person, object);
    if (what < 370) {
      person.client->NetDestroy(object);
      person.undertaken.push_back({Deed::Destroy, object.UniqueId, {}, {}, {}});
    } else if (what < 396) {
      object.RPC("Trip");
    } else if (what < 398) {
      Leave(person);
    } else {
      Vanish(person);
    }
  }
  void Make(Person& person) {
    bool isBroken = !Below(20);
    Vec3 place = Place();
    // Numbers are shared by all people and not used again, so one number means one thing
    // throughout the trial.
    person.client->NetInstantiate(resources[isBroken], place, {}, ++lastThing);
    person.undertaken.push_back({Deed::Make, lastThing, isBroken ? "broken" : "", {}, place});
  }
  void Change(Person& person, NetworkObject& object) {
    if (!Below(12)) {
      bool on = !object.node.IsActive();
      object.node.SetActive(on);
      return Undertake(person, object, "active", on);
    }
    const char* name = kNames[Below(4)];
    Value value = Below(1000) + 1;
    if (name == kNames[2]) value = fmt::format("شمارهٔ {}", Below(1000));
    if (name == kNames[3]) value = Place();
    if (TextOf(Present(object, name, value)) == TextOf(value)) return;  // that would change nothing
    object.SetParam(name, value);
    Undertake(person, object, name, std::move(value));
  }
  // Says good-bye when all that it did has arrived.
  void Leave(Person& person) {
    // With something still under way nothing happens; a later draw may try again.
    if (!person.toServer.empty()) return;
    ++troubles["farewells"];
    person.client->ToServer = nullptr;
    LeaveServer(person);
    GoAway(person);
  }
  void Vanish(Person& person) {
    ++troubles["lost links"];
    // The server learns of it up to 2 s later and until then takes the player for present. What
    // was in the queues is lost in GoAway together with its deeds, so nobody is expected to see
    // it.
    person.noticedAt = Clock::UnscaledTime() + Below(2000) / 1000.0;
    if (Below(2)) {
      ++troubles["killed clients"];
      person.client->node.Destroy();
    } else {
      person.client->ToServer = nullptr;
    }
    GoAway(person);
  }
  void GoAway(Person& person) {
    person.isConnected = false;
    person.toServer.clear();
    person.toClient.clear();
    person.undertaken.clear();
    person.backAt = Clock::UnscaledTime() + Below(4000) / 1000.0;
  }

  // What befalls all of them.
  void Stir() {
    // Out of 1200 per frame: 4 store the world, 2 load it, 24 damage one. Before anything is
    // stored, a draw of 4 or 5 damages one, too.
    int what = Below(1200);
    if (what < 4) {
      stored = session.Snapshot();
      storedThings = things;
      for (auto& [number, thing] : storedThings)  // it will be found where it went
        if (auto moved = thing.values.find("position"); moved != thing.values.end())
          thing.place = std::get<Vec3>(moved->second);
    } else if (what < 6 && !stored.empty()) {
      ++troubles["loaded worlds"];
      if (!session.LoadSnapshot(stored)) return Fail("A stored world can't be loaded.");
      things = storedThings;
      // Everybody gets a new picture below, so having made a thing no longer counts as a reason to
      // see it.
      for (Person& person : people) person.made.clear();
      for (auto& player : std::vector(session.Players())) session.SendSnapshot(*player);
    } else if (what < 30) {
      SendDamagedWorld(people[static_cast<size_t>(Below(static_cast<int>(people.size())))]);
    }
  }
  void SendDamagedWorld(Person& person) {
    if (!person.client || !person.isConnected) return;
    ++troubles["damaged worlds"];
    Bytes world = session.Snapshot();
    // Cuts off at least one byte and leaves at least one: of 100 bytes 1 to 99 remain.
    world.resize(world.size() - 1 - static_cast<size_t>(Below(static_cast<int>(world.size()) - 1)));
    uint32_t id = person.client->MyPlayerId;
    double time = person.client->Time();
    // Handed over directly, past the queue, so that a change of id or time can only come from this
    // packet.
    person.client->OnIncomeBytes(ByteWriter()
                                     .Double(session.Time())
                                     .UInt16(1)
                                     .Byte(static_cast<uint8_t>(ServerPacket::Snapshot))
                                     .Block(ByteWriter().Int32(77).Block(world).data)
                                     .data);
    if (person.client->MyPlayerId != id || person.client->Time() != time)
      Fail("A damaged world changed who or when a client is.");
  }

  // --- At the end

  void Compare(Person& person) {
    std::set<int> seen;
    for (auto& object : person.client->NetObjects()) {
      if (!object) return Fail(person.account + " kept a thing that is gone.");
      auto found = things.find(object->UniqueId);
      std::string who =
          fmt::format("{} (delay {:.3f} s) sees thing {}", person.account, person.delay, object->UniqueId);
      if (found == things.end()) return Fail(who + ", which was destroyed.");
      const Thing& thing = found->second;
      if (!object->Owner || object->Owner->AccountId != thing.owner)
        return Fail(who + " with another owner.");
      // Only what the server has heard of is compared; parameters that nobody set are passed over.
      for (auto& [name, value] : thing.values) {
        Value there = Present(*object, name, value);
        if (TextOf(there) != TextOf(value))
          return Fail(fmt::format("{} of {}{} with \"{}\" {} instead of {}.", who, thing.owner,
                                  object->IsMirror ? " (mirrored)" : "", name, TextOf(there), TextOf(value)));
      }
      // The loop above compared the parameter; this asks whether the node itself follows it.
      auto active = thing.values.find("active");
      if (active != thing.values.end() && object->node.IsActive() != std::get<bool>(active->second))
        return Fail(who + (object->node.IsActive() ? " that is hidden." : " not."));
      seen.insert(object->UniqueId);
    }
    for (auto& [number, thing] : things) {
      // With a radius of 300, a thing 301 away must be seen and one 302 away needn't be. Seeing
      // more than that is no fault. The place is where the thing was made, or where it stood when
      // a world loaded since was stored.
      bool isNear = Distance(thing.place, person.view) - 1 - person.radius <= 0;
      if (thing.canBeBuilt && (isNear || person.made.contains(number)) && !seen.contains(number))
        return Fail(fmt::format("{} misses thing {} of {}.", person.account, number, thing.owner));
    }
  }

  // The first problem stays; later ones often follow from it.
  void Fail(std::string what) {
    if (problem.empty()) problem = std::move(what);
  }

  std::mt19937 random;
  SGameSession session;
  // A deque, because callbacks keep references to its people, and adding at the end leaves those
  // valid.
  std::deque<Person> people;
  std::vector<int32_t> resources;
  Things things, storedThings;
  Bytes stored;
  int lastThing = 0, deeds = 0;
  std::map<std::string, int> troubles;
  std::string problem;
};

}  // namespace

JsonObject RunWorld(const Options& options) {
  Headless::Reset();
  Log::SetConsole(false);
  World world(options.seed);
  world.Run();
  JsonObject result = world.Result();
  // Components and callbacks of the clients point into `world`, so whatever the reset still runs
  // must find it alive.
  Frame::Reset();  // while the world still stands
  return result;
}

}  // namespace soak
