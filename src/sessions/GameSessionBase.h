// The session on which a match runs. Every client of it lives through the same calls and messages at the same
// session time, so all keep the same state without ever sending it.
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "framework/data/Value.h"
#include "framework/util/Bytes.h"
#include "platform/objects/Node.h"
#include "platform/time/Routine.h"
#include "server_client/core/MatchBinding.h"
#include "sessions/SessionLink.h"
#include "sessions/SessionRecords.h"
#include "sessions/SharedRandom.h"

namespace sessions {

class GameSessionBase;

// Whatever lives inside a session, the session itself first of all. It has a number that is the same on every
// client, one step in every tick, methods that other clients can call, routines on the session's clock, and
// random numbers that every client draws alike.
//
// What all clients share changes only in what all clients run: called methods, the server's messages,
// routines and steps. Never in answer to this device's player.
class NetworkGameSessionObject : public Component {
 public:
  struct GS_OBJECT_INFO {
    int32_t ObjectId = 0;  // counts from 1, in the order in which objects are made
    bool IsDestroy = false;
  };
  GS_OBJECT_INFO ObjectInfo;

  virtual GameSessionBase* Session() const { return session; }  // none outside a session

  virtual void NetAwake() {}      // when it is made
  virtual void NetStart();        // in the next tick
  virtual void NetUpdate();       // in every tick
  virtual void OnNetDestroy() {}  // in the tick in which it goes
  void NetDestroy();              // it goes in the next tick

  // Makes an object of the session at a place. None without a template.
  static NetworkGameSessionObject* NetInstance(const Template<NetworkGameSessionObject>& source,
                                               Vec2 position, float turn = 0);

  // --- Remote calls
  // Has every client, this one too, run the method on its copy of this object, at one session time. Nothing
  // happens before that. False for a call that is lost: while the session is loading.
  bool NetCall(std::string_view methodName, const Arguments& arguments = {});
  // A call arrives. `fromNet` is false for one that never left this device.
  void OnRecievedPacket(const SessionMember* caller, ByteView payload, bool fromNet);

  // --- Routines on the session's clock
  // The first step runs now, then one in every tick; it ends with this object.
  RoutineHandle IECall(Routine routine);
  // `co_await IEWait(0.5)`: so much session time. Without time to wait the routine goes on at once.
  static Routine IEWait(double seconds);
  static Routine IEWaitUnScaled(double seconds);  // also while the session's time stands still

  // --- Random numbers that every client draws alike
  int32_t RandomRange(int32_t min, int32_t max);  // below max
  float RandomRange(float min, float max);        // up to max
  bool RandomBoolean();
  Vec3 RandomSphere();  // goes on from the last draw, without a seed of its own
  Vec3 RandomSphere(float radius);
  Vec3 RandomSphere(float radiusMin, float radiusMax);
  Vec2 RandomCircle();
  Vec2 RandomCircle(float radius);
  Vec2 RandomCircle(float radiusMin, float radiusMax);
  void SetRandomState(int32_t state) { randomState = state; }

  void OnCreate() override;

 protected:
  NetworkGameSessionObject();

  // Opens a method to the other clients under its name. What isn't opened can't be reached, whoever calls it.
  template <class Object, class... Parameters>
  void AddNetMethod(std::string name, void (Object::*method)(Parameters...)) {
    AddNetMethod(std::move(name), [this, method](const std::vector<Value>& values) {
      return CallWith(method, values, std::index_sequence_for<Parameters...>());
    });
  }
  enum class CallEnd { Done, NotFound, WrongArguments, Failed };
  // Runs an opened method here and now.
  CallEnd RunNetMethod(std::string_view name, const std::vector<Value>& values, const SessionMember* caller);
  // Who called the method that is running; none for a call of this device's own.
  const SessionMember* Caller() const { return currentCaller; }

  void RunInternalCalls();
  void StepRoutines() { routines.Step(); }

 private:
  friend class GameSessionBase;
  struct NetMethod {
    int32_t id = 0;
    std::string name;
    std::function<bool(const std::vector<Value>&)> call;  // false where the arguments don't fit
  };
  struct InternalMethodCall {
    Ref<const SessionMember> caller;
    Bytes payload;
  };

