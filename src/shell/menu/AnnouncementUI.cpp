#include "shell/menu/AnnouncementUI.h"

#include "economy/DailyRewardUI.h"
#include "economy/SpecialOfferUI.h"
#include "platform/objects/Frame.h"
#include "platform/objects/Global.h"
#include "platform/text/Markup.h"
#include "platform/text/Utf.h"
#include "platform/time/Clock.h"
#include "shell/menu/AnnouncementManager.h"
#include "shell/menu/MatchmakingManager.h"
#include "ui_kit/Links.h"
#include "ui_kit/TabBar.h"

namespace shell {
namespace {

constexpr double kPatience = 91, kPause = 30;
constexpr double kCalm = 0.7;  // at home, since the last of the others that greet the player

struct Shown {
  bool thisSession = false;
};
Global<Shown> shown;

bool IsPlayerBusy() {
  if (TabBar::Current && !TabBar::Current->IsAtHome()) return true;
  auto* offer = Scenes::Find<economy::SpecialOfferUI>();
  auto& present = economy::DailyRewardUI::Instance;
  auto& search = MatchmakingManager::Instance;
  return (offer && offer->IsPanelVisible()) || (present && present->rewardPanel->IsVisible()) ||
         (search && search->IsMatching());
}

}  // namespace

void AnnouncementUI::OnStart() {
  newsPanel->SetActive(false);
  Run(ShowOnce());
}

Routine AnnouncementUI::ShowOnce() {
  while (!shown->thisSession) {
    auto isLoaded = std::make_shared<bool>(false);
    IsLoadingPanel = true;
    AnnouncementManager::PreloadAnnouncement(Bind(this, [isLoaded] { *isLoaded = true; }));
    double latest = Clock::RealTime() + kPatience;
    while (!*isLoaded && Clock::RealTime() < latest) co_await NextFrame();
    for (double calm = Clock::RealTime(); Clock::RealTime() < calm + kCalm; co_await NextFrame())
      if (IsPlayerBusy()) calm = Clock::RealTime();
    bool isShown = *isLoaded && Fill();
    IsLoadingPanel = false;
    if (isShown) {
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
  actionButton->SetTap(Bind(this, [url = data->buttonUrl] { OpenUrl(url); }));
  AutoPanelAnimator::OpenInTurn(*newsPanel);
  return true;
}

}  // namespace shell
