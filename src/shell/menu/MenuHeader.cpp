#include "shell/menu/MenuHeader.h"

#include "server_client/core/QuarnServer.h"
#include "ui_kit/Players.h"

namespace shell {

void MenuHeader::OnStart() {
  Listen(QuarnServer::OnLoginToServer(), [this] { Follow(); });
  Follow();
}

void MenuHeader::Follow() {
  if (changes) resources.OnChange().Remove(changes);
  resources = QuarnServer::ClientFlexData()["Resource"];
  changes = Listen(resources.OnChange(), [this](auto&, auto&, auto&) { Show(); });
  Show();
}

void MenuHeader::Show() {
  portrait->SetPicture(AvatarOf(QuarnServer::Avatar()));
  nickname->SetText(QuarnServer::Nickname());
  coins->SetText(Amount(resources["Coin"].asIntDef(0)));
  cash->SetText(Amount(resources["Cash"].asIntDef(0)));
}

}  // namespace shell
