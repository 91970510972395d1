#include "shell/menu/MenuHeader.h"

#include "platform/text/Utf.h"
#include "server_client/core/QuarnServer.h"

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
  nickname->SetText(QuarnServer::Nickname());
  coins->SetText(PersianDigits(GroupedNumber(resources["Coin"].asIntDef(0))));
  cash->SetText(PersianDigits(GroupedNumber(resources["Cash"].asIntDef(0))));
}

}  // namespace shell
