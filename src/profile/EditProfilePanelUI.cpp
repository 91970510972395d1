#include "profile/EditProfilePanelUI.h"

#include "economy/CurrencyManager.h"
#include "platform/Log.h"
#include "platform/text/Utf.h"
#include "platform/time/Clock.h"
#include "profile/AvatarSelectionPanel.h"
#include "profile/CallResult.h"
#include "profile/ProfileManager.h"
#include "profile/ProfileSocialMedia.h"
#include "server_client/core/QuarnServer.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Players.h"

namespace profile {
namespace {

constexpr int32_t kNamePrice = 1000;

}  // namespace

void EditProfilePanelUI::OnCreate() {
  usernameInput->SetLimit(MAX_CHAR);
  Listen(usernameInput->onChange, [this](const std::string& text) { UpdateSubmitButton(Trim(text)); });
  Listen(economy::CurrencyManager::OnCoinChanged(),
         [this](int32_t) { UpdateSubmitButton(Trim(usernameInput->Text())); });
  Listen(btnClose->onTap, [this] { AutoPanelAnimator::ClosePopup(&node); });
  Listen(btnEditAvatar->onTap, [] {
    if (AvatarSelectionPanel::Instance) AutoPanelAnimator::OpenPopup(&AvatarSelectionPanel::Instance->node);
  });
  Listen(btnSubmitUsername->onTap, [this] { OnClick_SubmitUsername(); });
  Listen(btnSaveSocialIds->onTap, [this] { OnClick_SaveSocialIds(); });
}

void EditProfilePanelUI::OnEnable() {
  successMessageText->node.Parent()->SetActive(false);
  avatarChanges =
      Listen(ProfileManager::OnAvatarChanged(), [this](const std::string& key) { UpdateAvatarUI(key); });
  if (!QuarnServer::IsOnline())
    login = Listen(QuarnServer::OnLoginToServer(), [this] {
      QuarnServer::OnLoginToServer().Remove(login);
      InitializeProfile();
    });
  else if (initialized)
    RefreshProfileData();
  else
    InitializeProfile();
}

void EditProfilePanelUI::OnDisable() {
  ProfileManager::OnAvatarChanged().Remove(avatarChanges);
  QuarnServer::OnLoginToServer().Remove(login);
}

void EditProfilePanelUI::InitializeProfile() {
  if (!std::exchange(initialized, true))
    ProfileManager::Initialize("Player", ProfileManager::CurrentAvatarKey());
  RefreshProfileData();
}

void EditProfilePanelUI::RefreshProfileData() {
  UpdateAvatarUI(ProfileManager::CurrentAvatarKey());
  usernameInput->SetText(ProfileManager::Nickname());
  nameAsShown = Trim(usernameInput->Text());
  ShowPrice();
  FlexData ids = QuarnServer::ProfileFlexData()["SocialMedia"];
  instagramInput->SetText(ids["Instagram"].asString());
  telegramInput->SetText(ids["Telegram"].asString());
  rubikaInput->SetText(ids["Rubika"].asString());
}

void EditProfilePanelUI::UpdateAvatarUI(const std::string& key) {
  if (Picture portrait = AvatarPicture(key)) currentAvatarImage->SetPicture(portrait);
}

void EditProfilePanelUI::ShowPrice() {
  submitUsernameText->SetText(ProfileManager::IsNewNameFree() ? "تأیید (رایگان)" : "تأیید (۱۰۰۰ سکه)");
  UpdateSubmitButton(Trim(usernameInput->Text()));
}

void EditProfilePanelUI::UpdateSubmitButton(std::string_view name) {
  btnSubmitUsername->SetInteractable(
      !isChangingName && Utf16Length(name) >= MIN_CHAR && name != ProfileManager::Nickname() &&
      name != nameAsShown &&
      (ProfileManager::IsNewNameFree() || economy::CurrencyManager::HasEnoughCoin(kNamePrice)));
}

void EditProfilePanelUI::OnClick_SubmitUsername() {
  std::string name(Trim(usernameInput->Text()));
  size_t length = Utf16Length(name);
  if (length < MIN_CHAR || length > MAX_CHAR) return;
  isChangingName = true;
  btnSubmitUsername->SetInteractable(false);
  ProfileManager::BuyNickname(name, Bind(this, [this](bool isDone) {
                                isChangingName = false;
                                ShowPrice();  // the next is free if only the answer got lost
                                if (!isDone) return;
                                success.Stop();
                                success = Run(ShowSuccessMessage("نام شما با موفقیت تغییر یافت"));
                              }));
}

void EditProfilePanelUI::OnClick_SaveSocialIds() {
  if (!MaySaveSocialIds()) return;
  btnSaveSocialIds->SetInteractable(false);
  struct Saving {
    int pending = 3;
    bool failed = false;
  };
  auto saving = std::make_shared<Saving>();
  for (auto [platform, input] : {std::pair{"Instagram", instagramInput}, std::pair{"Telegram", telegramInput},
                                 std::pair{"Rubika", rubikaInput}})
    QuarnServer::EntityManager::Call(
        "Manager>SocialMedia", "SetSocialMedia",
        Bind(this,
             [this, saving, platform](const RPCCallBack& result) {
               if (!WasDone(result)) {
                 saving->failed = true;
                 Log::Error(std::string("Failed to save ") + platform + " ID. Error: " + result.Error);
               }
               if (--saving->pending > 0) return;
               btnSaveSocialIds->SetInteractable(true);
               if (saving->failed) return;
               success.Stop();
               success = Run(ShowSuccessMessage("آیدی‌ها با موفقیت ذخیره شدند"));
             }),
        {platform, std::string(Trim(input->Text()))});
}

Routine EditProfilePanelUI::ShowSuccessMessage(std::string message) {
  constexpr float kFade = 0.5f;
  successMessageText->SetText(message);
  Node& toast = *successMessageText->node.Parent();
  auto& fading = toast.GetOrAdd<FadeGroup>();
  fading.SetAlpha(1);
  toast.SetActive(true);
  co_await Seconds(1.5);
  for (double begin = Clock::Time(); Clock::Time() < begin + kFade; co_await NextFrame())
    fading.SetAlpha(1 - static_cast<float>(Clock::Time() - begin) / kFade);
  toast.SetActive(false);
  fading.SetAlpha(1);
}

}  // namespace profile
