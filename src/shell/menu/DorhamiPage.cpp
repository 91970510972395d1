#include "shell/menu/DorhamiPage.h"

#include <ranges>

#include "server_client/core/News.h"
#include "shell/menu/FriendlyMatchUIManager.h"
#include "social/ChatRoomUI.h"
#include "social/SocialFooterUI.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Players.h"
#include "ui_kit/localization/Localization.h"

namespace shell {

namespace Friends = server_client::QuarnServer::Friends;

void DorhamiPage::OnCreate() {
  Follow(*this, News::Friends | News::People, [this] { ShowFriends(); });
  Listen(createButton->onTap, [this] {
    if (auto& rooms = FriendlyMatchUIManager::Instance) rooms->CreateRoom(*createButton);
  });
  Listen(chatButton->onTap, [] { social::SocialFooterUI::Instance->OpenGlobalChat(); });
  Listen(friendsButton->onTap, [] { social::SocialFooterUI::Instance->OpenFriends(); });
  Listen(voiceButton->onTap, [] { social::SocialFooterUI::Instance->OpenVoice(); });
  for (size_t i = 0; i < seats.size(); ++i) Listen(seats[i].button->onTap, [this, i] { WriteTo(i); });
}

// The newest friends first; where there are more than seats, the last one leads to all of them.
void DorhamiPage::ShowFriends() {
  std::vector<Friend> before = std::exchange(online, {});
  for (auto& member : std::views::reverse(Friends::Members()))
    if (member.Info.IsOnline) online.push_back(member);
  size_t others = online.size() > seats.size() ? online.size() - seats.size() + 1 : 0;
  online.resize(online.size() - others);
  auto isSame = [](auto& a, auto& b) { return a.Info.AccountId == b.Info.AccountId; };
  if (!before.empty() && !std::ranges::equal(before, online, isSame)) HoldTouches(node, kRowGone);
  nobodyText->node.SetActive(online.empty());
  for (size_t i = 0; i < seats.size(); ++i) {
    bool isForOthers = others > 0 && i == online.size();
    seats[i].place->SetActive(i < online.size() || isForOthers);
    if (i < online.size()) {
      const QuarnServer::AccountInfo& info = online[i].Info;
      QuarnServer::Person player = QuarnServer::People::Now(info.AccountId, QuarnServer::Person(info));
      seats[i].portrait->SetPicture(AvatarOf(player));
      seats[i].name->SetText(player.Nickname);
    } else if (isForOthers) {
      seats[i].portrait->SetPicture(AvatarPicture(""));
      seats[i].name->SetText(Localization::FormatDigits(std::to_string(others), DigitStyle::Persian) +
                             " نفر دیگر");
    }
  }
}

void DorhamiPage::WriteTo(size_t seat) {
  auto& chat = social::ChatRoomUI::Instance;
  if (seat >= online.size()) return social::SocialFooterUI::Instance->OpenFriends();
  if (!chat) return;
  const QuarnServer::AccountInfo& info = online[seat].Info;
  chat->OpenPrivateChat(info.AccountId, QuarnServer::Person(info));
}

}  // namespace shell
