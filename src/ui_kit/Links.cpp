#include "ui_kit/Links.h"

#include "platform/device/Device.h"
#include "platform/text/Utf.h"

namespace ui_kit {
namespace {

constexpr std::string_view kMessengerHost = "t.me/";

// "" for anything but a public name: posts and invitations have pages of their own.
std::string_view MessengerName(std::string_view url) {
  for (std::string_view scheme : {"https://", "http://"})
    if (url.starts_with(scheme)) url.remove_prefix(scheme.size());
  if (!url.starts_with(kMessengerHost)) return {};
  url.remove_prefix(kMessengerHost.size());
  while (url.ends_with('/')) url.remove_suffix(1);
  bool isName = std::ranges::all_of(url, [](unsigned char c) { return std::isalnum(c) || c == '_'; });
  return isName ? url : std::string_view();
}

}  // namespace

void OpenUrl(std::string_view url) {
  url = Trim(url);
  if (url.empty()) return;
  auto& links = *Device::I().links;
  std::string_view name = MessengerName(url);
  if (name.empty())
    links.Open(url);
  else
    links.Open("tg://resolve?domain=" + std::string(name), "tg");
}

}  // namespace ui_kit
