// From the menu to a table.
#include <fmt/format.h>

#include "match/Surroundings.h"
#include "match/TableConfig.h"
#include "shell/menu/FooterMenu.h"
#include "shell/menu/FriendlyMatchUIManager.h"
#include "shell/menu/MainMenuButtons.h"
#include "shell/menu/MatchmakingManager.h"
#include "social/ChatRoomUI.h"
#include "tests/app/AppTest.h"
#include "tests/support/ServerProgram.h"

namespace app {
namespace {

using testing::ElementsAre;

class CallsTest : public AppTest {
 protected:
  // Calls of that procedure, the latest last. The answer to it goes by the id that stands before its name.
  size_t Calls(std::string_view procedure) const {
    return static_cast<size_t>(
        std::ranges::count_if(stand.frames, [&](auto& frame) { return IsCall(frame, procedure); }));
  }
  void Answer(std::string_view procedure, std::string_view value) {
    ASSERT_TRUE(WaitFor([&] { return Calls(procedure) > 0; }));
    auto call = std::ranges::find_if(stand.frames, [&](auto& frame) { return IsCall(frame, procedure); });
    framework::ByteReader reader(*call);
    reader.Byte(), reader.ShortText(), reader.ShortText();
    std::string id = reader.ShortText();
    stand.frames.erase(call);
    stand.Push(framework::ByteWriter().Byte(2).ShortText(id).Byte(1).ShortText("").Text(value).data);
  }
  static bool IsCall(const Bytes& frame, std::string_view procedure) {
    return std::string_view(reinterpret_cast<const char*>(frame.data()), frame.size()).find(procedure) !=
           std::string_view::npos;
  }
};

// Three tables, and a server that leaves every search open.
class PlayTest : public CallsTest {
 protected:
  void SetUp() override {
    stand.answers["Content"] = [](auto&) {
      JsonObject content = server_client::SmallContent();
      JsonArray tables{
          {{"titleFa", "میز دو"}, {"modeName", "Table_2"}},
          {{"titleFa", "کودتا"}, {"modeName", "Coup"}, {"handsPerRound", 1}, {"coupOnJack", false}},
          {{"titleFa", "میز چهار"}, {"modeName", "Table_4"}, {"entryCost", 90000}}};
      JsonObject property{{"name", "TablesData"}, {"type", "String"}, {"data", WriteJson(tables)}};
      content["Entities"] = WriteJson(JsonArray{
          {{"name", "TablesConfig"}, {"group", "Manager"}, {"properties", JsonArray{std::move(property)}}},
          {{"name", "Economy"}, {"group", "Manager"}, {"properties", JsonArray()}}});
      return content;
    };
    stand.answers["Match.Make"] = [this](auto&) {
      ids.push_back(stand.askedId);
      return std::nullopt;
    };
    GoToMenu();
    Tap("Play");
    ASSERT_TRUE(Shows("Table1"));
    Advance(1);
  }

  using CallsTest::Answer;
  bool Search(const char* card) {
    size_t before = ids.size();
    return Tap(std::string(card) + "/Play") && WaitFor([&] { return ids.size() > before; });
  }
  void Answer(size_t search, std::string_view result) {
    stand.Push(fmt::format(R"({{"type":"Response","data":{{"id":"{}","result":{}}}}})", ids[search], result));
  }
  void OpenLobby() {
    stand.Push(
        R"({"type":"Lobby.Set","Data":{"Id":"l1","UniqueId":"L1","MatchName":"main","Members":[{"AccountId":"acc-1001","Nickname":"Sara","IsOnline":true,"Avatar":"{}","FlexData":{}}]}})");
  }
  static bool IsSearching() { return shell::MatchmakingManager::Instance->IsMatching(); }

