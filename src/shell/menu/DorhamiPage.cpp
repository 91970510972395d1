#include "shell/menu/DorhamiPage.h"

#include "shell/menu/FriendlyMatchUIManager.h"
#include "social/ChatRoomUI.h"
#include "social/SocialFooterUI.h"
#include "ui_kit/Players.h"

namespace shell {

namespace Friends = server_client::QuarnServer::Friends;

void DorhamiPage::OnCreate() {
  for (auto* change : {&Friends::OnAddFriend(), &Friends::OnRemoveFriend(), &Friends::OnUpdateFriend()})
    Listen(*change, [this](const Friend&) { ShowFriends(); });
  Listen(createButton->onTap, [] {
    if (auto& rooms = FriendlyMatchUIManager::Instance) rooms->CreateRoomFromChat({}, {});
  });
  Listen(chatButton->onTap, [] { social::SocialFooterUI::Instance->OpenGlobalChat(); });
  Listen(friendsButton->onTap, [] { social::SocialFooterUI::Instance->OpenFriends(); });
  Listen(voiceButton->onTap, [] { social::SocialFooterUI::Instance->OpenVoice(); });
  for (size_t i = 0; i < seats.size(); ++i) Listen(seats[i].button->onTap, [this, i] { WriteTo(i); });
}

void DorhamiPage::ShowFriends() {
  online.clear();
  for (auto& member : Friends::Members())
    if (member.Info.IsOnline && online.size() < seats.size()) online.push_back(member);
  nobodyText->node.SetActive(online.empty());
  for (size_t i = 0; i < seats.size(); ++i) {
    seats[i].place->SetActive(i < online.size());
    if (i >= online.size()) continue;
    seats[i].portrait->SetPicture(AvatarOf(online[i].Info.Avatar));
    seats[i].name->SetText(online[i].Info.Nickname);
  }
}

void DorhamiPage::WriteTo(size_t seat) {
  auto& chat = social::ChatRoomUI::Instance;
  if (!chat || seat >= online.size()) return;
  const auto& player = online[seat].Info;
  chat->OpenPrivateChat(player.AccountId, player.Nickname, AvatarOf(player.Avatar));
}

}  // namespace shell
