// Whole matches in one program: every seat has its own session, link and clock, and a player who taps at
// once. Every frame moves them all, also those of a tap or a drag. A seat may show a real scene:
//
//   MatchTable game;
//   game.scenes[0] = table::GameScene;
//   game.plays[0] = false;  // the test taps for this one
//   game.Sit("Coup");
#pragma once

#include <fmt/format.h>

#include "match/DoviGameSession.h"
#include "platform/Log.h"
#include "platform/device/Preferences.h"
#include "platform/time/Clock.h"
#include "tests/sessions/Relay.h"

namespace match {

// The state that no player sees.
struct MatchProbe {
  DoviGameSession& s;
  auto& TurnToken() { return s.currentTurnToken; }
  auto& RoundSeed() { return s.roundSeed; }
  auto& BaseSeed() { return s.initialBaseSeed; }
  auto& Hand(int seat) { return s.players[seat].Hand; }
  BotDifficulty Level(int seat) { return s.CreateBotContext(seat).Difficulty; }
  int MissedTurns(int seat) { return s.attendance.MissedTurns(seat); }
  auto& RoundTrump() { return s.roundTrumpSuit; }
  auto& DealerIndex() { return s.roundDealerIndex; }
  auto& Rules() { return s.gameRules; }
  auto& DiscardedPoints() { return s.round.discardedPoints; }
  auto& Phase() { return s.currentPhase; }
  int32_t NextSeed() { return s.GenerateDeterministicSeed(); }
  void SetHand(int number, int reDeals) {
    s.currentHandInRound = number;
    s.redealCountInCurrentHand = reDeals;
  }
  bool IsSampled(std::string_view id) { return s.IsDesyncSampled(id); }
  static uint32_t Hash(uint32_t hash, int32_t value) { return DoviGameSession::HashValue(hash, value); }
  auto& LocalRandom() { return s.Bots.random; }
  int32_t BotSeed() { return s.GetBotAssignmentSeed(); }
  auto Ask(int seat) { return s.AskBot(seat); }
  bool IsLegal(int seat, const BotMove& move) { return s.IsLegalMove(seat, move); }
  int SeatToAct() { return s.SeatToAct(); }
  int ProxyRank(int seat) { return s.GetProxyRank(s.MyPlayerIndex(), seat); }
  auto Discards(std::string_view text, int seat) { return s.TryParseDiscards(text, s.players[seat]); }
};

class MatchTable {
 public:
  MatchTable() = default;
  MatchTable(const MatchTable&) = delete;
  ~MatchTable() {
    Log::RemoveListener(listener);
    if (clockwork) clockwork->node.Destroy();
    for (auto& app : apps)
      if (app) app->Destroy();  // it would reach for the relay
  }

  struct Table {
    std::string mode = "Table_1";
    int wins = 1;
    std::array<bool, 4> people = {true, true, true, true};  // the others are the server's bots
    int seed = 4711;
    std::string input = "{}";  // what else every player declares
    std::array<std::string, 4> names = {"P0", "P1", "P2", "P3"};
    std::array<std::string, 4> avatars = {"{}", "{}", "{}", "{}"};
  };

  void Sit(std::string mode) { Sit(Table{.mode = std::move(mode)}); }
  void Sit(const Table& setup) {
    table = setup;
    for (int seat = 0; seat < 4; ++seat) {
      relay.AddClient();
      if (table.people[seat]) Open(seat);
    }
    relay.Message(
        {{"Type", "SessionData"},
         {"Seed", table.seed},
         {"GameSession", ParseJsonObject(R"({"Config":{"Name":"match","Teams":2,"TeamMembers":2,)"
                                         R"("NetworkMode":1},"KeyEntities":"[]","DataEntities":"[]"})")},
         {"ClientFlexData", ParseJsonObject(R"({"MatchInfo":{"ChatRoomId":"r-0001"}})")}});
    for (int seat = 0; seat < 4; ++seat) Enter(seat);
    relay.Message(R"({"Type":"OnSessionStart"})");
  }

  // --- Coming and going
  void Open(int seat) {  // the app shows the table
    if (!clockwork) {
      Node& node = Scenes::Kept().AddChild("MatchTable");
      clockwork = node.Add<Clockwork>([this](Clockwork& c) { c.table = this; });
      node.SetActive(true);
    }
    Node& app = Scenes::Root().AddChild(fmt::format("Seat{}", seat)).Stretch();
    if (scenes[seat])
      scenes[seat](app);
    else
      app.Add<DoviGameSession>();
    DoviGameSession& session = *app.GetInChildren<DoviGameSession>();
    session.Link = relay.clients[seat].get();
    session.desyncSamplePercent = 100;
    if (prepare) prepare(session);
    sessions[seat] = session;
    apps[seat] = app;
    app.SetActive(true);
  }
  void Enter(int seat) {
    JsonObject input = ParseJsonObject(table.input);
    input["ModeName"] = table.mode;
    input["WinsNeeded"] = table.wins;
    bool person = table.people[seat];
    relay.Message({{"Type", "EnterMember"},
                   {"Member", JsonObject{{"Nickname", table.names[seat]},
                                         {"Avatar", table.avatars[seat]},
                                         {"PlayerId", seat + 1},
                                         {"TeamId", table.mode == "Zodar" ? seat + 1 : seat % 2 + 1},
                                         {"AccountId", person ? fmt::format("acc-{}", seat + 1) : ""},
                                         {"Type", person ? 1 : 2},
                                         {"FlexData", person ? input : JsonObject()},
                                         {"Left", false},
                                         {"Giveup", false},
                                         {"Resource", JsonObject()}}}});
  }
  void Leave(int seat) {  // the link is lost for good
    relay.clients[seat]->isOnline = false;
    relay.Message({{"Type", "ExitMember"}, {"PlayerId", seat + 1}});
  }
  void Kill(int seat) {  // and the app is gone
    Leave(seat);
    apps[seat]->Destroy();
  }
  void Return(int seat) {  // the app was started anew
    relay.clients[seat]->isOnline = true;
    relay.Replay(*relay.clients[seat]);
    Open(seat);
    Enter(seat);
  }

