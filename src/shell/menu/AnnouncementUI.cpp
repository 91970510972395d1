#include "shell/menu/AnnouncementUI.h"

#include "platform/device/Device.h"
#include "platform/objects/Global.h"
#include "platform/text/Markup.h"
#include "platform/text/Utf.h"
#include "platform/time/Clock.h"
#include "shell/menu/AnnouncementManager.h"
#include "ui_kit/PopupTurns.h"

namespace shell {
namespace {

constexpr double kPatience = 91, kPause = 30;

struct Shown {
  bool thisSession = false;
};
Global<Shown> shown;

}  // namespace

void AnnouncementUI::OnStart() {
  newsPanel->SetActive(false);
  Run(ShowOnce());
}

Routine AnnouncementUI::ShowOnce() {
  while (!shown->thisSession) {
    auto isLoaded = std::make_shared<bool>(false);
    AnnouncementManager::PreloadAnnouncement(Bind(this, [isLoaded] { *isLoaded = true; }));
    double latest = Clock::RealTime() + kPatience;
    while (!*isLoaded && Clock::RealTime() < latest) co_await NextFrame();
    if (*isLoaded && Fill()) {
      OpenInTurn(*newsPanel, Turn::Last);
      while (!IsPanelVisible()) co_await NextFrame();
      shown->thisSession = true;
      co_return;
    }
    auto& data = AnnouncementManager::CachedData();
    if (*isLoaded && data && !data->isActive) co_return;
    co_await RealSeconds(kPause);
  }
}

bool AnnouncementUI::Fill() {
  auto& data = AnnouncementManager::CachedData();
  const Picture& picture = AnnouncementManager::CachedSprite();
  if (!data || !data->isActive || !picture) return false;
  titleText->SetText(data->title);
  subtitleText->SetText(data->subtitle);
  messageText->SetText(data->message);
  bannerImage->SetPicture(picture);
  actionButton->node.SetActive(data->isButtonActive);
  actionButtonText->SetText(data->buttonText);
  if (auto color = ReadColor(data->buttonColor)) {
    auto& face = static_cast<Surface&>(*actionButton->target);
    ShapeLook look = face.look;
    look.color = *color;
    look.lower = Lerp(*color, {0, 0, 0}, 0.25f);
    face.SetLook(look);
    actionButtonText->SetTextColor({1, 1, 1});
  }
  actionButton->SetTap(Bind(this, [url = data->buttonUrl] { Device::I().links->Open(Trim(url)); }));
  return true;
}

}  // namespace shell
