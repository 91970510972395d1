#include "profile/SocialLinks.h"

#include "platform/device/Device.h"
#include "platform/net/Http.h"

namespace profile {

void OpenSocialPage(SocialPlatform platform, std::string_view id) {
  std::string name(id);
  std::erase(name, '@');
  if (name.empty()) return;
  // Whatever else stands in it stays one value or one step of the path: no other page, no further keys.
  name = Http::EscapeQuery(name);
  if (name == "." || name == "..") return;
  auto& links = *Device::I().links;
  switch (platform) {
    case SocialPlatform::Telegram: links.Open("tg://resolve?domain=" + name, "tg"); break;
    case SocialPlatform::Instagram: links.Open("https://www.instagram.com/" + name); break;
    case SocialPlatform::Rubika: links.Open("https://rubika.ir/" + name); break;
  }
}

}  // namespace profile
