#include "shell/menu/MenuHeader.h"

#include "platform/text/Utf.h"
#include "server_client/core/QuarnServer.h"

namespace shell {

namespace {

// As Persian writes it: ۱۲٬۵۰۰
std::string Amount(int64_t number) {
  std::string text;
  for (char letter : GroupedNumber(number)) letter == ',' ? text += "٬" : text += letter;
  return PersianDigits(text);
}

}  // namespace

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
  coins->SetText(Amount(resources["Coin"].asIntDef(0)));
  cash->SetText(Amount(resources["Cash"].asIntDef(0)));
}

}  // namespace shell
