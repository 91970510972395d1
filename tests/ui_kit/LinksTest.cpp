#include "ui_kit/Links.h"

#include "tests/support/TestHost.h"

namespace ui_kit {
namespace {

class LinksTest : public TestHost {};

TEST_F(LinksTest, PublicNamesOpenInTheMessenger) {
  const char* kApp = "link tg://resolve?domain=dovi_news";
  for (auto [url, opened] : {std::pair{"https://t.me/dovi_news", kApp},
                             {"t.me/dovi_news/", kApp},
                             {" http://t.me/dovi_news//", kApp},
                             {"https://t.me/dovi_news/17", "link https://t.me/dovi_news/17"},
                             {"https://t.me/", "link https://t.me/"},
                             {"https://example.com/t.me/a", "link https://example.com/t.me/a"}}) {
    OpenUrl(url);
    EXPECT_EQ(platform::Headless::HandedOver().back(), opened) << url;
  }
  size_t before = platform::Headless::HandedOver().size();
  for (const char* refused : {"", " ", "file:///etc/passwd", "tg://resolve?domain=a"}) OpenUrl(refused);
  EXPECT_EQ(platform::Headless::HandedOver().size(), before);
}

}  // namespace
}  // namespace ui_kit
