// What players say and throw across the table, and the voice chat that one of them prolongs for all.
#include "match/DoviGameSession.h"

namespace match {

// Whoever is out of a Zodar match watches in silence.
bool DoviGameSession::IsZodarGhost(int seat) const {
  return zodarGame && zodarGame->Phase() != ZodarPhase::NotStarted && IsSeat(seat) &&
         !zodarGame->IsAlive(seat);
}

void DoviGameSession::RequestSendQuickChat(int messageId) {
  int own = MyPlayerIndex();
  if (IsSeat(own) && !IsZodarGhost(own)) SendCall("Net_SendQuickChat", {own, messageId});
}

void DoviGameSession::Net_SendQuickChat(int32_t seat, int32_t messageId) {
  if (!IsSeat(seat) || CallerSeat() != seat || IsZodarGhost(seat)) return;
  InvokeGameEventSafely(OnQuickChatReceived, seat, messageId);
}

void DoviGameSession::RequestThrowItem(int targetPlayerIndex, const std::string& itemId) {
  int own = MyPlayerIndex();
  if (hasSessionStarted && IsSeat(own) && !IsZodarGhost(own))
    SendCall("Net_ThrowItem", {own, targetPlayerIndex, itemId});
}

void DoviGameSession::Net_ThrowItem(int32_t seat, int32_t targetSeat, const std::string& itemId) {
  if (!IsSeat(seat) || !IsSeat(targetSeat) || CallerSeat() != seat || IsZodarGhost(seat)) return;
  InvokeGameEventSafely(OnThrowableReceived, seat, targetSeat, itemId);
}

void DoviGameSession::RequestExtendVoiceChatGlobal() { SendCall("Net_ExtendVoiceChat", {}); }

void DoviGameSession::Net_ExtendVoiceChat() {
  bool isOther = Caller() && CallerSeat() != MyPlayerIndex();
  Services->ApplyVoiceExtension(isOther ? Caller()->Nickname : "");
}

}  // namespace match
