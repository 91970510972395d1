#include "referee/Referee.h"

#include "tests/card_core/Modes.h"
#include "tests/match/MatchTest.h"

namespace match {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class RefereeTest : public MatchTest, public testing::WithParamInterface<std::string> {
 protected:
  JsonObject ResultAt(size_t frames, double time) {
    framework::MatchLog log{{{"Id", Relay::kId}}, relay.log, {}, static_cast<float>(time)};
    log.frames.resize(frames);
    return referee::ResultOf(log);
  }
};

TEST_P(RefereeTest, KnowsTheEndThatTheAppsReport) {
  const std::string& mode = GetParam();
  Sit(Table{.mode = mode, .wins = mode == "Shelem" ? 330 : 1, .people = {true, true, true, false}});
  Advance(15);
  At(0).SetEnabled(false);  // others play for a silent player, bots for those who are gone
  At(1).Giveup();
  Kill(2);
  Advance(30);
  At(0).SetEnabled(true);
  Return(2);
  ASSERT_TRUE(Until([&] { return !relay.finishes.empty(); }, 3000));

  // The first one to know it reports at once. All that came later changes nothing.
  size_t told = 0;
  while (told < relay.log.size() && AsText(relay.log[told]).find("FinishedGame") == std::string::npos) ++told;
  double time = relay.time;
  At(2).Giveup();
  Advance(1);
  for (JsonObject result : {ResultAt(told, time), ResultAt(relay.log.size(), relay.time)}) {
    EXPECT_EQ(WriteJson(*Find(result, "Info")), WriteJson(*Find(relay.finishes[0], "Info")));
    EXPECT_THAT(Find(result, "Giveup")->as_array(), ElementsAre(Json(2)));
  }
  EXPECT_THAT(ResultAt(told * 6 / 10, time), IsEmpty());
  EXPECT_THAT(ResultAt(told, time - 3), IsEmpty());  // the last cards lie on the table
  EXPECT_THAT(ResultAt(0, 0), IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Modes, RefereeTest, testing::ValuesIn(AllModes()),
                         [](auto& info) { return info.param; });

}  // namespace
}  // namespace match
