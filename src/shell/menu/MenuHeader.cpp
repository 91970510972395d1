#include "shell/menu/MenuHeader.h"

#include "server_client/core/QuarnServer.h"
#include "ui_kit/Players.h"

namespace shell {

void MenuHeader::OnStart() {
  Listen(QuarnServer::OnLoginToServer(), [this] { Show(); });
  Show();
}

void MenuHeader::Show() {
  portrait->SetPicture(AvatarOf(QuarnServer::Avatar()));
  nickname->SetText(QuarnServer::Nickname());
}

}  // namespace shell
