#include <fmt/format.h>

#include "tests/server_client/core/ServerStand.h"

namespace server_client {
namespace {

using QuarnServer::ResponseClass;
using testing::ElementsAre;
using testing::MatchesRegex;

TEST_F(ServerClientTest, AFailingAnswerDoesNotStopTheNext) {
  GoOnline();
  Tracked here;
  int answered = 0;
  QuarnServer::Request("First", {},
                       Bind(here, [](const ResponseClass&) { throw std::runtime_error("a bad day"); }));
  QuarnServer::Request("Second", {{"a", 1}}, Bind(here, [&](const ResponseClass& response) {
                         EXPECT_EQ(WriteJson(response.result), "{}");
                         ++answered;
                       }));
  ASSERT_TRUE(Until([&] { return answered == 1; }));
  // Junk, unknown pushes and answers nobody waits for pass by.
  for (const char* text :
       {"[", "7", "{}", R"({"type":"Response"})", R"({"type":"Response","data":{"id":"0"}})",
        R"({"type":"News"})", R"({"type":"News"})", R"({"type":"FlexData.Update","DomainName":"Client"})",
        R"({"type":"FlexData.Update","DomainName":"Client","Diff":{"a":[1]}})",
        R"({"type":"Entity.Update","Data":"{"})"})
    stand->Push(text);
  stand->Push(Bytes{});
  stand->Push(Bytes{2, 200});
  stand->Push(Bytes{10, 1, 2, 3, 4, 255, 255, 255, 255});
  stand->Push(Bytes{99});
  QuarnServer::Request("Third", {}, Bind(here, [&](const ResponseClass&) { ++answered; }));
  ASSERT_TRUE(Until([&] { return answered == 2; }));
  EXPECT_TRUE(QuarnServer::IsOnline());
  EXPECT_EQ(std::ranges::count(log, "[Server] It tells of the unknown \"News\"."), 1)
      << "the soak fails on it";
}

TEST_F(ServerClientTest, AnswersTheServersOwnRequests) {
  GoOnline();
  stand->messages.clear();
  stand->Push(R"({"type":"Request","Name":"Dance","Id":"77","Input":{}})");
  stand->Push(
      R"({"type":"Request","Name":"WebRequest:GET","Id":"78","Input":{"Url":"file:///etc/hostname"}})");
  ASSERT_TRUE(Until(2, stand->messages));
  EXPECT_EQ(WriteJson(stand->messages[0]),
            R"({"type":"Response","Data":{"Id":"77","Result":null,"Error":"NotFoundRequestName"}})");
  EXPECT_TRUE(stand->messages[1].at("Data").at("Result").is_null());
  EXPECT_TRUE(stand->messages[1].at("Data").at("Error").is_string());
}

TEST_F(ServerClientTest, FindsEntitiesAndKeepsThemThroughUpdates) {
  GoOnline();
  EntityRef economy = QuarnServer::EntityManager::GetEntity("manager>ECONOMY");
  ASSERT_TRUE(economy);
  EXPECT_EQ((*economy)["Price"].AsInt(), 5);
  EXPECT_TRUE((*economy)["price"].notExist);
  EXPECT_TRUE((*economy)["price"].AsBoolDef(true));

  Tracked here;
  std::string events;
  economy->OnUpdate.Add(Bind(here, [&](Entity& changed) { events += changed["Price"].AsString(); }));
  economy->OnRemove.Add(Bind(here, [&](Entity&) { events += " gone"; }));
  stand->Push(R"({"type":"Entity.Update","Name":"Economy","Group":"Manager","Data":
      "{\"name\":\"Economy\",\"group\":\"Manager\",\"properties\":[{\"name\":\"Price\",\"type\":\"Int\",\"data\":\"9\"}]}"})");
  stand->Push(R"({"type":"Entity.Update","Name":"economy","Group":"Manager","Data":null})");
  ASSERT_TRUE(Until([&] { return !events.empty(); }));
  Settle();
  EXPECT_EQ(events, "9");
  EXPECT_EQ(QuarnServer::EntityManager::GetEntity("Economy", "Manager"), economy);
  stand->Push(R"({"type":"Entity.Update","Name":"Economy","Group":"Manager","Data":null})");
  ASSERT_TRUE(Until([&] { return events.size() > 1; }));
  EXPECT_FALSE(QuarnServer::EntityManager::GetEntity("Economy", "Manager"));

  // Whatever the answer says, the caller hears of it.
  stand->answers["Entity.Update"] = [&](auto&) {
    return JsonObject{{"Success", true}, {"Data", events.ends_with("!") ? "{" : R"({"properties":[]})"}};
  };
  for (int i = 0; i < 2; ++i) economy->Update(Bind(here, [&] { events += "!"; }));
  ASSERT_TRUE(Until([&] { return events.ends_with("!!"); }));
  EXPECT_FALSE(economy->HasProperty("Price"));
}

TEST_F(ServerClientTest, AsksForAListAndWhatItListsTogether) {
  GoOnline();
  auto offers = [](const char* names) {
    return fmt::format(
        R"({{"name":"Offers","group":"Manager","properties":[{{"name":"All","type":"String","data":"{}"}}]}})",
        names);
  };
  stand->Push(WriteJson(JsonObject{{"type", "Entity.Update"}, {"Data", offers("ab")}}));
  Settle();
  std::string asked, found;
  stand->answers["Entity.Update"] = [&](const JsonObject& input) {
    std::string name = TextOf(Find(input, "Name"));
    asked += name + " ";
    return name == "Offers" ? JsonObject{{"Success", true}, {"Data", offers("cb")}}
                            : JsonObject{{"Success", false}};
  };
  auto letters = [](const Entity& list) {
    std::vector<std::string> names;
    for (char letter : list["All"].AsString()) names.push_back({letter});
    return names;
  };
  Tracked here;
  QuarnServer::EntityManager::RefreshList(
      "Offers", "Manager", "Offers", letters,
      Bind(here, [&](const Entity& list, const std::vector<EntityRef>& items) {
        found += list["All"].AsString() + ":";
        for (auto& item : items) found += item->group + ">" + item->name + " ";
      }));
  ASSERT_TRUE(Until([&] { return !found.empty(); }));
  Settle();
  EXPECT_EQ(found, "cb:Offers>c Offers>b ");
  EXPECT_EQ(asked, "a b Offers c ") << "what was listed doesn't wait for the list";
}

TEST_F(ServerClientTest, PropertiesReadAsTheirKind) {
  auto property = [](std::string data) {
    Property made;
    made.data = std::move(data);
    return made;
  };
  GoOnline();
  EXPECT_EQ(property(" -7 ").AsInt(), -7);
  EXPECT_FALSE(property("7x").TryInt());
  EXPECT_TRUE(property("TRUE").AsBool());
  EXPECT_FLOAT_EQ(property("0,1,10,5,").AsCurve().Evalulate(5), 3);
  EXPECT_TRUE(property("Manager>Economy").AsEntity());
  EXPECT_FALSE(property("Manager>Nothing").AsEntity());
  EXPECT_FALSE(property(R"({"name":"Chest"})").AsEntity());
  EXPECT_EQ(property("Manager>Nothing,,Manager>Economy").AsArrayEntity().size(), 1u);
  Property embedded = property(R"({"name":"Chest","group":"Product","properties":[]})");
  ASSERT_TRUE(embedded.AsEntity());
  EXPECT_EQ(embedded.AsEntity()->name, "Chest");
  EXPECT_EQ(embedded.AsEntity(), embedded.AsEntity());
}

TEST_F(ServerClientTest, CallsProceduresOfEntities) {
  GoOnline();
  Tracked here;
  std::string heard;
  Entity room("FriendlyMatch", "Manager");
  room.RPC("GenerateRoomCode",
           Bind(here, [&](const RPCCallBack& result) { heard = result.Value + result.Error; }),
           {5, "x", true, {}});
  ASSERT_TRUE(Until(1, stand->frames));
  std::string sent(AsText(stand->frames[0]));
  std::string id = sent.substr(24, 8);
  EXPECT_THAT(id, MatchesRegex("[0-9A-F]+"));
  using namespace std::string_literals;
  EXPECT_EQ(sent, "\1\7Manager\15FriendlyMatch\10"s + id + "\20GenerateRoomCode" + "\1\5\0\0\0"s +
                      "\4\1\0\0\0x"s + "\3\1"s + "\0"s);
  std::string answer = "\2\10"s + id + "\1\0\3\0\0\0{ }"s;
  stand->Push(Bytes(answer.begin(), answer.end()));
  stand->Push(Bytes(answer.begin(), answer.end()));
  ASSERT_TRUE(Until([&] { return !heard.empty(); }));
  EXPECT_EQ(heard, "{ }");
}

}  // namespace
}  // namespace server_client