  // --- Time
  void Advance(double seconds) {
    for (double until = relay.time + seconds - 1e-6; relay.time < until;) Step();
  }
  void Step() { Frame::Run(frameLength ? frameLength() : 1.0 / 60); }
  // False when it didn't come to it within so much session time.
  bool Until(const std::function<bool()>& reached, double limit = 60) {
    for (double until = relay.time + limit; relay.time < until; Step())
      if (reached()) return true;
    return reached();
  }
  bool UntilAll(GamePhase phase, double limit = 60) {
    return Until(
        [&] {
          return std::all_of(sessions.begin(), sessions.end(),
                             [&](auto& s) { return !s || s->CurrentPhase() == phase; });
        },
        limit);
  }

  // Whoever is on turn taps the first thing that is allowed, the cards at random.
  void Play(DoviGameSession& s) {
    int own = s.MyPlayerIndex();
    if (s.IsCatchingUp() || own < 0 || s.IsBot(own)) return;
    if (s.IsLocalBidTurn())
      s.RequestPlaceBid(s.CurrentAuction()->CanPass() && random() % 3 ? 0 : s.CurrentAuction()->MinimumBid());
    if (s.IsLocalKittyTurn())
      s.RequestDiscardKitty(
          CardList(std::span(s.Players()[own].Hand.data(), static_cast<size_t>(s.KittySize()))));
    if (s.CurrentPhase() == GamePhase::ChoosingTrump && s.HakemIndex() == own && !s.IsReDealPending())
      s.RequestChooseTrump(static_cast<int>(random() % 4));
    if (s.CanUseLocalCardInteractions() && playsCards[own])
      if (CardList cards = s.GetPlayableCardsForPlayer(own); !cards.empty())
        s.RequestPlayCard(cards[static_cast<int>(random() % static_cast<unsigned>(cards.size()))].Id());
    if (s.CanLocalZodarPlay() && (random() % 3 || !s.CanLocalZodarCall()))
      s.RequestZodarPlay(s.Zodar()->GetHand(own).first(1));
    else if (s.CanLocalZodarCall())
      s.RequestZodarCall();
  }

  // --- What they say about each round: round and hash
  std::vector<std::string> Reports(int seat) const {
    std::vector<std::string> reports;
    for (const Relay::EntityCall& call : relay.clients[seat]->calls)
      if (call.procedure == "ReportRoundHash")
        reports.push_back(TextOf(Find(call.argument, "Round")) + " " + TextOf(Find(call.argument, "Hash")));
    return reports;
  }
  std::vector<std::string> CallsOf(int seat, std::string_view procedure) const {
    std::vector<std::string> found;
    for (const Relay::EntityCall& call : relay.clients[seat]->calls)
      if (call.procedure == procedure) found.push_back(WriteJson(call.argument));
    return found;
  }
  DoviGameSession& At(int seat) { return *sessions[seat]; }
  MatchProbe Probe(int seat) { return {*sessions[seat]}; }

  Table table;
  Relay relay;
  std::array<Ref<DoviGameSession>, 4> sessions;
  std::array<Ref<Node>, 4> apps;
  std::array<std::function<void(Node& root)>, 4> scenes;  // what a seat's app shows; none but its session
  std::array<bool, 4> plays = {true, true, true, true};   // whether the player taps at all
  std::array<bool, 4> playsCards = {true, true, true, true};
  std::function<void(DoviGameSession&)> prepare;  // settings and listeners of each new session
  std::function<double()> frameLength;
  std::mt19937 random{5};
  std::vector<std::string> errors;

 private:
  struct Clockwork : Component {
    MatchTable* table = nullptr;
    double last = Clock::RealTime();
    void OnFrame() override {
      double now = Clock::RealTime();
      table->relay.Advance(now - std::exchange(last, now));
    }
    void OnLateFrame() override {
      for (int seat = 0; seat < 4; ++seat)
        if (table->sessions[seat] && table->plays[seat]) table->Play(*table->sessions[seat]);
    }
  };
  Ref<Clockwork> clockwork;
  int listener = Log::AddListener([this](LogType type, std::string_view text) {
    if (type != LogType::Log) errors.emplace_back(text);
  });
};

}  // namespace match
