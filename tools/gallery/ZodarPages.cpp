// The bluffing game's table, in the middle of a match against bots.
#include <fmt/format.h>

#include "match/TableConfig.h"
#include "platform/ui/Headless.h"
#include "social/VoiceChatManager.h"
#include "table/CardDealAnimator.h"
#include "table/GameScene.h"
#include "tools/gallery/Page.h"

using namespace match;
using namespace table;

namespace {

DoviGameSession& Own() { return Its<DoviGameSession>(); }

std::function<void(Node&)> Table(int seed) {
  return [=](Node& root) {
    CurrentTable->CurrentMode = GameModeConfig{.modeName = "Zodar"};
    auto& session = root.AddChild("Session").Add<DoviGameSession>();
    session.Bots.minDelay = session.Bots.maxDelay = 1.2f;
    BotMatch match{.mode = "Zodar",
                   .seed = seed,
                   .switches = {{"ZodarDevilCard", true}},
                   .names = {"سارا", "Saman_92", "بهرام", "علیرضا محمدی‌نژاد"}};
    constexpr int kAvatars[] = {2, 4, 9, 12};
    for (size_t seat = 0; seat < 4; ++seat)
      match.avatars[seat] =
          FlexData::Parse(fmt::format(R"({{"Appearance":{{"Selected":"Avatar{:02}"}}}})", kAvatars[seat]));
    session.PlayAgainstBots(match);
    MatchScreen(root, session);
  };
}

// The player goes along until then: trusts whoever spoke before, or nobody.
void Until(const std::function<bool()>& reached, double seconds = 0.01, bool trusts = true) {
  for (int frame = 0; frame < 60 * 900; ++frame) {
    Headless::Advance(Headless::kFrame);
    if (reached()) break;
    if (!trusts && Own().CanLocalZodarCall())
      Own().RequestZodarCall();
    else if (Own().CanLocalZodarPlay())
      Own().RequestZodarPlay(Own().Zodar()->GetHand(0).first(1));
  }
  Headless::Advance(seconds);
}

void MyTurn() {
  Until([] { return Own().CanLocalZodarCall() && Own().Zodar()->PileCount() > 1; }, 0.8);
  auto& hand = Its<CardDealAnimator>().GetHand(0);
  for (size_t i = 0; i < std::min<size_t>(hand.size(), 2); ++i)
    hand[i]->node.Get<CardInteraction>()->Select();
}

std::function<void()> Shot(std::function<bool(const ZodarShot&)> isIt, double seconds, bool trusts = true) {
  return [=] {
    bool isFired = false;
    Tracked ears;
    Own().OnZodarShot.Add(Bind(ears, [&](const ZodarShot& shot) { isFired |= isIt(shot); }));
    Until([&] { return isFired; }, seconds, trusts);
  };
}

std::function<void()> Duty(std::function<bool(int player)> isIt, double seconds) {
  return [=] {
    Until(
        [&] {
          return Own().CurrentPhase() == GamePhase::ZodarPlaying && Own().Zodar()->IsForcedCall() &&
                 isIt(Own().CurrentTurnIndex());
        },
        seconds);
  };
}

// Everybody has a microphone.
void AmongPeople() {
  Own().node.Add<social::VoiceChatManager>();
  Own().ClientFlexData["MatchInfo"].Set("ChatRoomId", "1");
  for (auto& member : Own().Members) member.Type = sessions::MemberType::Player;
  MyTurn();
}

const AddPages kPages{
    {"ZodarDeal", Table(3), [] { Until([] { return Own().Zodar()->RoundNumber() == 1; }, 2.2); }, 0.01},
    {"ZodarClaim", Table(3), MyTurn, 0.6},
    {"ZodarVoices", Table(3), AmongPeople, 0.6},
    {"ZodarMustAccuse", Table(3), Duty([](int player) { return player == 0; }, 0.5), 0.01},
    {"ZodarOtherMustAccuse", Table(1), Duty([](int player) { return player == 3; }, 0.5), 0.01},
    {"ZodarForcedDuel", Table(3), Duty([](int player) { return player == 0; }, 2), 0.01},
    {"ZodarVerdict", Table(3),
     [] { Until([] { return Own().CurrentPhase() == GamePhase::ZodarShowdown; }, 1.5); }, 0.01},
    {"ZodarDrum", Table(3), Shot([](auto&) { return true; }, 0.8), 0.01},
    {"ZodarBang", Table(3), Shot([](auto& shot) { return shot.Died && shot.PlayerIndex != 0; }, 1.45), 0.01},
    {"ZodarOneIsOut", Table(3),
     [] { Until([] { return Own().Zodar()->AliveCount() < 4 && Own().CanLocalZodarPlay(); }, 0.8); }},
    {"ZodarEliminated", Table(5),
     Shot([](auto& shot) { return shot.Died && shot.PlayerIndex == 0; }, 2.3, false), 0.01},
    {"ZodarLeaveWhenOut", Table(1),
     [] {
       Duty([](int player) { return player == 3; }, 0.5)();
       Headless::Tap("GiveUpFlag");
     }},
    {"ZodarWon", Table(5), [] { Until([] { return Own().CurrentPhase() == GamePhase::MatchOver; }, 1.5); }},
};

}  // namespace
