#include "profile/SocialLinks.h"

#include "platform/device/Device.h"
#include "platform/net/Http.h"

namespace profile {

void OpenSocialPage(SocialPlatform platform, std::string_view id) {
  std::string name(id);
  std::erase(name, '@');
  if (name.empty()) return;
  // Escaped, so that an id can't add path segments or query parameters.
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
