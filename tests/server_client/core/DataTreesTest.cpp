#include "tests/server_client/core/ServerStand.h"

namespace server_client {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class DataTrees : public ServerClientTest {
 protected:
  static FlexData Skin() { return QuarnServer::ClientFlexData()["Inventory"]["Skin"]; }

  // The changes that the last login handed over.
  std::string HandedOver(const char* key = "DiffFlexData.Client") {
    for (auto request = stand->requests.rbegin(); request != stand->requests.rend(); ++request)
      if (request->first == "Login") return WriteJson(request->second.at("OfflineData").at(key));
    return "no login";
  }
};

TEST_F(DataTrees, LocalChangesTravelOnceForEachTree) {
  GoOnline();
  Skin().SetString("gold");
  QuarnServer::ClientFlexData()["Inventory"]["Frame"].SetInt(3);
  QuarnServer::ProfileFlexData()["Progress"]["XP"].SetInt(7);
  ASSERT_TRUE(Until(2, stand->requests));
  Settle();
  EXPECT_THAT(stand->Inputs("FlexData.Update"),
              ElementsAre(R"({"DomainName":"Client","Diff":{"Inventory":{"Skin":"gold","Frame":3}}})",
                          R"({"DomainName":"Profile","Diff":{"Progress":{"XP":7}}})"));
}

TEST_F(DataTrees, TheServersChangesAreHeardAndNotSentBack) {
  GoOnline();
  Tracked here;
  std::string heard;
  QuarnServer::ClientFlexData()["Resource"]["Coin"].OnChange().Add(
      Bind(here, [&](const std::string&, const std::string& value, const FlexData&) { heard += value; }));
  // A round trip brings them before its answer.
  stand->answers["FlexData.Update"] = [&](auto&) {
    stand->Push(R"({"type":"FlexData.Update","DomainName":"Client","Diff":{"Resource":{"Coin":4500}}})");
    return JsonObject();
  };
  bool done = false;
  QuarnServer::CheckSyncClientFlexData(Bind(here, [&] {
    EXPECT_EQ(heard, "4500");
    done = true;
  }));
  ASSERT_TRUE(Until([&] { return done; }));
  Settle();
  EXPECT_THAT(stand->Inputs("FlexData.Update"), ElementsAre(R"({"DomainName":"Client","Diff":{}})"));
}

TEST_F(DataTrees, AnOfflineChangeSurvivesACrashAndIsHandedOverOnce) {
  GoOnline();
  QuarnServer::Disconnect(false);
  ASSERT_TRUE(Until([] { return !QuarnServer::IsOnline(); }));
  Skin().SetString("gold");
  QuarnServer::SetNickname("Mina");
  Tracked here;
  QuarnServer::CheckSyncClientFlexData(Bind(here, [] { ADD_FAILURE() << "Nobody answered."; }));
  Frames(130);  // a save comes about once a second
  Settle();
  Crash();

  QuarnServer::Wakeup();
  EXPECT_EQ(Skin().asString(), "gold");
  QuarnServer::Connect();
  ASSERT_TRUE(Until([] { return QuarnServer::IsOnline(); }));
  EXPECT_EQ(HandedOver(), R"({"Inventory":{"Skin":"gold"}})");
  EXPECT_EQ(HandedOver("Nickname"), R"("Mina")");
  EXPECT_EQ(HandedOver("SaveNumberId"), R"("12")");

  Restart();
  QuarnServer::Connect();
  ASSERT_TRUE(Until([] { return QuarnServer::IsOnline(); }));
  EXPECT_EQ(HandedOver(), "{}");
}

// The session may die while the client still takes itself for online.
TEST_F(DataTrees, AChangeWithoutAnswerIsHandedOverAtTheNextLogin) {
  GoOnline();
  stand->answers["FlexData.Update"] = [](auto&) { return std::nullopt; };
  Skin().SetString("gold");
  ASSERT_TRUE(Until(1, stand->requests));
  Skin().SetString("silver");
  ASSERT_TRUE(Until(2, stand->requests));
  stand->session->End();
  ASSERT_TRUE(Until([] { return !QuarnServer::IsOnline(); }));
  QuarnServer::Connect();
  ASSERT_TRUE(Until([] { return QuarnServer::IsOnline(); }));
  EXPECT_EQ(HandedOver(), R"({"Inventory":{"Skin":"silver"}})");
}

TEST_F(DataTrees, AnOldChangeNeverOverwritesANewerOne) {
  GoOnline();
  stand->answers["FlexData.Update"] = [](auto&) { return std::nullopt; };
  Skin().SetString("gold");
  ASSERT_TRUE(Until(1, stand->requests));
  stand->answers.erase("FlexData.Update");
  Skin().SetString("silver");
  ASSERT_TRUE(Until(2, stand->requests));
  Settle();
  stand->session->End();
  ASSERT_TRUE(Until([] { return !QuarnServer::IsOnline(); }));
  QuarnServer::Connect();
  ASSERT_TRUE(Until([] { return QuarnServer::IsOnline(); }));
  EXPECT_EQ(HandedOver(), "{}");
}

TEST_F(DataTrees, ARefusedLoginOfAnotherPlayerLosesNothing) {
  GoOnline();
  std::string own = QuarnServer::LoginToken();
  QuarnServer::Disconnect(false);
  ASSERT_TRUE(Until([] { return !QuarnServer::IsOnline(); }));
  Skin().SetString("gold");
  auto logIn = std::exchange(stand->answers["Login"], [](auto&) {
    return JsonObject{{"Status", "LimitedAccount"}, {"HighestAvailableVersion", 1.7}};
  });
  QuarnServer::SetLoginToken("tok-other");
  QuarnServer::Connect();
  ASSERT_TRUE(Until(1, stand->requests));
  Settle();
  EXPECT_EQ(HandedOver(), "{}");
  stand->answers["Login"] = logIn;
  QuarnServer::SetLoginToken(own);
  QuarnServer::Connect();
  ASSERT_TRUE(Until([] { return QuarnServer::IsOnline(); }));
  EXPECT_EQ(HandedOver(), R"({"Inventory":{"Skin":"gold"}})");
}

TEST_F(DataTrees, AChangeDuringTheLoginOutlivesTheNewTrees) {
  GoOnline();
  stand->answers["Login"] = [&](auto&) {
    Skin().SetString("gold");
    return JsonObject{{"Status", "Success"}, {"HighestAvailableVersion", 1.7}};
  };
  QuarnServer::Connect();
  ASSERT_TRUE(Until([] { return QuarnServer::IsOnline(); }));
  EXPECT_EQ(HandedOver(), "{}");
  EXPECT_EQ(Skin().asString(), "gold");
  ASSERT_TRUE(Until([&] { return !stand->Inputs("FlexData.Update").empty(); }));
  EXPECT_THAT(stand->Inputs("FlexData.Update"),
              ElementsAre(R"({"DomainName":"Client","Diff":{"Inventory":{"Skin":"gold"}}})"));

  // Another player's trees are none of its business.
  stand->answers["Content"] = [&](auto&) {
    Skin().SetString("silver");
    JsonObject content = SmallContent();
    content["AccountId"] = "acc-2";
    return content;
  };
  QuarnServer::Connect();
  ASSERT_TRUE(Until([] { return QuarnServer::AccountId() == "acc-2"; }));
  EXPECT_EQ(Skin().asString(), "plain");
}

TEST_F(DataTrees, AnotherPlayerDoesNotInheritChanges) {
  GoOnline();
  QuarnServer::Disconnect(false);
  ASSERT_TRUE(Until([] { return !QuarnServer::IsOnline(); }));
  Skin().SetString("gold");
  Frames(10);
  Skin().SetString("silver");
  auto logInAs = [&](const char* token) {
    QuarnServer::SetLoginToken(token);
    QuarnServer::Connect();
    ASSERT_TRUE(Until([] { return QuarnServer::IsOnline(); }));
    EXPECT_EQ(HandedOver(), "{}");
  };
  logInAs("tok-other");

  // Nor those that only the save still knows.
  QuarnServer::Disconnect(false);
  ASSERT_TRUE(Until([] { return !QuarnServer::IsOnline(); }));
  Skin().SetString("gold");
  Restart();
  QuarnServer::Wakeup();
  logInAs("tok-third");
}

TEST_F(DataTrees, AChangeDuringALostLoginIsHandedOverOnce) {
  stand->answers["Login"] = [](auto&) { return std::nullopt; };
  QuarnServer::Connect();
  ASSERT_TRUE(Until([&] { return !stand->Inputs("Login").empty(); }));
  Skin().SetString("gold");
  Frames(10);
  stand->answers["Login"] = [](auto&) {
    return JsonObject{{"Status", "Success"}, {"HighestAvailableVersion", 1.7}};
  };
  GoOnline();
  EXPECT_EQ(Skin().asString(), "plain");  // the server has heard of it, and decided
}

TEST_F(DataTrees, TheLastSaveWins) {
  QuarnServer::Wakeup();
  for (int i = 0; i < 10; ++i) {
    Skin().SetInt(i);
    Frames(61);
  }
  Skin().SetInt(10);
  Restart();
  QuarnServer::Wakeup();
  EXPECT_EQ(Skin().asInt(), 10);
}

TEST_F(DataTrees, ADamagedSaveLeavesEmptyTreesAndAWorkingClient) {
  GoOnline();
  Restart();
  for (auto& file : std::filesystem::recursive_directory_iterator(folder.path / "qprefs"))
    if (file.is_regular_file()) std::filesystem::resize_file(file.path(), file.file_size() / 2);
  QuarnServer::Wakeup();
  EXPECT_THAT(QuarnServer::ClientFlexData().GetProperties(), IsEmpty());
  GoOnline();
}

}  // namespace
}  // namespace server_client
