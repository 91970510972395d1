#include "server_client/core/News.h"

#include "tests/server_client/services/ServicesTest.h"

namespace server_client {
namespace {

class Page : public Component {
 public:
  int drawn = 0;
  void OnCreate() override {
    Follow(*this, News::FriendRequests | News::Time, [this] { ++drawn; });
  }
};

TEST_F(ServicesTest, APageIsDrawnAnewForItsOwnNewsWhileItIsSeen) {
  Node& place = Scenes::Kept().AddChild("Page");
  Page& page = place.Add<Page>();
  place.SetActive(true);
  auto drawn = [&] {
    Frames(5);
    return std::exchange(page.drawn, 0);
  };

  std::string_view count =
      R"({"type":"Friends","Data":{"Type":"UpdateInboxRequestFriendBage","Data":{"count":2}}})";
  Push(count);
  EXPECT_EQ(drawn(), 1);
  Push(R"({"type":"FlexData.Update","DomainName":"Client","Diff":{}})");
  EXPECT_EQ(drawn(), 0);

  Frame::Run(7 * 3600);  // past midnight on the boards' clock
  EXPECT_EQ(drawn(), 0);
  Frame::Run(5 * 3600);
  EXPECT_EQ(drawn(), 1);
  // The server has more to do at midnight, and its word for that comes over a broken link.
  DateTime now = QuarnServer::ServerTime_utc();
  Push(R"({"type":"ServerTime","ServerTime_utc":")" + (now - TimeSpan::FromSeconds(40)).Iso() + R"("})");
  EXPECT_EQ(drawn(), 1);
  EXPECT_GE(QuarnServer::ServerTime_utc(), now);

  place.SetActive(false);
  Push(count);
  EXPECT_EQ(drawn(), 0);
}

}  // namespace
}  // namespace server_client
