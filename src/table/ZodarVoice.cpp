#include "table/ZodarVoice.h"

#include "platform/time/Clock.h"
#include "social/VoiceChatManager.h"
#include "social/VoiceParticipants.h"

namespace table {
namespace {

constexpr double kPollSeconds = 0.2;
constexpr int kPollsBetweenReminders = 5;

social::VoiceChatManager* Manager() { return social::VoiceChatManager::Instance; }

}  // namespace

ZodarVoice::ZodarVoice(DoviUIManager& ui, const std::array<ZodarSeat, 4>& seats) : ui(ui), seats(seats) {
  for (int seat = 0; seat < kSeatCount; ++seat)
    seats[static_cast<size_t>(seat)].muteButton->SetTap(Bind(this, [this, seat] { OnMuteClicked(seat); }));
}

bool ZodarVoice::IsHuman(int player) const {
  const SessionMember* member = ui.Member(player);
  return member && member->Type != MemberType::Bot;
}

bool ZodarVoice::HasOtherHuman() const {
  for (int seat = 1; seat < kSeatCount; ++seat)
    if (IsHuman(ui.ToPlayerIndex(seat))) return true;
  return false;
}

void ZodarVoice::TryStart() {
  DoviGameSession& session = *ui.session;
  if (started || session.IsCatchingUp() || session.CurrentPhase() == GamePhase::MatchOver || !Manager() ||
      !HasOtherHuman())
    return;
  std::string room = session.ClientFlexData["MatchInfo"]["ChatRoomId"].asString();
  if (room.empty()) return;
  started = true;
  Manager()->IsGameplayVoice = true;
  Manager()->ConnectToRoom("voice_match_" + room);
}

void ZodarVoice::Stop() {
  if (!std::exchange(started, false)) return;
  muted = {};
  if (!Manager()) return;
  Manager()->Disconnect();
  Manager()->IsGameplayVoice = false;
}

void ZodarVoice::Tick() {
  double now = Clock::RealTime();
  if (now >= nextPollTime) {
    nextPollTime = now + kPollSeconds;
    Poll();
  }
  for (const ZodarSeat& seat : seats)
    if (seat.speakingIndicator->IsActive())
      seat.speakingIndicator->SetScale(1 + 0.05f * std::abs(std::sin(6 * static_cast<float>(now))));
}

void ZodarVoice::Poll() {
  bool connected = started && Manager() && Manager()->IsConnected();
  bool isReminder = ++pollCount % kPollsBetweenReminders == 0;
  for (int at = 0; at < kSeatCount; ++at) {
    const ZodarSeat& seat = seats[static_cast<size_t>(at)];
    int player = ui.ToPlayerIndex(at);
    bool isOwn = at == 0, isHuman = IsHuman(player);
    bool isMuted = isOwn ? !Manager() || Manager()->IsMuted() : muted[static_cast<size_t>(player)];
    std::string identity = ui.GetPlayerAccountId(player);
    seat.muteButton->node.SetActive(isHuman && started && ui.session->CurrentPhase() != GamePhase::MatchOver);
    seat.muteIcon->SetPicture(isMuted ? micOff : micOn);
    // Whoever joins again is heard again: the wish holds.
    if (connected && !isOwn && isMuted && isReminder)
      social::VoiceParticipants::SetListening(identity, false);
    seat.speakingIndicator->SetActive(
        connected && isHuman && !isMuted &&
        social::VoiceParticipants::IsSpeaking(isOwn ? std::nullopt : std::optional(identity)));
  }
}

void ZodarVoice::OnMuteClicked(int seat) {
  int player = ui.ToPlayerIndex(seat);
  if (seat == 0) {
    if (Manager()) Manager()->ToggleMicrophone(!Manager()->IsMuted());
  } else {
    bool& isMuted = muted[static_cast<size_t>(player)];
    isMuted = !isMuted;
    social::VoiceParticipants::SetListening(ui.GetPlayerAccountId(player), !isMuted);
  }
  nextPollTime = 0;
}

}  // namespace table
