#include <fmt/format.h>

#include "framework/data/BinaryUtil.h"
#include "framework/util/Util.h"
#include "platform/Log.h"
#include "sessions/GameSessionBase.h"

namespace sessions {
namespace {

constexpr uint8_t kMethodCall = 1;

Routine WaitFor(Wait wait) {
  if (wait.seconds > 0) co_await wait;
}

}  // namespace

NetworkGameSessionObject::NetworkGameSessionObject()
    : routines([this] {
        RoutineRunner::Times now;
        if (GameSessionBase* of = Session()) now = {of->time, of->unscaledTime, of->tickCount + 1};
        return now;
      }) {}

void NetworkGameSessionObject::OnCreate() {
  session = node.GetInParents<GameSessionBase>();
  if (!session) session = GameSessionBase::Instance();
  if (GameSessionBase* of = Session()) of->RegisterSessionObject(*this);
  NetAwake();
}

void NetworkGameSessionObject::NetStart() { StepRoutines(); }

void NetworkGameSessionObject::NetUpdate() {
  RunInternalCalls();
  StepRoutines();
}

void NetworkGameSessionObject::NetDestroy() {
  if (GameSessionBase* of = Session(); of && !ObjectInfo.IsDestroy) of->DestroySessionObject(*this);
}

NetworkGameSessionObject* NetworkGameSessionObject::NetInstance(
    const Template<NetworkGameSessionObject>& source, Vec2 position, float turn) {
  GameSessionBase* session = GameSessionBase::Instance();
  if (!source || !session) {
    Log::Error(source ? "There is no session to make an object in." : "Source is null");
    return nullptr;
  }
  NetworkGameSessionObject& object = source(session->node);
  object.node.SetPosition(position).SetTurn(turn);
  object.node.SetActive(true);
  return &object;
}

// --- Remote calls

void NetworkGameSessionObject::AddNetMethod(std::string name,
                                            std::function<bool(const std::vector<Value>&)> call) {
  int32_t id = Util::CalculateHash(name);
  netMethods.push_back({id, std::move(name), std::move(call)});
}

bool NetworkGameSessionObject::NetCall(std::string_view methodName, const Arguments& arguments) {
  GameSessionBase* of = Session();
  if (!of || of->IsLoading()) return false;
  auto method =
      std::find_if(netMethods.begin(), netMethods.end(), [&](auto& m) { return m.name == methodName; });
  if (method == netMethods.end()) {
    Log::Error(fmt::format("NetCall : Not found '{}'", methodName));
    return false;
  }
  ByteWriter payload;
  payload.Byte(kMethodCall).Int32(method->id);
  BinaryUtil::WriteParams(payload, arguments);
  if (of->IsSandboxMode()) internalCalls.push_back({of->OwnerPlayer.Get(), payload.data});
  of->SendSessionObjectPayload(ObjectInfo.ObjectId, payload.data);
  return true;
}

void NetworkGameSessionObject::OnRecievedPacket(const SessionMember* caller, ByteView payload, bool fromNet) {
  ByteReader reader(payload);
  if (reader.Byte() != kMethodCall) return;
  int32_t id = reader.Int32();
  auto method = std::find_if(netMethods.begin(), netMethods.end(), [&](auto& m) { return m.id == id; });
  if (reader.Failed() || method == netMethods.end()) return;
  GameSessionBase* of = Session();
  if (!fromNet && !(of && of->IsSandboxMode())) return;
  auto values = BinaryUtil::ReadParams(reader);
  if (!values || RunCall(*method, *values, caller) == CallEnd::WrongArguments)
    Log::Error(fmt::format("{} was called with arguments that don't fit.", method->name));
}

NetworkGameSessionObject::CallEnd NetworkGameSessionObject::RunNetMethod(std::string_view name,
                                                                         const std::vector<Value>& values,
                                                                         const SessionMember* caller) {
  auto method = std::find_if(netMethods.begin(), netMethods.end(), [&](auto& m) { return m.name == name; });
  return method == netMethods.end() ? CallEnd::NotFound : RunCall(*method, values, caller);
}

NetworkGameSessionObject::CallEnd NetworkGameSessionObject::RunCall(const NetMethod& method,
                                                                    const std::vector<Value>& values,
                                                                    const SessionMember* caller) {
  const SessionMember* outer = std::exchange(currentCaller, caller);
  CallEnd end = CallEnd::Failed;
  try {
    end = method.call(values) ? CallEnd::Done : CallEnd::WrongArguments;
  } catch (const std::exception& error) {
    Log::Exception(fmt::format("{} failed: {}", method.name, error.what()));
  }
  currentCaller = outer;
  return end;
}

void NetworkGameSessionObject::RunInternalCalls() {
  if (internalCalls.empty()) return;
  for (const InternalMethodCall& call : std::exchange(internalCalls, {}))
    OnRecievedPacket(call.caller, call.payload, false);
}

// --- Routines

RoutineHandle NetworkGameSessionObject::IECall(Routine routine) {
  return routines.Start(std::move(routine), this);
}

Routine NetworkGameSessionObject::IEWait(double seconds) { return WaitFor(Seconds(seconds)); }

Routine NetworkGameSessionObject::IEWaitUnScaled(double seconds) { return WaitFor(RealSeconds(seconds)); }

// --- Random numbers

SharedRandom& NetworkGameSessionObject::NextDraw() {
  randomState = static_cast<int32_t>(static_cast<uint32_t>(randomState) + 1);
  return generator = SharedRandom(randomState);
}

int32_t NetworkGameSessionObject::RandomRange(int32_t min, int32_t max) { return NextDraw().Range(min, max); }
float NetworkGameSessionObject::RandomRange(float min, float max) { return NextDraw().Range(min, max); }
bool NetworkGameSessionObject::RandomBoolean() { return NextDraw().Range(0.0f, 1.0f) > 0.5f; }

Vec3 NetworkGameSessionObject::RandomSphere() { return generator.InSphere(); }
Vec3 NetworkGameSessionObject::RandomSphere(float radius) {
  Vec3 point = NextDraw().InSphere();
  return {point.x * radius, point.y * radius, point.z * radius};
}
Vec3 NetworkGameSessionObject::RandomSphere(float radiusMin, float radiusMax) {
  Vec3 point = NextDraw().InSphere();
  float radius = NextDraw().Range(radiusMin, radiusMax);
  return {point.x * radius, point.y * radius, point.z * radius};
}

Vec2 NetworkGameSessionObject::RandomCircle() { return NextDraw().InCircle(); }
Vec2 NetworkGameSessionObject::RandomCircle(float radius) { return NextDraw().InCircle() * radius; }
Vec2 NetworkGameSessionObject::RandomCircle(float radiusMin, float radiusMax) {
  Vec2 point = NextDraw().InCircle();
  return point * NextDraw().Range(radiusMin, radiusMax);
}

}  // namespace sessions
