#include "ui_kit/Links.h"

#include <fmt/format.h>

#include "platform/Log.h"
#include "platform/device/Device.h"
#include "platform/net/Http.h"
#include "platform/objects/Global.h"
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

Global<char> waiting;  // for pictures, as long as this run of the app lasts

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

void DownloadPicture(const std::string& url, Callback<const Picture&> completed) {
  Http::Get({.url = url, .timeLimit = 45}, Bind(waiting, [url, completed](const HttpResponse& response) {
              Picture picture;
              if (response.IsSuccess()) picture = Picture::FromBytes(std::as_bytes(std::span(response.body)));
              if (!picture)
                Log::Warning(fmt::format("[PanelImage] Native download failed; HTTP={}; error={}; URL={}",
                                         response.status, response.error, url));
              completed(picture);
            }));
}

}  // namespace ui_kit