  std::vector<std::string> ids;  // of the searches
};

TEST_F(PlayTest, AsksForTheChosenTable) {
  EXPECT_EQ(TextOf("Table2/Hands"), "1");
  ASSERT_TRUE(Search("Table1"));
  EXPECT_TRUE(IsVisible("MatchmakingPanel"));
  EXPECT_TRUE(HasText("در حال جستجو..."));
  Advance(2.5);
  EXPECT_EQ(TextOf("Timer"), "2");
  Press(Key::Escape);
  Advance(1);
  EXPECT_FALSE(IsVisible("MatchmakingPanel"));
  ASSERT_TRUE(Search("Table2"));
  EXPECT_THAT(
      stand.Inputs("Match.Make"),
      ElementsAre(
          R"({"MatchName":"main","flexData":{"ModeName":"Table_2","WinsNeeded":3}})",
          R"({"MatchName":"match_coup","flexData":{"ModeName":"Coup","WinsNeeded":3,"CoupOnCut":true,"CoupOnJack":false}})"));
}

TEST_F(PlayTest, AnOlderSearchTouchesNothing) {
  ASSERT_TRUE(Search("Table1"));
  Tap("MatchmakingPanel/Cancel");
  Advance(1);
  EXPECT_EQ(stand.Inputs("Match.Cancel").size(), 0u);
  OpenLobby();  // the server had not heard of the cancellation yet
  EXPECT_TRUE(WaitFor([&] { return stand.Inputs("Match.Cancel").size() == 1; }));
  stand.Push(R"({"type":"Lobby.UnSet"})");

  ASSERT_TRUE(Search("Table1"));
  OpenLobby();
  ASSERT_TRUE(WaitFor([] { return HasText("Sara"); }));
  Answer(0, R"({"Status":"Faild","error":"cancelled"})");
  Live(0.5);
  EXPECT_TRUE(IsSearching());
  Answer(1, R"({"Status":"NotEnoughCoin","error":"no coins"})");
  EXPECT_TRUE(WaitFor([] { return !IsSearching(); }));
  EXPECT_EQ(stand.Inputs("Match.Cancel").size(), 1u);
  Advance(1);
  ASSERT_TRUE(Search("Table1"));
  Tap("MatchmakingPanel/Cancel");
  Answer(
      2,
      R"({"Status":"Success","GameSession":{"Id":"m1","Members":[],"Config":{"Name":"main","Teams":2,"TeamMembers":2,"NetworkMode":1}}})");
  EXPECT_TRUE(Comes("GameScene - Copy"));
}

TEST_F(PlayTest, AMatchIsFoundWhoseAnswerWasLostHoweverLateItBegan) {
  int looks = 0;
  stand.answers["Match.History"] = [&](auto&) {
    JsonObject match{{"Id", "m1"},
                     {"MatchName", "main"},
                     {"ClientFlexData", JsonObject()},
                     {"Live", ++looks == 2},
                     {"DateTime", "2027-01-02T00:00:00Z"},
                     {"Members", JsonArray()}};
    return JsonObject{{"Data", {{"Success", true}, {"Total", 1}, {"Items", JsonArray{match}}}}};
  };
  ASSERT_TRUE(Search("Table1"));
  Advance(21);
  ASSERT_TRUE(WaitFor([&] { return looks == 1; }));
  Live(0.5);
  EXPECT_TRUE(IsSearching());
  stand.MatchRuns("m1", "main");
  Advance(20);
  EXPECT_TRUE(Comes("GameScene - Copy"));
}

TEST_F(PlayTest, ShowsWhatATableCostsNow) {
  stand.answers["Entity.Update"] = [](auto&) {
    JsonObject property{{"name", "TablesData"}, {"type", "String"}, {"data", R"([{"entryCost":700}])"}};
    JsonObject entity{{"name", "TablesConfig"}, {"group", "Manager"}, {"properties", JsonArray{property}}};
    return JsonObject{{"Success", true}, {"Data", WriteJson(entity)}};
  };
  Tap("Back");
  Advance(1);
  Tap("Play");
  EXPECT_TRUE(WaitFor([] { return HasText("700"); })) << VisibleTree();
}

TEST_F(PlayTest, ShowsAWayOutWhereTheFeeIsTooHigh) {
  ASSERT_TRUE(Tap("Table3/Play"));
  Advance(1);
  EXPECT_FALSE(IsSearching());
  ASSERT_TRUE(Tap("OpenStore"));
  Advance(1);
  EXPECT_EQ(shell::FooterMenu::Instance->CurrentTab(), shell::FooterMenu::kShop);
  EXPECT_TRUE(ids.empty());
}

TEST_F(PlayTest, WhoeverLeavesWhileTheCoinsAreOnTheirWayKeepsThem) {
  stand.Push(R"({"type":"FlexData.Update","DomainName":"Client","Diff":{"Resource":{"Cash":200}}})");
  ASSERT_TRUE(WaitFor([] { return QuarnServer::ClientFlexData()["Resource"]["Cash"].asInt() == 200; }));
  ASSERT_TRUE(Tap("Table3/Play"));
  Advance(1);
  ASSERT_TRUE(Tap("PayWithCash/Confirm"));
  ASSERT_TRUE(WaitFor([&] { return Calls("ExchangeCashForCoin") == 1; }));
  Advance(1);
  ASSERT_TRUE(Tap("MatchmakingPanel/Cancel"));
  stand.Push(R"({"type":"FlexData.Update","DomainName":"Client","Diff":{"Resource":{"Coin":90000}}})");
  Answer("ExchangeCashForCoin", R"({"Status":"Success"})");
  Live(0.5);
  EXPECT_TRUE(ids.empty());
  EXPECT_FALSE(IsVisible("MatchmakingPanel"));
}

// A friendly room on a server that answers as the test says.
class RoomScreenTest : public CallsTest {
 protected:
  void SetUp() override {
    stand.answers["Content"] = [](auto&) {
      JsonObject content = server_client::SmallContent();
      content["Entities"] = R"([{"name":"FriendlyMatch","group":"Manager","properties":[]}])";
      content["FlexData.Profile"].as_object()["Progress"] = {{"XP", 1000}};
      return content;
    };
    stand.answers["Match.Make"] = [](auto&) { return std::nullopt; };
    GoToMenu();
    Tap("PrivateTable");
    Advance(1);
    Answer("GetActiveRoomCode", kNoRoom);
  }
  void Create() {
    ASSERT_TRUE(Tap("CreateRoom"));
    Answer("GetActiveRoomCode", kNoRoom);
    Answer("GenerateRoomCode", R"({"success":true,"roomCode":"K7QZ"})");
    ASSERT_TRUE(Shows("FriendlyLobby"));
    Advance(1);
  }
  void OpenLobby() {
    ShowLobby();
    ASSERT_TRUE(WaitFor([] { return Find("StartGame")->Get<Button>()->IsInteractable(); }));
  }
  void ShowLobby() {
    stand.Push(
        R"({"type":"Lobby.Set","Data":{"Id":"l1","UniqueId":"L1","MatchName":"FriendlyMatch","Members":[)"
        R"({"AccountId":"acc-1001","Nickname":"Sara","IsOnline":true,"Avatar":"{}","FlexData":{"Seat":0}},)"
        R"({"AccountId":"a2","Nickname":"Ali","IsOnline":true,"Avatar":"{}","FlexData":{"Seat":2}}]}})");
  }

