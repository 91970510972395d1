// How a match begins on every client alike: mode and rules from what the members declared, seats, the first
// draws; and how the seats follow members who come and go.
#include <fmt/format.h>

#include <cassert>

#include "card_core/rules/DoviMatchConfig.h"
#include "card_core/rules/GameModes.h"
#include "match/DoviGameSession.h"
#include "platform/Log.h"
#include "platform/device/Preferences.h"
#include "server_client/core/QuarnServer.h"

namespace match {
namespace {

struct Declared {
  std::string mode;
  int wins = 0;
};

Declared DeclaredBy(const SessionMember& member) {
  const FlexData& input = member.InputFlexData;
  Declared declared;
  if (input.Exist("ModeName")) declared.mode = input["ModeName"].asString();
  for (const char* key : {"WinsNeeded", "HandsCount"})
    if (input.Exist(key)) {
      declared.wins = input[key].asInt();
      break;
    }
  return declared;
}

FlexData AvatarOfSeat(int seat) {
  if (FlexData own = QuarnServer::Avatar(); seat == 0 && !own.GetProperties().empty()) return own;
  FlexData avatar;
  avatar["Appearance"].Set("Selected", fmt::format("Avatar0{}", seat + 1));
  return avatar;
}

}  // namespace

void DoviGameSession::OnStart() {
  if (const std::string& mode = Tutorials->PendingMode; !mode.empty())
    StartTutorialSandbox(mode);
  else
    GameSessionBase::OnStart();
}

void DoviGameSession::PlayAgainstBots(const BotMatch& match) {
  assert(!IsInit());
  JsonObject input = match.switches;
  input["ModeName"] = match.mode;
  if (match.wins > 0) input["WinsNeeded"] = match.wins;
  CustomInitSetup setup{.seed = match.seed, .Mode = QuarnServer::NetworkMode::TurnBase_deterministic};
  for (int seat = 0; seat < kSeatCount; ++seat) {
    bool isOwn = seat == 0;
    const FlexData& avatar = match.avatars[seat];
    setup.Teams.push_back({{{.Nickname = match.names[seat].empty() ? GetOwnNickname() : match.names[seat],
                             .isOwner = isOwn,
                             .InputFlexData = isOwn ? WriteJson(input) : "",
                             .Type = isOwn ? MemberType::Player : MemberType::Bot,
                             .Avatar = avatar.GetProperties().empty() ? AvatarOfSeat(seat) : avatar}}});
  }
  ResetSandboxClock();
  InitSandBox(std::move(setup));
}

// A session without a server starts its match before this first tick: then nothing may be reset any more.
void DoviGameSession::NetStart() {
  if (!hasSessionStarted) {
    redealCountInCurrentHand = 0;
    team0MatchScore = team1MatchScore = 0;
    currentHandInRound = 0;
    initialBaseSeed = -1;
    currentTurnToken = 0;
    pendingCard.Clear();
  }
  Timer.Initialize(Bind(this, [this](TimerType) { HandleTurnTimeout(); }), [this] { return Time(); });
}

void DoviGameSession::OnSessionStart() {
  if (hasSessionStarted) return;
  try {
    RestoreMatchRulesFromSession();
  } catch (const std::exception& error) {
    Log::Error("[DOVI-004][Rules] Failed to restore match rules; keeping current defaults.");
    Log::Exception(error.what());
  }
  hasSessionStarted = true;
  players.clear();
  for (int seat = 0; seat < kSeatCount; ++seat) {
    const SessionMember* member = MemberAt(seat);
    players.emplace_back(
        seat, member && !member->Nickname.empty() ? std::optional(member->Nickname) : std::nullopt);
  }
  SeatMembers();

  // The first draws of the match, in this order on every client.
  roundSeed = initialBaseSeed = RandomRange(100000, 999999);
  hakemIndex = RandomRange(0, kSeatCount);

  TutorialOnSessionStart();
  currentHandInRound = 1;
  IECall(IsZodarMode() ? IE_ZodarStartMatch() : IE_StartRound());
}

// Where members disagree, the player with the lowest id decides.
void DoviGameSession::RestoreMatchRulesFromSession() {
  const SessionMember* authority = nullptr;
  Declared rules, first;
  bool disagree = false;
  for (const SessionMember& member : Members) {
    if (member.Type != MemberType::Player) continue;
    Declared declared = DeclaredBy(member);
    if (declared.wins < 1 && declared.mode.empty()) continue;
    if (!declared.mode.empty()) {
      if (first.mode.empty()) first.mode = declared.mode;
      disagree |= declared.mode != first.mode;
    }
    if (declared.wins >= 1) {
      if (first.wins < 1) first.wins = declared.wins;
      disagree |= declared.wins != first.wins;
    }
    if (authority && member.PlayerId >= authority->PlayerId) continue;
    authority = &member;
    rules = std::move(declared);
  }

  if (auto own = DoviMatchConfig::TryGetWinsNeededForMode(rules.mode))
    rules.wins = GameModes::ResolveWinsNeeded(rules.mode, rules.wins, *own);
  if (rules.wins <= 0) {
    std::string preferred = Preferences::GetText(DoviMatchConfig::ActiveModePrefKey);
    int preferredWins = Preferences::GetInt(DoviMatchConfig::ActiveWinsNeededPrefKey);
    if (preferredWins >= 1 && (rules.mode.empty() || rules.mode == preferred))
      rules = {preferred, preferredWins};
    else
      rules.wins = DoviMatchConfig::I().WinsNeeded;
  }

  if (!rules.mode.empty() && !GameModes::Find(rules.mode))
    Log::Error(fmt::format("[DOVI-004][Rules] There is no mode '{}': plain Dovi is played.", rules.mode));
  gameRules =
      GameModes::CreateRules(rules.mode, [&](const char* key) { return ReadRuleSwitch(authority, key); });
  Bots.Play(rules.mode, gameRules);
  activeModeName = rules.mode;
  zodarGame =
      rules.mode == ZodarGame::ModeName ? std::make_unique<ZodarGame>(ReadZodarSettings(authority)) : nullptr;
  if (disagree)
    Log::Error(
        fmt::format("[DOVI-004][Rules] Session members declared different rules. "
                    "Using deterministic authority PlayerId={}.",
                    authority ? authority->PlayerId : -1));
  // Last: a device that fails to store them plays by the same rules as the others.
  DoviMatchConfig::I().ApplyRules(rules.mode, rules.wins, true);
}

bool DoviGameSession::ReadRuleSwitch(const SessionMember* authority, const char* key) {
  return !authority || !authority->InputFlexData.Exist(key) || authority->InputFlexData[key].asBoolDef(true);
}

std::string DoviGameSession::GetOwnNickname() {
  const std::string& nickname = QuarnServer::Nickname();
  return nickname.empty() ? "تو" : nickname;
}

// --- Members who come and go. The framework has noted the change on the member already.

void DoviGameSession::OnEnterMember(SessionMember& member) {
  if (!hasSessionStarted) return SeatMembers();
  int seat = GetPlayerIndexBySessionId(member.PlayerId);
  if (IsSeat(seat) && member.Type != MemberType::Bot) SetSitter(seat, Sitter::Player);
}

void DoviGameSession::OnExitMember(SessionMember& member) {
  int seat = GetPlayerIndexBySessionId(member.PlayerId);
  if (IsSeat(seat) && hasSessionStarted) SetSitter(seat, Sitter::Left);
}

void DoviGameSession::OnGiveUpMember(SessionMember& member) {
  int seat = GetPlayerIndexBySessionId(member.PlayerId);
  if (IsSeat(seat)) SetSitter(seat, Sitter::GaveUp);
}

}  // namespace match