  void AddNetMethod(std::string name, std::function<bool(const std::vector<Value>&)> call);
  CallEnd RunCall(const NetMethod& method, const std::vector<Value>& values, const SessionMember* caller);
  template <class Object, class... Parameters, size_t... Index>
  bool CallWith(void (Object::*method)(Parameters...), const std::vector<Value>& values,
                std::index_sequence<Index...>) {
    if (values.size() != sizeof...(Parameters)) return false;
    if (!(std::holds_alternative<std::decay_t<Parameters>>(values[Index]) && ...)) return false;
    (static_cast<Object*>(this)->*method)(std::get<std::decay_t<Parameters>>(values[Index])...);
    return true;
  }
  SharedRandom& NextDraw();  // seeded with the next state

  Ref<GameSessionBase> session;
  std::vector<NetMethod> netMethods;
  std::vector<InternalMethodCall> internalCalls;
  const SessionMember* currentCaller = nullptr;
  RoutineRunner routines;
  int32_t randomState = 0;
  SharedRandom generator;  // as the last draw left it
};

// One lives in the match's scene. It binds itself to the match that the server client holds, follows the
// server's clock at a small distance in ticks of 0.02 s, and in every tick starts and removes objects,
// applies what the server relayed up to then in the order of its arrival, and steps every object.
class GameSessionBase : public NetworkGameSessionObject, public IGameSession {
 public:
  static constexpr double kTick = 0.02;

  // The one in the scene, or none.
  static GameSessionBase* Instance();
  GameSessionBase* Session() const override { return const_cast<GameSessionBase*>(this); }

  SessionLink* Link = &ServerLink();  // set before the session wakes

  // --- The clock, in seconds
  double Time() const { return time; }  // stands still at a time scale of 0, while ticks go on
  double UnScaledTime() const { return unscaledTime; }
  double DeltaTime() const { return kTick * TimeScale; }  // of this tick
  double UnScaledDeltaTime() const { return kTick; }
  float TimeScale = 1;
  // A world of physics moves along by this: each tick's length, unless time stands still or it is off.
  Event<double> OnPhysicsStep;
  bool Auto2DPhysicsSimulations = true;
  double SimulateTime() const { return simulateTime; }    // the server time up to which this client has lived
  double RowServerTime() const { return rowServerTime; }  // of the latest frame
  double IntepolateGameTime() const {
    return intepolateGameTime;
  }                                                         // the server time that the session heads for
  double NetworkLatency() const { return networkLatency; }  // how unevenly frames arrive
  double ServerTimeInterval() const { return serverTimeInterval; }
  double LoadingTime() const { return loadingTime; }
  bool IsLoading() const { return simulateTime <= loadingTime; }
  // No frame has come for a while, though the server sends the time ten times a second. The app counts as
  // offline only half a minute after the link broke.
  bool IsServerSilent() const;
  double ResponseLatency() const { return responseLatency; }
  void SetResponseLatency(double latency) {
    responseLatency = latency;
  }  // keep at least so far behind the server

  // --- Who takes part. Members keep their place, also when they leave.
  std::deque<SessionMember> Members;
  std::deque<SessionTeam> Teams;
  Ref<SessionMember> OwnerPlayer;  // this device's player
  FlexData ClientFlexData;         // the session's own tree

  bool IsFinishedGame() const { return isFinishedGame; }
  bool HasEnded() const { return hasEnded; }  // the server has closed it, and the match knows
  bool IsSandboxMode() const { return isSandboxMode; }
  bool IsInit() const { return isInit; }

  // The entity that the session keeps under a key, or none.
  EntityRef GetEntity(std::string_view key) const;

  // --- To the server
  void Giveup();
  void FinishGame(const std::optional<FinishInfo>& info);
  void SendSessionObjectPayload(int32_t objectId, ByteView payload);
  void SendDeteminesticMessage(const JsonObject& message);
  void SendPacket(ByteView bytes, bool compress);  // a frame without its outer header

  // From the server: one frame without its outer header.
  void OnRecievedRowPacket(ByteView bytes) override;

  // --- A session without a server: members, teams and clock come from the setup, and calls run here. It is
  // built at the end of the next fixed step.
  void InitSandBox(CustomInitSetup setup);

  void OnCreate() override;
  void OnStart() override;
  void OnFrame() override;
  void OnDestroy() override;