  static constexpr char kNoRoom[] = R"({"success":true,"roomCode":""})";
  static constexpr char kOwnRoom[] = R"({"success":true,"roomCode":"K7QZ","isHost":true})";
  static constexpr char kOpen[] = R"({"success":true,"handsCount":7,"host":"acc-1001"})";
};

TEST_F(RoomScreenTest, ItsHostIsHeard) {
  // An answer that never comes.
  ASSERT_TRUE(Tap("CreateRoom"));
  Live(1);
  stand.frames.clear();
  Advance(90);
  ASSERT_TRUE(IsVisible("FriendlyNotice"));
  Advance(1);
  Tap("FriendlyNotice/CloseButton");
  Advance(1);
  Tap("JoinCode");
  Type(" K7QZ");  // copied
  Tap("JoinRoom");
  Live(1);
  EXPECT_FALSE(Find("JoinRoom")->Get<Button>()->IsInteractable());
  Advance(10);  // it costs nothing to ask again
  EXPECT_TRUE(Find("JoinRoom")->Get<Button>()->IsInteractable());

  Create();
  Tap("StartGame");  // there is no lobby yet that could hear it
  Live(0.2);
  EXPECT_EQ(Calls("DestroyRoom"), 0u);
  OpenLobby();
  stand.messages.clear();
  Tap("SwapRight");
  EXPECT_EQ(Scenes::Find<shell::FriendlyLobby>()->playerSlots[1].playerNameText->Text(), "Ali");
  Tap("Hands۷");
  Tap("StartGame");
  ASSERT_TRUE(WaitFor([&] { return Calls("DestroyRoom") == 1 && stand.messages.size() >= 3; }));
  std::vector<std::string> said;
  for (auto& message : stand.messages) said.push_back(TextOf(Find(*Find(message, "Data"), "Message")));
  EXPECT_THAT(said, ElementsAre("SWAP_PLAYERS_1", "SYNC_HANDS_7", "PLAY_WITH_BOT"));

  Advance(21);  // perhaps the match runs, and only the answer was lost
  EXPECT_TRUE(WaitFor([&] { return stand.Inputs("Match.History").size() == 1; }));
  EXPECT_THAT(stand.Inputs("Match.History"), ElementsAre(testing::HasSubstr("FriendlyMatch")));
}

TEST_F(RoomScreenTest, AGuestSeesWhatTheHostHasChosenMeanwhile) {
  Tap("JoinCode");
  Type("K7QZ");
  Tap("JoinRoom");
  Answer("ValidateRoomCode", R"({"success":true,"handsCount":5,"host":"a2"})");
  ASSERT_TRUE(Shows("FriendlyLobby"));
  ShowLobby();
  Answer("ValidateRoomCode", R"({"success":true,"handsCount":7,"host":"a2"})");
  EXPECT_TRUE(WaitFor([] { return Scenes::Find<shell::FriendlyLobby>()->ChosenHands() == 7; }));
}

TEST_F(RoomScreenTest, SaysWhyTheGoldenPassOpensInsteadOfARoom) {
  stand.Push(
      R"({"type":"FlexData.Update","DomainName":"Client","Diff":{"FriendlyRoom":{"FreeRoomsCreated":5}}})");
  ASSERT_TRUE(
      WaitFor([] { return QuarnServer::ClientFlexData()["FriendlyRoom"]["FreeRoomsCreated"].asInt() == 5; }));
  shell::FriendlyMatchUIManager::Instance->OpenFriendlyMenu();
  Advance(1);
  EXPECT_TRUE(TextOf("FreeRooms").ends_with(": 0")) << TextOf("FreeRooms");
  ASSERT_TRUE(Tap("CreateRoom"));
  for (int looks = 2; looks > 0; --looks) Answer("GetActiveRoomCode", kNoRoom);
  EXPECT_TRUE(WaitFor([] { return HasText("میز رایگان باقی نمانده است"); }));
  EXPECT_EQ(Calls("GenerateRoomCode"), 0u);
}

TEST_F(RoomScreenTest, ARoomIsFoundWhoseAnswerWasLost) {
  ASSERT_TRUE(Tap("CreateRoom"));
  Answer("GetActiveRoomCode", kNoRoom);
  ASSERT_TRUE(WaitFor([&] { return Calls("GenerateRoomCode") == 1; }));
  Advance(10);
  EXPECT_FALSE(
      Find("CreateRoom")->Get<Button>()->IsInteractable());  // until it is known whether there is one
  Answer("GetActiveRoomCode", kOwnRoom);
  Answer("ValidateRoomCode", kOpen);
  EXPECT_TRUE(Shows("FriendlyLobby"));
  EXPECT_FALSE(IsVisible("FriendlyNotice"));
}

TEST_F(RoomScreenTest, FriendsWhoWaitForTheirHostSeeHimAgain) {
  ASSERT_TRUE(Tap("CreateRoom"));
  Answer("GetActiveRoomCode", kOwnRoom);
  Answer("ValidateRoomCode", kOpen);
  EXPECT_TRUE(Shows("FriendlyLobby"));
  EXPECT_EQ(Calls("GenerateRoomCode"), 0u);
}

TEST_F(RoomScreenTest, ARoomThatIsClearedMeanwhileIsNotEntered) {
  shell::FriendlyMatchUIManager::Instance->OpenFriendlyMenu();
  Answer("GetActiveRoomCode", kOwnRoom);
  Answer("ValidateRoomCode", kOpen);
  ASSERT_TRUE(Shows("ResumeRoom"));
  Advance(1);
  ASSERT_TRUE(Tap("CreateRoom"));
  Answer("GetActiveRoomCode", kOwnRoom);
  ASSERT_TRUE(Tap("ClearResume"));
  Answer("ValidateRoomCode", kOpen);
  Answer("GenerateRoomCode", R"({"success":true,"roomCode":"K8QZ"})");
  EXPECT_TRUE(WaitFor([] { return TextOf("FriendlyLobby/RoomCode") == "K8QZ"; }));
}

TEST_F(RoomScreenTest, ChatsInviteToTheRoomUntilItCloses) {
  auto& chats = *social::ChatRoomUI::Instance;
  const QuarnServer::Person ali("Ali");
  Create();
  std::string code;
  shell::FriendlyMatchUIManager::Instance->CreateRoomFromChat(
      Bind(chats, [&](const std::string& got) { code = got; }), {});
  EXPECT_EQ(code, "K7QZ");
  ASSERT_TRUE(Tap("InviteFriends"));
  chats.OpenPrivateChatWithInvite("a2", ali, code);
  Advance(1);
  OpenLobby();
  Answer("ValidateRoomCode", R"({"success":false})");
  ASSERT_TRUE(Shows("FriendlyNotice"));
  Advance(1);
  EXPECT_FALSE(IsVisible("FriendsPopup"));
  EXPECT_FALSE(IsVisible("PrivateChatPanel"));

  chats.OpenPrivateChat("a2", ali);  // about anything else
  Scenes::Find<shell::FriendlyLobby>()->Close();
  Advance(1);
  EXPECT_TRUE(IsVisible("PrivateChatPanel"));
}

TEST_F(RoomScreenTest, AnInvitationThatFailedIsToldAboveTheNewRoom) {
  auto& rooms = *shell::FriendlyMatchUIManager::Instance;
  rooms.CreateRoomFromChat(Bind(rooms, [&](const std::string&) { rooms.ShowChatActionNotice("نشد"); }), {});
  Answer("GetActiveRoomCode", kNoRoom);
  Answer("GenerateRoomCode", R"({"success":true,"roomCode":"K7QZ"})");
  ASSERT_TRUE(Shows("FriendlyLobby"));
  Advance(1);
  EXPECT_TRUE(Tap("FriendlyNotice/CloseButton"));
}

TEST_F(RoomScreenTest, TheFriendsPageAlsoHearsOfARoomThatWasLost) {
  auto& home = *shell::FooterMenu::Instance->mainMenuButtons;
  home.OnBackClicked();
  Advance(1);
  home.OnDorhamiClicked();
  Advance(1);
  ASSERT_TRUE(Tap("OpenTable"));
  Answer("GetActiveRoomCode", kNoRoom);
  ASSERT_TRUE(WaitFor([&] { return Calls("GenerateRoomCode") == 1; }));
  Advance(10);
  Answer("GetActiveRoomCode", kNoRoom);
  EXPECT_TRUE(Shows("FriendlyNotice"));
  EXPECT_TRUE(Find("OpenTable")->Get<Button>()->IsInteractable());
}

TEST_F(RoomScreenTest, WhoeverIsTakenFromTheRoomHearsThatItIsOpen) {
  Create();
  OpenLobby();
  Tap("StartGame");  // which nobody has heard
  Live(0.2);
  stand.frames.clear();
  Scenes::Load("Menu");  // as after a new login
  Answer("GetActiveRoomCode", kOwnRoom);
  Answer("ValidateRoomCode", kOpen);
  EXPECT_TRUE(WaitFor([&] { return HasText("میز دوستانه باز است"); }));
  Advance(5);

  Scenes::Load("Menu");  // as after a match elsewhere
  Live(0.5);
  EXPECT_EQ(Calls("GetActiveRoomCode"), 0u);
  Tap("PrivateTable");
  Answer("GetActiveRoomCode", kOwnRoom);
  Answer("ValidateRoomCode", kOpen);
  ASSERT_TRUE(Shows("ResumeRoom"));
  Advance(1);
  ASSERT_TRUE(Tap("Resume"));
  Answer("GetActiveRoomCode", kOwnRoom);
  Answer("ValidateRoomCode", R"({"success":false})");
  EXPECT_TRUE(WaitFor([&] { return HasText("میز دوستانه بسته شده"); }));
}

TEST_F(RoomScreenTest, NobodyIsTakenToItFromAnotherPage) {
  auto& menu = *shell::FooterMenu::Instance;
  auto& chats = *social::ChatRoomUI::Instance;
  auto leave = [&](const std::function<void()>& goElsewhere) {
    Answer("GetActiveRoomCode", kNoRoom);
    ASSERT_TRUE(WaitFor([&] { return Calls("GenerateRoomCode") == 1; }));
    goElsewhere();
    Answer("GenerateRoomCode", R"({"success":true,"roomCode":"K7QZ"})");
    Live(0.5);
    EXPECT_FALSE(IsVisible("FriendlyLobby"));
    EXPECT_TRUE(HasText("میز دوستانه باز است"));
    shell::FriendlyMatchUIManager::Instance->OpenFriendlyMenu();
    Answer("GetActiveRoomCode", kOwnRoom);
    Answer("ValidateRoomCode", kOpen);
    ASSERT_TRUE(Shows("ResumeRoom"));
    Advance(1);
    Tap("ClearResume");
  };
  ASSERT_TRUE(Tap("CreateRoom"));
  leave([] { Tap("PrivateTablePanel/Back"); });

  bool isPublished = false, isCompleted = false;
  auto createFromChat = [&] {
    shell::FriendlyMatchUIManager::Instance->CreateRoomFromChat(
        Bind(chats, [&](const std::string&) { isPublished = true; }),
        Bind(chats, [&] { isCompleted = true; }));
  };
  chats.OpenPrivateChat("a2", QuarnServer::Person("Ali"));
  Advance(1);
  createFromChat();
  leave([&] { chats.CloseChatUI(); });
  menu.OpenTab(shell::FooterMenu::kSocial);
  Advance(1);
  createFromChat();
  leave([&] { menu.OpenTab(shell::FooterMenu::kShop); });
  EXPECT_FALSE(isPublished);
  EXPECT_TRUE(isCompleted);

  menu.OpenTab(shell::FooterMenu::kSocial);
  Advance(1);
  createFromChat();
  Answer("GetActiveRoomCode", kNoRoom);
  Answer("GenerateRoomCode", R"({"success":true,"roomCode":"K7QZ"})");
  EXPECT_TRUE(Shows("FriendlyLobby"));
  EXPECT_TRUE(isPublished);
}

TEST_F(RoomScreenTest, WhoeverLeavesAsTheMatchBeginsStaysInTheMenu) {
  std::string asked;
  stand.answers["Match.Make"] = [&](auto&) {
    asked = stand.askedId;
    return std::nullopt;
  };
  Create();
  ASSERT_TRUE(WaitFor([&] { return !asked.empty(); }));
  OpenLobby();
  Tap("StartGame");
  ASSERT_TRUE(Tap("LeaveRoom"));
  stand.Push(fmt::format(
      R"({{"type":"Response","data":{{"id":"{}","result":{{"Status":"Success","GameSession":{{"Id":"m-0001",)"
      R"("Config":{{"Name":"FriendlyMatch","Teams":2,"TeamMembers":2,"NetworkMode":1}},"Members":[]}}}}}}}})",
      asked));
  EXPECT_TRUE(WaitFor([&] { return Calls(R"({"Type":"Giveup"})") == 1; }));
  Live(0.5);
  EXPECT_EQ(Scenes::Active(), "Menu");
  EXPECT_FALSE(server_client::QuarnServer::HasGameSession());
  shell::FriendlyMatchUIManager::Instance->OpenFriendlyMenu();
  Answer("GetActiveRoomCode", kNoRoom);
  Advance(1);
  Create();
  OpenLobby();  // which can be started as well
}

// Against the game server itself: it fills the table with bots.
TEST_F(AppTest, SitsDownAtATable) {
  ServerProgram program({"--bot-wait", "0.3", "--start-delay", "0"});
  UseServer("ws://127.0.0.1:" + std::to_string(program.port));
  GoToMenu();
  CloseThePresent();
  Tap("Play");
  ASSERT_TRUE(Shows("Table1"));
  Advance(1);
  ASSERT_TRUE(Tap("Table1/Play"));
  EXPECT_TRUE(Comes("GameScene - Copy"));
  auto table = match::TableConfigManager::GetActiveMode();
  ASSERT_TRUE(table);
  EXPECT_EQ(table->modeName, "Table_1_v2");
  match::Services->ApplyVoiceExtension("Ali");
  match::Services->PrepareMatchChat("match_1");
  EXPECT_TRUE(WaitFor([] { return HasText("برای همه باز کرد"); }));
  EXPECT_TRUE(social::ChatRoomUI::Instance->openMatchBtns.at(0)->node.IsActive());
}

// The match runs and is paid for, but nobody has told the player.
TEST_F(AppTest, SitsDownAtATableWhoseAnswerWasLost) {
  for (bool isCancelled : {false, true}) {
    SCOPED_TRACE(isCancelled);
    ServerProgram program({"--bot-wait", "0.2", "--start-delay", "0", "--do", "answer Match.Make never"});
    QuarnServer::SetLoginToken("");
    UseServer("ws://127.0.0.1:" + std::to_string(program.port));
    GoToMenu();
    CloseThePresent();
    Tap("Play");
    ASSERT_TRUE(Shows("Table1"));
    Advance(1);
    ASSERT_TRUE(Tap("Table1/Play"));
    ASSERT_TRUE(
        WaitFor([&] { return program.Tell("status").find(R"("RunningMatches":1)") != std::string::npos; }));
    EXPECT_EQ(Scenes::Active(), "Menu");
    isCancelled ? (void)Tap("MatchmakingPanel/Cancel") : Advance(20);
    EXPECT_TRUE(Comes("GameScene - Copy"));
  }
}

}  // namespace
}  // namespace app
