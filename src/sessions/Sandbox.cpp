// A session without a server: the same match, played by this device alone.
#include "framework/util/Util.h"
#include "platform/time/Clock.h"
#include "sessions/GameSessionBase.h"

namespace sessions {

void GameSessionBase::InitSandBox(CustomInitSetup setup) { sandboxSetup = std::move(setup); }

void GameSessionBase::ResetSandboxClock() { lastUpdated = Clock::Time(); }

void GameSessionBase::_InitSandBox(const CustomInitSetup& setup) {
  int32_t seed = setup.seed;
  if (seed == CustomInitSetup::kRandomSeed)
    seed = static_cast<int32_t>(Clock::LocalNow().ticks / (TimeSpan::kTicksPerSecond / 1000) % 1000);
  SetRandomState(seed);
  idGenerator = 0;
  tickCount = 0;
  intepolateGameTime = simulateTime = time = 0;
  Teams.clear();
  Members.clear();

  for (auto* list : {&sessionObjects, &newRegisterObjects})
    for (auto& object : std::exchange(*list, {}))
      if (object && object != this) object->NetDestroy();
  RegisterSessionObject(*this);

  Clock::SetTimeScale(setup.Speed);
  MatchConfig = {.Name = "Custom init", .NetworkMode = setup.Mode};
  MatchConfig.Teams = static_cast<int32_t>(setup.Teams.size());
  if (!setup.Teams.empty()) MatchConfig.TeamMembers = static_cast<int32_t>(setup.Teams[0].Members.size());

  // Before the members: whoever enters may ask.
  isInit = isSandboxMode = true;
  waitsForLink = false;
  int32_t teamId = 0, playerId = 0;
  for (const CustomInitSetup::Team& team : setup.Teams) {
    ++teamId;
    for (const CustomInitSetup::Member& from : team.Members) {
      SessionMember member;
      member.Nickname = from.Nickname;
      member.Avatar = from.Avatar;
      member.PlayerId = ++playerId;
      member.TeamId = teamId;
      member.Owner = from.isOwner;
      member.Type = from.Type;
      member.AccountId = Util::NewGuid().substr(0, 5);
      member.InputFlexData = FlexData::Parse(from.InputFlexData);
      _EnterMember(std::move(member), from.isOwner);
    }
  }
  OnSessionStart();
}

}  // namespace sessions