 protected:
  // --- For the match
  virtual void OnEnterMember(SessionMember&) {}
  virtual void OnExitMember(SessionMember&) {}
  virtual void OnGiveUpMember(SessionMember&) {}
  virtual void OnFinishedGame(const std::optional<FinishResult>&) {}
  virtual void OnSessionStart() {}
  virtual void OnSessionEnd() {}  // the server has closed the session, and all of it has been lived through

  void ResetSandboxClock();  // fixed steps count from now
  void RunFixedSteps();      // up to the app's present time; OnFrame does it once a frame

  // --- Bounding the work of a frame: begin, the frame's step, end. A session far behind its server then
  // catches up over many small steps.
  struct DoviCatchUpBudgetFrame {
    double OriginalRowServerTime = 0;
    double EffectiveRowServerTime = 0;
    double SimulationTimeBefore = 0;
    bool RowServerTimeWasClamped = false;
    bool BacklogDetected = false;  // the larger backlog is above the threshold
    bool BudgetWasApplied = false;
    double InitialOuterBacklogSeconds = 0;       // of this device's time, not yet covered by fixed steps
    double InitialSimulationBacklogSeconds = 0;  // of the server's time, not yet lived through
  };
  struct DoviCatchUpBudgetResult {
    int ProcessedSimulationTicks = 0;
    double RemainingOuterBacklogSeconds = 0;
    double RemainingSimulationBacklogSeconds = 0;
  };
  DoviCatchUpBudgetFrame BeginDoviCatchUpBudget(int maxFixedStepsPerFrame, int maxSimulationTicksPerFrame,
                                                double catchUpThresholdSeconds);
  DoviCatchUpBudgetResult EndDoviCatchUpBudget(const DoviCatchUpBudgetFrame& frame);

 private:
  friend class NetworkGameSessionObject;

  // A call or a message that waits for its time.
  struct Packet {
    double serverTime = 0;
    bool isCall = false;
    int32_t playerId = 0, objectId = 0;
    Bytes bytes;
  };

  void RegisterSessionObject(NetworkGameSessionObject& object);
  void DestroySessionObject(NetworkGameSessionObject& object);

  // GameSessionBase.cpp
  void BindToServer();
  void FixedStep();
  void FollowServer();
  void Tick();
  void StartNewObjects();
  void DestroyObjects();
  void ApplyPackets();
  void StepObjects();
  void MeasureLatency(double serverTime);
  double EndMargin() const { return isClosed ? 0 : kTick; }  // what stays unlived until the server closes

  // Members.cpp
  void OnRecievedDeteminesticMessage(const JsonObject& message);
  void ReadSessionData(const JsonObject& message);
  void SyncClientFlexData(const JsonObject& changes);
  void _EnterMember(SessionMember entering, bool forceOwner);
  SessionMember* FindMember(int32_t playerId);
  SessionTeam* FindTeam(int32_t teamId);

  // Sandbox.cpp
  void _InitSandBox(const CustomInitSetup& setup);

  static inline Ref<GameSessionBase> _instnace;

  std::deque<Packet> packetBuffer;  // in the order of arrival
  std::vector<Ref<NetworkGameSessionObject>> sessionObjects, newRegisterObjects, newDestroyObjects;
  int32_t idGenerator = 0;

  std::vector<KeyEntityData> keyEntityDatas;
  std::vector<EntityRef> valueEntity;
  std::map<int32_t, FlexData> memberTrees, teamTrees;  // the last received, also of those yet to enter

  double time = 0, unscaledTime = 0;
  int64_t tickCount = 0;
  double simulateTime = 0;  // always tickCount × kTick, free of summed rounding
  double rowServerTime = 0, intepolateGameTime = 0, loadingTime = 0;
  double lastUpdated = 0;  // the app's time up to which fixed steps have run
  double speedMul = 1;     // the game clock's present pace
  double responseLatency = 0, networkLatency = 0;

  std::deque<double> sampleLatency;
  double latency_s1 = 0, latency_s2 = 0;
  double serverTimeInterval = 0, lastSteadyServerTime = 0, lastArrivalGap = 0, lastArrival = 0;

  bool isInit = false;
  bool waitsForLink = false;  // it was down when the scene began
  bool isOnline = false;      // when it was bound
  bool isClosed = false;
  double closedAt = 0;  // the closing frame's time
  bool hasEnded = false;
  bool isFinishedGame = false;
  bool isSandboxMode = false;
  std::optional<CustomInitSetup> sandboxSetup;
};

}  // namespace sessions
