#include <fmt/format.h>

#include <random>

#include "platform/Log.h"

#include "realtime/GameNetwork.h"
#include "realtime/NetworkObjectUtil.h"
#include "realtime/VirtualGameServer.h"
#include "tests/support/TestHost.h"

namespace realtime {
namespace {

using namespace platform::Headless;

// One server and four clients, all in this process.
class SharedWorldTest : public TestHost {
 protected:
  SharedWorldTest() {
    ball = NetResources::Add("Things/Ball", [](NetworkObject& object) {
      object.AnswerCall(
          "Kick", Bind(object, [&object](const Player* caller, const std::vector<Value>& values) {
            object.node.name = fmt::format("kicked by {} {} times", caller ? caller->AccountId : "-",
                                           std::get<int32_t>(values.at(0)));
          }));
    });
    server = Scenes::Root().AddChild("Server").Add<VirtualGameServerHandler>();
    server->node.SetActive(true);
    for (int i = 0; i < 4; ++i) AddClient(fmt::format("player {}", i));
  }

  GameNetworkHandler& AddClient(const std::string& account) {
    Node& node = Scenes::Root().AddChild(account);
    clients.push_back(node.Add<GameNetworkHandler>());
    node.SetActive(true);
    EXPECT_TRUE(server->Join(*clients.back(), account, 1e6f));
    return *clients.back();
  }
  uint32_t Make(int client, Vec3 position = {}) {
    size_t before = server->gameSession.ObjectCount();
    clients[client]->NetInstantiate(ball, position, {});
    Advance(0.3);
    EXPECT_EQ(server->gameSession.ObjectCount(), before + 1);
    return clients[client]->NetObjects().back()->Id;
  }

  // Everybody holds the server's objects, with their owners and parameters.
  void ExpectAgreement() {
    size_t count = server->gameSession.ObjectCount();
    for (auto& client : clients) {
      size_t own = 0;
      for (auto& object : client->NetObjects()) {
        ASSERT_TRUE(object);
        own += !object->IsMirror;
        SNetworkObject* truth = server->gameSession.GetObject(object->Id);
        ASSERT_TRUE(truth);
        EXPECT_EQ(object->Owner ? object->Owner->AccountId : "", truth->Owner ? truth->Owner->AccountId : "");
        EXPECT_EQ(object->IsOwner(), truth->Owner && truth->Owner->AccountId == client->node.name);
        for (const char* name : {"speed", "height"}) {
          int32_t expected = -1;
          for (auto& param : truth->Params())
            if (param->hash == NetworkObject::NameToHash(name)) expected = std::get<int32_t>(param->value);
          EXPECT_EQ(object->GetInt(name, -1), expected) << client->node.name << " about " << object->Id;
        }
      }
      EXPECT_EQ(own, count) << client->node.name;
    }
  }

