#include "tools/replay/Replay.h"

#include <fmt/format.h>

#include <cstring>
#include <map>
#include <random>
#include <set>

#include "card_core/rules/DoviMatchConfig.h"
#include "framework/util/Util.h"
#include "match/DoviGameSession.h"
#include "platform/Log.h"
#include "platform/MainThread.h"
#include "platform/device/Preferences.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"
#include "referee/Referee.h"
#include "server_client/core/Client.h"

namespace replay {
namespace {

using namespace match;
using server_client::Client;

constexpr double kPace = 0.1;  // between frames of time
constexpr double kNever = 1e9;

// The app's own road to the server; only what it says ends here.
class ListeningLink final : public SessionLink {
 public:
  std::vector<std::pair<int, std::string>> hashes;  // by round, as they were reported
  JsonObject finish;                                // likewise
  bool isOnline = true;

  bool Bind(GameSessionBase& session) override { return ServerLink().Bind(session); }
  void Unbind(GameSessionBase& session) override { ServerLink().Unbind(session); }
  void OnFinished() override { ServerLink().OnFinished(); }
  bool IsOnline() const override { return isOnline; }
  std::string AccountId() const override { return ServerLink().AccountId(); }
  void Send(Bytes frame) override {
    if (JsonObject sent = referee::FinishIn(frame); !sent.empty()) finish = std::move(sent);
  }
  bool Call(std::string_view, std::string_view procedure, const Arguments& arguments,
            Callback<const RPCCallBack&>, float) override {
    if (procedure != "ReportRoundHash") return true;
    const auto& report = std::get<FlexData>(arguments.at(0).Get());
    hashes.emplace_back(report["Round"].asInt(), report["Hash"].asString());
    return true;
  }
};

// A frame as the server sends it, from the moment at which it does.
struct Sent {
  double time = 0;
  Bytes frame;
};

float StampOf(ByteView frame) {
  float stamp = 0;
  if (frame.size() >= 5) std::memcpy(&stamp, frame.data() + 1, sizeof stamp);
  return stamp;
}

class Replay {
 public:
  Replay(const MatchLog& log, unsigned seed) : log(log), random(seed) {
    id = TextOf(Find(log.match, "Id"));
    idHash = Util::CalculateHash(id);
    for (const MatchLog::RoundHash& hash : log.hashes) recorded[hash.round].insert(hash.hash);
    ChooseOwn();
    ChooseNetwork();
  }

  Outcome Run() {
    int listener = Log::AddListener([this](LogType type, std::string_view text) {
      if (type == LogType::Log || type == LogType::Warning) return;
      if (text.find("arguments that don't fit") != text.npos)
        return;  // somebody's forged call, rightly refused
      outcome.errors.emplace_back(text);
    });
    StartApp();
    constexpr double kLongest = 900;  // to live through a long match once more on a slow phone
    while (now < std::max(serverEnd, cutUntil) + kLongest && !IsThrough()) {
      double length = FrameLength();
      now += length;
      MakeTrouble();
      Deliver();
      Frame::Run(length);
    }
    Compare();
    StopApp();
    CompareEnd();
    Log::RemoveListener(listener);
    return std::move(outcome);
  }

 private:
  double Draw(double from, double to) { return std::uniform_real_distribution<double>(from, to)(random); }
  int Draw(int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); }

  // Whoever gave up has left the table early and sees less of it.
  void ChooseOwn() {
    std::set<int64_t> gaveUp;
    for (const Bytes& frame : log.frames)
      if (!frame.empty() && frame[0] == 2) {
        JsonObject message =
            ParseJsonObject(AsText(ByteView(frame).subspan(std::min<size_t>(frame.size(), 9))));
        if (TextOf(Find(message, "Type")) == "GiveupMember") gaveUp.insert(IntOf(Find(message, "PlayerId")));
      }
    std::vector<std::string> people, stayed;
    if (const Json* members = Find(log.match, "Members"))
      for (const Json& member : members->get_array()) {
        std::string account = TextOf(Find(member, "AccountId"));
        if (account.empty()) continue;
        people.push_back(account);
        if (!gaveUp.contains(IntOf(Find(member, "PlayerId")))) stayed.push_back(account);
      }
    if (!stayed.empty()) people = stayed;
    account = people.empty() ? "nobody" : people[static_cast<size_t>(Draw(static_cast<int>(people.size())))];
  }

