// Whoever asks the server is told exactly once, whatever becomes of the answer.
#include "server_client/core/ManagerCall.h"
#include "server_client/services/Friends.h"
#include "server_client/services/Match.h"
#include "tests/server_client/services/ServicesTest.h"

namespace server_client {
namespace {

using namespace QuarnServer;
using testing::ElementsAre;
using testing::IsEmpty;

class CallsTest : public ServicesTest {
 protected:
  Callback<const RPCCallBack&> Hear(const std::string& who) {
    return Bind(*stand, [this, who](const RPCCallBack& result) {
      told.push_back(who + (result.Success ? result.Value : result.Error));
    });
  }
  // The id of the last call, as the server reads it.
  std::string CallId() {
    EXPECT_TRUE(Until(1, stand->frames));
    Bytes frame = stand->frames.back();
    stand->frames.clear();
    ByteReader reader(frame);
    reader.Byte();
    reader.ShortText();
    reader.ShortText();
    return reader.ShortText();
  }
  void Reply(const std::string& id, const std::string& value) {
    ByteWriter writer;
    writer.Byte(2).ShortText(id).Bool(true).ShortText("").Text(value);
    Push(writer.data);
  }
  void Push(const Bytes& frame) {
    stand->Push(frame);
    Settle();
  }
  void Wait(int seconds) {
    for (int i = 0; i < seconds * 2; ++i) Frame::Run(0.5);
  }

  Entity shop{"Shop", "Manager"};
  std::vector<std::string> told;
};

TEST_F(CallsTest, AnAnswerIsToldOnceAndALateOneApart) {
  EntityManager::Call("Manager>Nobody", "Buy", Hear("buyer "));
  EXPECT_THAT(told, ElementsAre("buyer No such entity"));
  told.clear();
  shop.RPC("Buy", Hear("buyer "), {}, 10, Hear("late "));
  std::string id = CallId();
  Reply(id, "yes");
  Reply(id, "yes");
  Wait(20);
  EXPECT_THAT(told, ElementsAre("buyer yes"));

  told.clear();
  shop.RPC("Buy", Hear("buyer "), {}, 10, Hear("late "));
  id = CallId();
  Wait(8);
  Frame::Run(3600);  // an hour in the background is no waiting
  EXPECT_THAT(told, IsEmpty());
  Wait(2);
  EXPECT_THAT(told, ElementsAre("buyer No answer"));
  Reply(id, "yes");
  Reply(id, "yes");
  EXPECT_THAT(told, ElementsAre("buyer No answer", "late yes"));
}

TEST_F(CallsTest, TheNextLoginEndsWhatAFormerLinkCarried) {
  shop.RPC("Buy", Hear("buyer "), {}, kEndlessPatience, Hear("late "));
  CallId();
  OnLoginToServer().Add(Bind(*stand, [this] {
    told.push_back("login");
    shop.RPC("Buy", Hear("next "));
  }));
  LogIn("{}");
  EXPECT_THAT(told, ElementsAre("buyer No answer", "login"));
}

// Each service, each way to go wrong: a button that waits for it is free again.
TEST_F(CallsTest, AFailureOfAnyFormReachesWhoeverAsked) {
  using Friends::Result;
  for (const char* answer :
       {R"({"Error":"ServerError"})", "{}", R"({"Data":[]})", R"({"Data":{"Status":"x"}})"}) {
    Answer("Friends.SendFriendRequest", answer);
    Answer("Friends.Search", answer);
    Answer("Match.Make", R"({"Status":"Success","GameSession":{}})");
    auto sent = Ask<Result>([](auto done) { Friends::SendFriendRequest("acc-2", done); });
    EXPECT_EQ(sent.status, Result::Status::Error) << answer;
    auto found = Ask<Friends::SearchResult>([](auto done) { Friends::Search("a", done); });
    EXPECT_EQ(found.status, Friends::SearchResult::Status::Error) << answer;
    auto match = Ask<MatchResult>([](auto done) { Match::Make("main", {}, done); });
    EXPECT_EQ(match.Status, Status::Faild);
  }
}

TEST(ManagerCallTest, ARefusalIsNoLostConnection) {
  ManagerTexts texts{.lost = "lost", .refused = "refused"};
  struct {
    RPCCallBack result;
    const char* told;
    bool isLost = false;
  } cases[] = {{{false, kNoAnswer, ""}, "lost", true},
               {{false, "NotAvailable", ""}, "refused"},
               {{true, "", R"({"Status":"Error"})"}, "refused"},
               {{true, "", R"({"Status":"Error","Message":"why"})"}, "why"}};
  for (auto& [result, told, isLost] : cases) {
    ManagerReply reply = ReadReply(result, texts);
    EXPECT_FALSE(reply.succeeded);
    EXPECT_EQ(reply.error, told);
    EXPECT_EQ(reply.isLost, isLost);
  }
  EXPECT_NE(ReadReply({false, "NotAvailable", ""}, {}).error,
            "");  // also where a feature has no words for it
}

}  // namespace
}  // namespace server_client
