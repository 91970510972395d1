#include "referee/Referee.h"

#include "match/DoviGameSession.h"
#include "platform/objects/Frame.h"
#include "sessions/SessionFrames.h"

namespace referee {
namespace {

using namespace match;

// Leads to nobody; only the report of the end is kept.
class Onlooker final : public SessionLink {
 public:
  explicit Onlooker(const framework::MatchLog& log) : id(TextOf(Find(log.match, "Id"))) {}

  DoviGameSession* session = nullptr;
  JsonObject result;

  bool Bind(GameSessionBase& bound) override {
    bound.Id = id;
    return true;
  }
  void Unbind(GameSessionBase&) override {}
  void OnFinished() override {}
  bool IsOnline() const override { return true; }
  std::string AccountId() const override { return ""; }
  void Send(Bytes frame) override {
    if (!result.empty() || (result = FinishIn(frame)).empty()) return;
    JsonArray gone;
    for (int seat = 0; seat < kSeatCount; ++seat)
      if (session->HasGivenUp(seat)) gone.push_back(session->Members[seat].PlayerId);
    result["Giveup"] = std::move(gone);
  }
  bool Call(std::string_view, std::string_view, const Arguments&, Callback<const RPCCallBack&>,
            float) override {
    return false;
  }

 private:
  std::string id;
};

}  // namespace

JsonObject FinishIn(ByteView frame) {
  ByteReader outer(frame);
  outer.Byte(), outer.Int32();
  ByteReader inner(outer.Block());
  if (inner.Byte() != static_cast<uint8_t>(SessionFrames::Kind::Message)) return {};
  JsonObject message = ParseJsonObject(inner.Text());
  return TextOf(Find(message, "Type")) == "Finish" ? message : JsonObject();
}

// No app has lived through more than the server has told of its time, but for the last tick.
JsonObject ResultOf(const framework::MatchLog& log) {
  Onlooker link(log);
  Node& node = Scenes::Kept().AddChild("Referee");
  DoviGameSession& session = node.Add<DoviGameSession>([&](DoviGameSession& its) {
    its.Link = &link;
    its.maxSdkFixedStepsPerFrame = its.maxSimulationTicksPerFrame = INT32_MAX;
  });
  link.session = &session;
  node.SetActive(true);
  Frame::Run(GameSessionBase::kTick);
  for (const Bytes& frame : log.frames) session.OnRecievedRowPacket(frame);
  if (log.end) session.OnRecievedRowPacket(ByteWriter().Byte(0).Byte(0).Float(*log.end).data);
  constexpr double kRounding = 1e-6;
  double end = session.RowServerTime() - GameSessionBase::kTick - kRounding;
  while (link.result.empty() && session.SimulateTime() < end) Frame::Run(GameSessionBase::kTick);
  node.Destroy();
  return std::move(link.result);
}

}  // namespace referee