  void ChooseNetwork() {
    delay = Draw(0, 0.3);
    jitter = Draw(3) ? Draw(0, 0.4) : 0;
    shortest = Draw(0.008, 0.03);
    longest = Draw(3) ? shortest : Draw(shortest, 0.25);
    hitches = Draw(2) ? 0 : Draw(0, 0.01);
    work = Draw(0.00005, 0.002);
    serverEnd = log.end ? *log.end : log.frames.empty() ? 0 : StampOf(log.frames.back());
    for (int count = Draw(5); count > 0; --count)
      troubles.emplace(Draw(0, serverEnd), static_cast<Trouble>(Draw(3)));
    if (Draw(4) == 0) now = Draw(0, serverEnd);  // the app is started long after the match
    outcome.troubles =
        fmt::format("{}, from second {:.0f} on, delay {:.2f} to {:.2f}, frames of {:.3f} to {:.3f}", account,
                    now, delay, delay + jitter, shortest, longest);
  }

  double FrameLength() {
    if (hitches > 0 && Draw(0, 1) < hitches) return Draw(0.2, 4);
    return Draw(shortest, longest);
  }

  // --- The app
  void StartApp() {
    Frame::Reset();
    ResetGlobals();
    MainThread::Reset();
    Clock::Reset(DateTime::Of(2026, 5, 20, 9, 30));
    Clock::SetNowSource([this] { return worked += work; });
    Preferences::SetText(DoviMatchConfig::ActiveModePrefKey, TextOf(Find(log.match, "ModeName")));
    Scenes::Register("Menu", [](Node&) {});
    Scenes::Register("Table", [this](Node& root) {
      session = &root.AddChild("Session").Add<DoviGameSession>([this](DoviGameSession& s) {
        s.Link = &link;
        s.desyncSamplePercent = 100;
        s.enableAfkKick = false;  // whether the player gave up stands in the log
      });
    });
    LogIn();
    Scenes::Load("Table");
  }
  void StopApp() {
    Frame::Reset();
    Clock::SetNowSource(nullptr);
  }

  // The content names the match, and then come all of its frames so far.
  void LogIn() {
    JsonObject session{{"Id", id}, {"Config", *Find(log.match, "Config")}};
    QuarnServer::ApplyContent({{"Entities", "[]"},
                               {"Nickname", "P"},
                               {"Avatar", "{}"},
                               {"AccountId", account},
                               {"UniqueId", "P"},
                               {"ServerVersion", "1.0"},
                               {"StoreProducts", "[]"},
                               {"GameSession", session},
                               {"FlexData.Client", JsonObject()},
                               {"FlexData.Profile", JsonObject()},
                               {"ServerTime_utc", "2026-05-20T09:30:00Z"},
                               {"Resources.Detail", JsonArray()},
                               {"ABTestings", JsonArray()},
                               {"GooglePlay", JsonObject{{"Exist", false}}},
                               {"Clan", JsonObject{{"Exist", false}}}});
    isCut = false;
    link.isOnline = true;
    arriving.clear();
    next = 0;
    nextTime = loggedInAt = now;
  }

  // --- The network
  enum class Trouble { Stall, Reconnect, Restart };

  void MakeTrouble() {
    if (isCut && now >= cutUntil) {
      if (trouble == Trouble::Stall) isCut = false;
      if (trouble == Trouble::Reconnect) LogIn();
      if (trouble == Trouble::Restart) StartApp();
    }
    if (isCut || troubles.empty() || troubles.begin()->first > now) return;
    if (!session || !session->IsInit()) return;  // an app that has only just begun has had its trouble
    trouble = troubles.begin()->second;
    troubles.erase(troubles.begin());
    double seconds = Draw(3) ? Draw(0.1, 5) : Draw(5, 60);
    static constexpr const char* kNames[] = {"stalled", "reconnected", "restarted"};
    outcome.troubles +=
        fmt::format(", {} {:.1f} to {:.1f}", kNames[static_cast<int>(trouble)], now, now + seconds);
    isCut = true;
    link.isOnline = trouble == Trouble::Stall;  // the connection hopes for a new link
    cutUntil = now + seconds;
    if (trouble == Trouble::Restart) {
      StopApp();  // no frame runs in between
      now = cutUntil;
    }
  }

