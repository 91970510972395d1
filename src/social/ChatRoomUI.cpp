#include "social/ChatRoomUI.h"

#include "platform/objects/Frame.h"
#include "server_client/core/News.h"
#include "server_client/core/QuarnServer.h"
#include "social/ChatRoomManager.h"
#include "social/MatchVoiceController.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Players.h"

namespace social {

void ChatRoomUI::OnCreate() { Instance = *this; }

void ChatRoomUI::OnStart() {
  for (auto& button : {closeGlobalBtn, closePrivateBtn, closeMatchBtn})
    if (button) Listen(button->onTap, [this] { CloseChatUI(); });
  for (auto& button : openMatchBtns) Listen(button->onTap, [this] { OpenPreparedMatchChat(); });
  Follow(*this, News::People, [this] {
    if (!partnerId.empty()) ShowPartner();
  });
}

void ChatRoomUI::OnDestroy() {
  if (ChatRoomManager::Instance) ChatRoomManager::Instance->LeaveRoom();
}

bool ChatRoomUI::IsAnyOpen() const {
  return std::ranges::any_of(Panels(), [](auto& panel) { return panel && panel->IsActive(); });
}

// Closes the others. OpenPopup() also works for a panel whose closing animation is still running.
void ChatRoomUI::Open(Node& panel) {
  for (auto& other : Panels())
    if (other && other != &panel) AutoPanelAnimator::ClosePopup(other);
  AutoPanelAnimator::OpenPopup(&panel);
}

// --- With one other player

void ChatRoomUI::OpenPrivateChat(const std::string& accountId, const QuarnServer::Person& record) {
  auto& manager = ChatRoomManager::Instance;
  if (!manager || !privateChatPanel || accountId.empty()) return;
  partnerId = accountId;
  partner = record;
  ShowPartner();
  Open(*privateChatPanel);
  manager->MarkAsRead(accountId);
  manager->JoinPrivateChat(accountId);
  privateChat->Show(ChatRoomManager::PrivateRoomId(QuarnServer::AccountId(), accountId));
}

void ChatRoomUI::ShowPartner() {
  QuarnServer::Person now = QuarnServer::People::Now(partnerId, partner);
  privateHeaderUsername->SetText(now.Nickname);
  privateHeaderAvatar->SetPicture(AvatarOf(now));
}

void ChatRoomUI::SetHeaderTitle(std::string_view title) {
  if (privateHeaderTitle) privateHeaderTitle->SetText(title);
}

void ChatRoomUI::OpenPrivateChatWithInvite(const std::string& accountId, const QuarnServer::Person& record,
                                           const std::string& roomCode) {
  OpenPrivateChat(accountId, record);
  if (privateChat) privateChat->PutText(std::string(ChatMessageUI::kInvite) + roomCode);
}

// --- The global one, over another screen

void ChatRoomUI::OpenChatWithInvite(const std::string& roomCode) {
  auto& manager = ChatRoomManager::Instance;
  if (!manager || !globalChatMenuUI) return;
  Open(*globalChatMenuUI);
  manager->JoinGlobalChat();
  overlay->Show(manager->globalRoomId);
  overlay->PutText(std::string(ChatMessageUI::kInvite) + roomCode);
}

// --- That of a match

void ChatRoomUI::PrepareMatchChat(const std::string& matchId) {
  preparedMatchChatId = matchId;
  if (matchChatPanel) matchChatPanel->SetActive(false);
  for (auto& button : openMatchBtns) button->node.SetActive(true);
  if (ChatRoomManager::Instance) ChatRoomManager::Instance->JoinMatchChat(matchId);
}

void ChatRoomUI::OpenPreparedMatchChat() {
  if (!preparedMatchChatId.empty()) OpenMatchChat(preparedMatchChatId);
}

void ChatRoomUI::OpenMatchChat(const std::string& matchId) {
  auto& manager = ChatRoomManager::Instance;
  if (!manager || !matchChatPanel) return;
  preparedMatchChatId = matchId;
  Open(*matchChatPanel);
  manager->JoinMatchChat(matchId);
  matchChat->Show(ChatRoomManager::MatchRoomId(matchId));
  if (auto& voice = MatchVoiceController::Instance) voice->ActivateVoiceChatInScene(matchId);
}

// --- Closing

void ChatRoomUI::CloseChatUI() {
  for (auto& panel : Panels())
    if (panel) AutoPanelAnimator::ClosePopup(panel);
  if (ChatRoomManager::Instance) ChatRoomManager::Instance->LeaveRoom();
}

void ChatRoomUI::HideForFriendlyRoom() {
  for (auto& panel : Panels())
    if (panel) panel->SetActive(false);
}

}  // namespace social