  int32_t ball = 0;
  Ref<VirtualGameServerHandler> server;
  std::vector<Ref<GameNetworkHandler>> clients;
};

TEST_F(SharedWorldTest, SharesThingsParametersAndCalls) {
  uint32_t id = Make(0);
  NetworkObject& mine = *clients[0]->GetObject(id);
  NetworkObject& theirs = *clients[2]->GetObject(id);
  EXPECT_TRUE(mine.HasControl());
  EXPECT_FALSE(mine.TargetMirror->HasControl());
  EXPECT_FALSE(theirs.IsOwner());

  int changes = 0;
  theirs.OnChangeParam("speed", Bind(theirs, [&] { ++changes; }));
  mine.SetInt("speed", 5);
  theirs.SetInt("speed", 99);  // not its own: the server won't have it
  Advance(0.3);
  EXPECT_EQ(theirs.GetInt("speed", 0), 5);
  mine.SetInt("speed", 6);
  mine.node.SetActive(false);
  Advance(0.3);
  EXPECT_EQ(theirs.GetInt("speed", 0), 6);
  EXPECT_EQ(mine.TargetMirror->GetInt("speed", 0), 6);
  EXPECT_FALSE(theirs.node.IsActive());
  EXPECT_EQ(changes, 2);

  int kicks = 0;
  mine.AnswerCall("Kick", Bind(mine, [&](const Player*, const std::vector<Value>&) { ++kicks; }));
  clients[3]->GetObject(id)->RPC("Kick", {int32_t{3}});
  clients[3]->GetObject(id)->RPC("Kick", {int32_t{4}}, NetRPCMode::ToOwner);
  EXPECT_FALSE(mine.RPC("Kick", std::vector<Value>(256)));
  Advance(0.3);
  EXPECT_EQ(theirs.node.name, "kicked by player 3 3 times");
  EXPECT_EQ(mine.node.name, "kicked by player 3 4 times");
  EXPECT_EQ(kicks, 2);

  // Whoever comes late gets all of it.
  NetworkObject* late = nullptr;
  GameNetworkHandler& newcomer = AddClient("late");
  Advance(0.3);
  ASSERT_TRUE(late = newcomer.GetObject(id));
  EXPECT_EQ(late->GetInt("speed", 0), 6);
  EXPECT_EQ(late->Owner->AccountId, "player 0");

  clients[1]->NetDestroy(theirs);
  Advance(0.3);
  EXPECT_TRUE(clients[2]->GetObject(id));
  clients[0]->NetDestroy(mine);
  Advance(0.3);
  ExpectAgreement();
  EXPECT_EQ(newcomer.GetObject(id), nullptr);
}

TEST_F(SharedWorldTest, WhatOneThingDoesWrongHarmsNoOther) {
  int32_t broken =
      NetResources::Add("Things/Broken", [](NetworkObject&) { throw std::runtime_error("broken"); });
  int32_t clumsy = NetResources::Add("Things/Clumsy", [](NetworkObject& object) {
    object.AnswerCall("Trip", Bind(object, [](const Player*, const std::vector<Value>&) {
                        throw std::runtime_error("tripped");
                      }));
  });
  clients[0]->NetInstantiate(broken, {}, {});
  clients[0]->NetInstantiate(clumsy, {}, {});
  clients[0]->NetInstantiate(ball, {NAN, 0, 0}, {});
  Advance(0.3);
  EXPECT_EQ(server->gameSession.ObjectCount(), 2u);
  uint32_t id = Make(0);
  for (auto& client : clients) EXPECT_EQ(client->GetObject(id - 2), nullptr);
  NetworkObject& mine = *clients[0]->GetObject(id);
  clients[1]->GetObject(id - 1)->RPC("Trip");
  mine.SetVector3("position", {1, 2, 3});
  mine.SetVector3("position", {NAN, 0, 0});
  Advance(0.3);
  EXPECT_EQ(clients[1]->GetObject(id)->GetVector3("position"), (Vec3{1, 2, 3}));
}

TEST_F(SharedWorldTest, ChangesOfUnseenThingsDelayNoOthers) {
  Node& node = Scenes::Root().AddChild("short-sighted");
  auto& client = node.Add<GameNetworkHandler>();
  node.SetActive(true);
  ASSERT_TRUE(server->Join(client, "short-sighted", 10));
  uint32_t near = Make(0), far = Make(0, {5000, 0, 0});
  ASSERT_TRUE(client.GetObject(near));
  ASSERT_FALSE(client.GetObject(far));
  for (int32_t i = 1; i <= 20; ++i) {
    clients[0]->GetObject(far)->SetInt("speed", i);
    clients[0]->GetObject(near)->SetInt("speed", i);
    Advance(0.04);
    EXPECT_EQ(client.GetObject(near)->GetInt("speed", 0), i);
  }
}

TEST_F(SharedWorldTest, WhoStandsNearNowHearsOfThings) {
  SGameSession& session = server->gameSession;
  constexpr Vec3 kFar{500, 0, 0};
  auto walk = [&](int client, Vec3 place) {
    session.GetPlayer(clients[client]->node.name)->ViewSphere->SetPositionAndRadius(place, 10);
  };
  walk(1, {});
  walk(2, kFar);
  uint32_t first = Make(0);
  walk(1, kFar);
  walk(2, {});
  uint32_t second = Make(0);
  EXPECT_TRUE(clients[1]->GetObject(first));
  EXPECT_FALSE(clients[2]->GetObject(first));
  EXPECT_FALSE(clients[1]->GetObject(second));
  EXPECT_TRUE(clients[2]->GetObject(second));

  NetworkObject& seen = *clients[1]->GetObject(first);
  auto kick = [&](int32_t times) {
    clients[0]->GetObject(first)->RPC("Kick", {times});
    Advance(0.3);
  };
  kick(1);
  session.GetObject(first)->WorldObject->SetPosition(kFar);
  EXPECT_EQ(seen.node.name, "Things/Ball 1");
  kick(2);
  EXPECT_EQ(seen.node.name, "kicked by player 0 2 times");
}

TEST_F(SharedWorldTest, WhatComesIntoViewIsUsableAtOnce) {
  SGameSession& session = server->gameSession;
  SPlayer& player = *session.GetPlayer("player 1");
  player.ViewSphere->OnEnterBody.Add(Bind(player, [&](World::Sphere& body) {
    auto& thing = dynamic_cast<SNetworkObject&>(*body.tag);
    session.UpdateParam(thing, NetworkObject::NameToHash("speed"), 4, session.Time());
    session.SendToAll(thing, ServerPacket::Clock, ByteWriter().Double(session.Time()).data);
  }));
  uint32_t id = Make(0);
  EXPECT_EQ(clients[1]->GetObject(id)->GetInt("speed", 0), 4);

  // A coin that lies under the player's feet.
  player.ViewSphere->OnEnterBody.Add(Bind(player, [&](World::Sphere& body) {
    session.DestroyNetObject(dynamic_cast<SNetworkObject&>(*body.tag));
  }));
  EXPECT_FALSE(session.NetInstantiate({.resource = ball}));
  Advance(0.3);
  ExpectAgreement();
}

TEST_F(SharedWorldTest, TheServersOwnCodeMakesAndChangesThings) {
  SGameSession& session = server->gameSession;
  int32_t speed = NetworkObject::NameToHash("speed");
  Advance(0.3);
  // Known to both sides under an id that the game has chosen.
  SNetworkObject& gate = *session.CreateNetObject({.id = 70, .resource = ball});
  auto& built = Scenes::Root().AddChild("Gate").Add<NetworkObject>([](NetworkObject& made) { made.Id = 70; });
  EXPECT_TRUE(clients[1]->RegisterNetObject(built));
  EXPECT_FALSE(clients[1]->RegisterNetObject(built));
  SNetworkObject& made = *session.NetInstantiate({.resource = ball});
  EXPECT_EQ(made.record.id, 71u);
  Advance(0.3);
  session.UpdateParam(gate, speed, 4, session.Time());
  session.UpdateParam(made, speed, 5, session.Time());
  Advance(0.3);
  EXPECT_EQ(built.GetInt("speed", 0), 4);
  EXPECT_EQ(clients[1]->GetObject(71)->GetInt("speed", 0), 5);
  GameNetworkHandler& late = AddClient("late");
  Advance(0.3);
  EXPECT_NEAR(late.GetObject(71)->LocalSetTime("speed"), -0.3f, 0.02f);
}

TEST_F(SharedWorldTest, WhoseClientVanishedMayComeBack) {
  uint32_t id = Make(0);
  auto& second = Scenes::Root().AddChild("second").Add<GameNetworkHandler>();
  second.node.SetActive(true);
  EXPECT_FALSE(server->Join(second, "player 0"));
  server->Leave(second, "player 0");  // it isn't the one who plays
  EXPECT_TRUE(server->gameSession.GetPlayer("player 0"));
  clients[0]->node.Destroy();
  Advance(0.3);
  EXPECT_TRUE(clients[1]->GetPlayer("player 0")) << "who has left is still known";
  EXPECT_TRUE(server->Join(second, "player 0"));
  Advance(0.3);
  EXPECT_TRUE(second.GetObject(id)->IsOwner());

  // Whoever has nothing there comes back as somebody new.
  second.NetDestroy(*second.GetObject(id));
  Advance(0.3);
  server->Leave(second, "player 0");
  EXPECT_TRUE(server->Join(second, "player 0"));
  Advance(0.3);
  EXPECT_EQ(clients[1]->GetPlayer("player 0")->Id, second.MyPlayerId);
}

TEST_F(SharedWorldTest, CountsWholePackets) {
  Make(0);
  SGameSession session;
  ASSERT_TRUE(session.LoadSnapshot(server->gameSession.Snapshot()));
  auto& client = Scenes::Root().AddChild("counter").Add<GameNetworkHandler>();
  client.node.SetActive(true);
  int64_t expected = 0;
  session.EnterPlayer("counter", 1e6f, {}, [&](ByteView packet) {
    expected += static_cast<int64_t>(packet.size()) - 15 + 10;  // without the batch's header
    client.OnIncomeBytes(packet);
  });
  for (int i = 0; i < 2; ++i) {  // the first clock brings the snapshot, which sets the time back
    session.Advance(0.1);
    Advance(0.3);
  }
  EXPECT_GT(expected, 100);
  EXPECT_EQ(client.InputBytes(), expected);
}

// The bytes of both directions, as written down in the table of packets.
TEST_F(SharedWorldTest, SpeaksItsWire) {
  Bytes heard;
  SGameSession session;
  auto player =
      session.EnterPlayer("ab", 10, {}, [&](ByteView packet) { heard.assign(packet.begin(), packet.end()); });
  EXPECT_EQ(heard, (Bytes{0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 3, 7, 0, 0, 0, 1, 0, 0, 0, 2, 'a', 'b'}));
  EXPECT_EQ(session.Snapshot().size(), 25u);
  // A ping is answered with its own four bytes.
  Bytes batch{1, 0, 17, 0, 0, 0, 12, 0, 0, 0, 0, 0, 0, 0, 0, 4, 0, 0, 0, 1, 2, 3, 4};
  session.OnData(*player, batch);
  EXPECT_EQ(heard, (Bytes{0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 13, 4, 0, 0, 0, 1, 2, 3, 4}));

  std::vector<Bytes> sent;
  clients[0]->ToServer = [&](ByteView packets) { sent.emplace_back(packets.begin(), packets.end()); };
  clients[0]->MyPlayerId = 0;
  Advance(0.02);
  clients[0]->SendPakcet(ClientPacket::Call, Bytes{9});
  double stamp = clients[0]->ServerTime();
  Advance(0.01);
  ASSERT_FALSE(sent.empty());
  Bytes expected{1, 0, 14, 0, 0, 0, 15, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 9};
  std::memcpy(expected.data() + 7, &stamp, sizeof stamp);
  EXPECT_EQ(sent.back(), expected);
}

// Players make, change and destroy things while their links are cut and the world is stored and loaded.
TEST_F(SharedWorldTest, AgreesAfterLostLinksAndLoadedWorlds) {
  std::minstd_rand generator(11);
  auto below = [&](size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(generator); };
  std::vector<bool> cut(4);
  Bytes stored;
  for (int step = 0; step < 600; ++step) {
    size_t at = below(4);
    GameNetworkHandler& client = *clients[at];
    std::vector<Ref<NetworkObject>> own;
    for (auto& object : client.NetObjects())
      if (object && object->HasControl()) own.push_back(object);
    size_t what = below(100);
    if (what < 15 || own.empty())
      client.NetInstantiate(ball, {static_cast<float>(below(900)), 0, 0}, {});
    else if (what < 80)
      own[below(own.size())]->SetInt(below(2) ? "speed" : "height", static_cast<int32_t>(below(50)));
    else if (what < 85)
      client.NetDestroy(*own[below(own.size())]);
    else if (what < 92 && !cut[at])
      cut[at] = true, server->Leave(client, client.node.name);
    else if (what < 98 && cut[at])
      cut[at] = false, server->Join(client, client.node.name, 1e6f);
    else if (what == 98)
      stored = server->gameSession.Snapshot();
    else if (!stored.empty())
      EXPECT_TRUE(server->LoadSnapshot(stored));
    Advance(0.02);
  }
  for (size_t i = 0; i < 4; ++i) {
    if (!cut[i]) server->Leave(*clients[i], clients[i]->node.name);
    EXPECT_TRUE(server->Join(*clients[i], clients[i]->node.name, 1e6f));
  }
  Advance(0.5);
  EXPECT_GT(server->gameSession.ObjectCount(), 10u);
  ExpectAgreement();
}

TEST_F(SharedWorldTest, DamagedDataChangesNothing) {
  uint32_t id = Make(1, {5, 0, 0});
  clients[1]->GetObject(id)->SetParam("name", std::string("توپ"));
  Advance(0.3);
  Bytes whole = server->gameSession.Snapshot();
  for (size_t length = 0; length < whole.size(); ++length)
    ASSERT_FALSE(server->gameSession.LoadSnapshot(ByteView(whole).first(length))) << length;
  EXPECT_EQ(server->gameSession.Snapshot(), whole);

  Log::SetConsole(false);
  std::minstd_rand generator(5);
  auto player = server->gameSession.GetPlayer("player 2");
  for (int i = 0; i < 20'000; ++i) {
    Bytes noise(generator() % 60);
    for (uint8_t& byte : noise) byte = static_cast<uint8_t>(generator() % 4 ? generator() % 21 : generator());
    if (noise.size() > 10) noise[0] = 1, noise[1] = 0;
    server->gameSession.OnData(*player, noise);
    // A sound frame around a damaged packet: those of each type reach their reader.
    ByteWriter batch;
    batch.Double(server->gameSession.Time())
        .UInt16(1)
        .Byte(static_cast<uint8_t>(generator() % 21))
        .Block(noise);
    clients[3]->OnIncomeBytes(noise);
    clients[3]->OnIncomeBytes(batch.data);
  }
  Advance(1);
  Log::SetConsole(true);
  server->Leave(*clients[3], "player 3");
  server->Join(*clients[3], "player 3", 1e6f);
  Advance(0.5);
  ASSERT_TRUE(clients[3]->GetObject(id));
  EXPECT_EQ(clients[3]->GetObject(id)->GetParam<std::string>("name"), "توپ");
}

class SandboxTest : public TestHost {};

TEST_F(SandboxTest, AWorldIsStoredAndComesBackByItsKeys) {
  int32_t box = NetResources::Add(
      "Things/Box", [](NetworkObject& object) { object.node.AddChild("Lid").AddChild("Handle"); });
  StartSandbox();
  GameNetworkHandler& client = GameNetworkHandler::Instance();
  Advance(0.3);
  GameNetwork::Instantiate(box, {1, 2, 0});
  Advance(0.3);
  ASSERT_EQ(client.NetObjects().size(), 2u) << "the thing and its mirror";
  NetworkObject& thing = *client.NetObjects()[0];
  EXPECT_EQ(NetworkObjectUtil::GetPath(*thing.node.Find("Handle"), thing.node), "Lid/Handle");
  thing.SetVector2("size", {3, 4});
  EXPECT_EQ(thing.GetVector2("size"), Vec2(3, 4));
  Press(Key::G);
  Press(Key::H);
  EXPECT_TRUE(client.NetObjects().empty());
  Press(Key::J);
  Advance(0.3);
  EXPECT_EQ(client.NetObjects().size(), 2u);
  EXPECT_GT(GameNetwork::NetworkUsage(), GameNetwork::NetworkOutBytes());
}

}  // namespace
}  // namespace realtime