  void Deliver() {
    // What the server has sent up to now; a frame of time never overtakes what is stamped before it.
    auto queue = [&](double time, const Bytes& frame) {
      double arrival = time + delay + jitter * Draw(0, 1);
      if (!arriving.empty()) arrival = std::max(arrival, arriving.back().time);
      arriving.push_back({arrival, frame});
    };
    while (true) {
      double stamp = next < log.frames.size() ? StampOf(log.frames[next]) : kNever;
      if (stamp <= std::min(now, nextTime)) {
        queue(std::max(stamp, loggedInAt), log.frames[next++]);
      } else if (nextTime <= now) {
        bool isOver = nextTime >= serverEnd && next == log.frames.size();
        auto time = static_cast<float>(std::min(nextTime, serverEnd));
        queue(nextTime,
              isOver ? ByteWriter().Byte(6).Float(time).data : ByteWriter().Byte(0).Byte(1).Float(time).data);
        nextTime = isOver ? kNever : nextTime + kPace;
      } else {
        break;
      }
    }
    while (!isCut && !arriving.empty() && arriving.front().time <= now) {
      Bytes packet = std::move(ByteWriter().Byte(10).Int32(idHash).Block(arriving.front().frame).data);
      arriving.pop_front();
      Client::Instance()->OnRecievedBytes(packet);
    }
  }

  // --- The end
  bool IsThrough() const {
    if (!session && Scenes::Active() == "Menu") return true;
    return session && nextTime == kNever && arriving.empty() && !session->IsCatchingUp() &&
           session->SimulateTime() >= serverEnd - GameSessionBase::kTick;
  }

  void Compare() {
    std::map<int, std::string> reported;
    for (auto& [round, hash] : link.hashes) {
      auto known = recorded.find(round);
      if (known == recorded.end())
        outcome.differences.push_back(
            fmt::format("round {} was never recorded, here it ended with {}", round, hash));
      else if (!known->second.contains(hash))
        outcome.differences.push_back(
            fmt::format("round {} ended with {}, recorded is {}", round, hash, *known->second.begin()));
      reported[round] = hash;
    }
    outcome.rounds = static_cast<int>(reported.size());
    bool hasLeft = !session;
    for (auto& [round, hashes] : recorded)
      if (hashes.size() > 1)
        outcome.differences.push_back(fmt::format("round {} was out of step when it was played", round));
    for (auto& [round, hashes] : recorded)
      if (!reported.contains(round) && !hasLeft)
        outcome.differences.push_back(fmt::format("round {} never ended here", round));
  }

  // The server's referee must say what this app does, whatever happened to it on the way.
  void CompareEnd() {
    JsonObject result = referee::ResultOf(log);
    const Json *own = Find(link.finish, "Info"), *known = Find(result, "Info");
    if (own && (!known || *own != *known))
      outcome.differences.push_back(fmt::format("the match ended with {}, for the referee with {}",
                                                WriteJson(*own), WriteJson(result)));
  }

  const MatchLog& log;
  std::mt19937 random;
  std::string id, account;
  int32_t idHash = 0;
  std::map<int, std::set<std::string>> recorded;
  Outcome outcome;

  ListeningLink link;
  Ref<DoviGameSession> session;

  double now = 0, serverEnd = 0;  // on the server's clock
  double delay = 0, jitter = 0;   // of what the server sends
  double shortest = 0, longest = 0, hitches = 0;
  double work = 0, worked = 0;  // what the app's clock shows to have passed at each look within a frame
  std::multimap<double, Trouble> troubles;
  Trouble trouble{};
  bool isCut = false;
  double cutUntil = 0;

  std::deque<Sent> arriving;
  size_t next = 0;      // of the log's frames
  double nextTime = 0;  // of the next frame of time
  double loggedInAt = 0;
};

}  // namespace

Outcome Run(const framework::MatchLog& log, unsigned seed) { return Replay(log, seed).Run(); }

}  // namespace replay
