#include "social/SocialParts.h"

#include "platform/objects/Frame.h"
#include "social/ChatEmojiCatalog.h"
#include "social/ChatPhoneAccess.h"
#include "social/ChatRoomManager.h"
#include "social/MatchVoiceController.h"
#include "social/MessageContextMenuUI.h"
#include "social/QuickChatPanelUI.h"
#include "social/SocialFooterUI.h"
#include "social/VoiceChatManager.h"
#include "table/DoviUIManager.h"
#include "ui_kit/Goods.h"

namespace social {

void MakeKeptObjects() {
  Node& node = Scenes::Kept().AddChild("Talking");
  node.Add<ChatRoomManager>();
  node.Add<VoiceChatManager>();
  node.SetActive(true);
  ChatPhoneAccess::Bootstrap();
  ChatEmojiCatalog::PictureOf("😀");  // the first takes longest: all that there are are looked through
}

void JoinMenu(shell::MenuParts& menu) {
  menu.pages[shell::FooterMenu::kSocial] = SocialTabLayout;
  menu.overlays.emplace_back(MenuChatsLayout);
  menu.overlays.emplace_back(FriendsPopupLayout);
  menu.overlays.emplace_back(MessageMenuLayout);
}

void JoinMatch(match::MatchServices& services) {
  services.PrepareMatchChat = [](const std::string& room) {
    if (auto& chat = ChatRoomUI::Instance) chat->PrepareMatchChat(room);
  };
  services.ApplyVoiceExtension = [] {
    if (auto& voice = MatchVoiceController::Instance) voice->ApplyGlobalExtension();
  };
}

void JoinTable(table::TableParts& parts) {
  parts.overlays.emplace_back([](Node& screen, table::DoviUIManager& ui) {
    ChatRoomUI& chat = MatchChatLayout(screen);
    for (table::ResultPanel* result : {&ui.win, &ui.lose}) {
      Button& open = SignedButton(*result->panel, "Icons/Chat", "گفت‌وگو با هم‌بازی‌ها",
                                  "OpenMatchChat", {.height = 110, .tone = Tones::kSlate});
      open.node.SetActive(false);
      chat.openMatchBtns.push_back(open);
    }
    MessageMenuLayout(screen);
    QuickChatPanelUI& quickChat = QuickChatLayout(screen);
    ui.chatButton->SetTap(Bind(quickChat, [&quickChat] { quickChat.OpenPanel(0); }));
    ui.stickerButton->SetTap(Bind(quickChat, [&quickChat] { quickChat.OpenPanel(1); }));
  });
  parts.setupMatchVoice = [](const std::string& chatRoomId) {
    if (auto& voice = MatchVoiceController::Instance) voice->SetupMatchVoice(chatRoomId);
  };
}

}  // namespace social
