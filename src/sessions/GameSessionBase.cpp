#include "sessions/GameSessionBase.h"

#include <fmt/format.h>

#include "platform/Log.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"
#include "sessions/SessionFrames.h"

namespace sessions {
namespace {

constexpr size_t kLatencySamples = 20;
// Server times arrive as floats, which miss whole ticks by a little. Ticks stop so close to the server's
// time, and what is so close to a tick belongs to it: one without the other would leave the last message
// unread.
constexpr double kRounding = 1e-6;

// One failing object must not stop the others.
template <class F>
void Guarded(const char* what, F&& action) {
  try {
    action();
  } catch (const std::exception& error) {
    Log::Exception(fmt::format("{} failed: {}", what, error.what()));
  }
}

}  // namespace

GameSessionBase* GameSessionBase::Instance() {
  if (!_instnace) _instnace = Scenes::Find<GameSessionBase>();
  return _instnace;
}

void GameSessionBase::OnCreate() {
  if (!_instnace) _instnace = this;
  NetworkGameSessionObject::OnCreate();
}

void GameSessionBase::OnStart() {
  lastUpdated = Clock::Time();
  if (!sandboxSetup) BindToServer();
}

void GameSessionBase::BindToServer() {
  if (Link->Bind(*this)) isInit = true;
  isOnline = Link->IsOnline();
  waitsForLink = !isInit;
}

void GameSessionBase::OnDestroy() { Link->Unbind(*this); }

void GameSessionBase::RegisterSessionObject(NetworkGameSessionObject& object) {
  object.randomState = RandomRange(0, 1000);
  object.ObjectInfo = {++idGenerator, false};
  newRegisterObjects.push_back(&object);
}

void GameSessionBase::DestroySessionObject(NetworkGameSessionObject& object) {
  newDestroyObjects.push_back(&object);
}

EntityRef GameSessionBase::GetEntity(std::string_view key) const {
  return EntityOfKey(key, keyEntityDatas, valueEntity);
}

// --- To and from the server

void GameSessionBase::SendSessionObjectPayload(int32_t objectId, ByteView payload) {
  Link->Send(SessionFrames::Call(IdHash, objectId, static_cast<float>(simulateTime), payload));
}

void GameSessionBase::SendDeteminesticMessage(const JsonObject& message) {
  if (isSandboxMode) return;
  Link->Send(SessionFrames::Message(IdHash, message));
}

void GameSessionBase::SendPacket(ByteView bytes, bool compress) {
  if (isSandboxMode) return;
  Bytes frame = SessionFrames::Wrap(IdHash, bytes);
  compress ? Link->SendCompressed(std::move(frame)) : Link->Send(std::move(frame));
}

void GameSessionBase::OnRecievedRowPacket(ByteView bytes) {
  bool isBroken = false;
  auto frame = SessionFrames::Read(bytes, isBroken);
  if (isBroken) Log::Error("A frame of the game session was cut short.");
  if (!frame) return;
  switch (frame->Kind) {
    case SessionFrames::Kind::Time:
      if (frame->isSteady) MeasureLatency(frame->serverTime);
      break;
    case SessionFrames::Kind::Call:
    case SessionFrames::Kind::Message:
      packetBuffer.push_back({frame->serverTime, frame->Kind == SessionFrames::Kind::Call, frame->playerId,
                              frame->objectId, Bytes(frame->bytes.begin(), frame->bytes.end())});
      break;
    case SessionFrames::Kind::Loading: loadingTime = frame->serverTime; return;
    case SessionFrames::Kind::Close:
      isClosed = true;
      closedAt = frame->serverTime;
      Log::Info("Closing..........................");
      break;
  }
  // After a new login old frames come again; the clock never follows them back.
  rowServerTime = std::max<double>(rowServerTime, frame->serverTime);
}

// Steady frames that arrive unevenly tell how far the session must stay behind to have every frame in time.
void GameSessionBase::MeasureLatency(double serverTime) {
  if (rowServerTime != 0) serverTimeInterval = serverTime - lastSteadyServerTime;
  lastSteadyServerTime = serverTime;

  double now = Clock::UnscaledTime();
  double gap = std::abs(now - lastArrival);
  sampleLatency.push_back(std::min(2 * std::abs(lastArrivalGap - gap), 1.0));
  if (sampleLatency.size() > kLatencySamples) sampleLatency.pop_front();
  lastArrivalGap = gap;
  lastArrival = now;

  double sum = 0, largest = 0;
  for (double sample : sampleLatency) {
    sum += sample;
    largest = std::max(largest, sample);
  }
  latency_s1 = largest + (sum / static_cast<double>(sampleLatency.size()) - largest) * 0.3;
}

// --- The clock

bool GameSessionBase::IsServerSilent() const {
  constexpr double kPatience = 1;
  bool isExpected = lastArrival > 0 && !isClosed && !isFinishedGame;
  return isExpected && Clock::UnscaledTime() - lastArrival > kPatience;
}

void GameSessionBase::OnFrame() {
  if (waitsForLink && Link->IsOnline()) BindToServer();
  if (isOnline) {
    double share = std::clamp(12.0 * Clock::DeltaTime(), 0.0, 1.0);
    latency_s2 += (latency_s1 - latency_s2) * share;
    networkLatency += (latency_s2 - networkLatency) * share;
  }
  RunFixedSteps();
}

void GameSessionBase::RunFixedSteps() {
  while (lastUpdated < Clock::Time()) {
    lastUpdated += kTick;
    FixedStep();
  }
}

void GameSessionBase::FixedStep() {
  if (isInit) {
    if (isSandboxMode)
      intepolateGameTime = rowServerTime += kTick;
    else if (isOnline)
      FollowServer();
    while (simulateTime < intepolateGameTime - EndMargin() - kRounding) Tick();
    if (isClosed && !hasEnded && simulateTime >= closedAt - kRounding) {
      hasEnded = true;
      Link->OnFinished();
      Guarded("The session's end", [&] { OnSessionEnd(); });
    }
  }
  if (sandboxSetup) _InitSandBox(*std::exchange(sandboxSetup, std::nullopt));
}

// The game clock runs a little faster or slower than this device's, so that it keeps its distance to the
// server's.
void GameSessionBase::FollowServer() {
  constexpr double kJump = 2;
  double offset = isClosed ? 0 : std::max(responseLatency, networkLatency);
  double target = std::clamp((rowServerTime - intepolateGameTime - offset) * 3 + 1, 0.7, 1.2);
  speedMul += (target - speedMul) * 4 * kTick;
  intepolateGameTime = std::min(rowServerTime, intepolateGameTime + kTick * speedMul);
  if (intepolateGameTime < rowServerTime - kJump)
    intepolateGameTime = std::max(intepolateGameTime, rowServerTime - offset);
}

void GameSessionBase::Tick() {
  simulateTime = static_cast<double>(++tickCount) * kTick;
  time += DeltaTime();
  unscaledTime += kTick;
  if (!newRegisterObjects.empty()) StartNewObjects();
  if (!newDestroyObjects.empty()) DestroyObjects();
  ApplyPackets();
  StepObjects();
  if (Auto2DPhysicsSimulations && TimeScale != 0)
    Guarded("The step of the physics", [&] { OnPhysicsStep(DeltaTime()); });
}

void GameSessionBase::StartNewObjects() {
  auto starting = std::exchange(newRegisterObjects, {});
  sessionObjects.insert(sessionObjects.end(), starting.begin(), starting.end());
  for (auto& object : starting)
    if (object && !object->ObjectInfo.IsDestroy)
      Guarded("The start of a session object", [&] { object->NetStart(); });
}

void GameSessionBase::DestroyObjects() {
  for (auto& object : std::exchange(newDestroyObjects, {})) {
    if (!object || object->ObjectInfo.IsDestroy) continue;
    object->ObjectInfo.IsDestroy = true;
    Guarded("The end of a session object", [&] { object->OnNetDestroy(); });
    if (object) object->node.Destroy();
  }
  std::erase_if(sessionObjects, [](auto& object) { return !object; });
}

// In the order of arrival, each no earlier than its time. A packet is taken out before it is applied, so that
// one which fails is gone.
void GameSessionBase::ApplyPackets() {
  while (!packetBuffer.empty() && packetBuffer.front().serverTime <= simulateTime + kRounding) {
    Packet packet = std::move(packetBuffer.front());
    packetBuffer.pop_front();
    if (!packet.isCall) {
      auto message = ParseJson(AsText(packet.bytes));
      if (message && message->is_object())
        Guarded("A message of the session", [&] { OnRecievedDeteminesticMessage(message->get_object()); });
      else
        Log::Error("A message of the session is no JSON object.");
      continue;
    }
    // Viewers may watch, and nothing else.
    const SessionMember* caller = FindMember(packet.playerId);
    if (!caller || caller->Type != MemberType::Player) continue;
    for (size_t i = 0; i < sessionObjects.size(); ++i) {
      Ref<NetworkGameSessionObject> object = sessionObjects[i];
      if (!object || object->ObjectInfo.ObjectId != packet.objectId || object->ObjectInfo.IsDestroy) continue;
      object->OnRecievedPacket(caller, packet.bytes, true);
      break;
    }
  }
}

void GameSessionBase::StepObjects() {
  for (size_t i = 0; i < sessionObjects.size(); ++i)
    if (auto object = sessionObjects[i]; object && !object->ObjectInfo.IsDestroy)
      Guarded("The step of a session object", [&] { object->NetUpdate(); });
}

}  // namespace sessions
