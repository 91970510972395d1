#include "profile/ProfilePanelUI.h"

#include "economy/DonationPanelUI.h"
#include "economy/ProgressManager.h"
#include "platform/Log.h"
#include "platform/device/Device.h"
#include "platform/input/Input.h"
#include "platform/motion/Tween.h"
#include "platform/text/Utf.h"
#include "profile/EditProfilePanelUI.h"
#include "profile/LeaderboardManager.h"
#include "profile/ProfileManager.h"
#include "profile/ReportReasonPopup.h"
#include "profile/ReportService.h"
#include "profile/SocialLinks.h"
#include "server_client/core/News.h"
#include "server_client/core/QuarnServer.h"
#include "server_client/services/Clan.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Players.h"

namespace profile {

using QuarnServer::FriendState;

// --- A badge

void ProfileBadgeSlot::Setup(int count, const BadgeDefinition& badgeDef) {
  node.SetActive(true);
  badgeId = badgeDef.BadgeId;
  badgeImage->SetPicture(Picture::Load(badgeDef.BadgeIcon));
  badgeImage->SetColor(count > 0 ? unlockedColor : lockedColor);
  infoTitleText->SetText(badgeDef.DisplayName);
  multiplierContainer->SetActive(count > 1);
  multiplierText->SetText("x" + std::to_string(count));
}

void ProfileBadgeSlot::OnTap(Pointer&) {
  if (infoBox->IsActive())
    Input::Select(nullptr);
  else
    OpenInfoBox();
}

void ProfileBadgeSlot::OpenInfoBox() {
  Input::Select(&node);
  CancelTweens(*infoBox);
  infoBox->SetScale(0);
  infoBox->SetActive(true);
  Tween(*infoBox).Scale(1, 0.25f).Ease(Ease::OutBack);
}

void ProfileBadgeSlot::CloseInfoBox() {
  if (!infoBox->IsActive()) return;
  CancelTweens(*infoBox);
  Tween(*infoBox).Scale(0, 0.15f).Ease(Ease::InBack).Then([this] { infoBox->SetActive(false); });
}

// --- The button that opens a profile

void ProfileButton::OnCreate() {
  if (openSelfOnClick) SetAsSelf();
  if (auto* button = node.Get<Button>())
    Listen(button->onTap, [this] {
      if (!targetAccountId.empty()) OpenProfile(targetAccountId);
    });
}

void ProfileButton::SetTarget(const std::string& accountId) {
  if (!accountId.empty()) targetAccountId = accountId;
}

void ProfileButton::SetAsSelf() { SetTarget(QuarnServer::AccountId()); }
void ProfileButton::SetLeaderboardRow(const LeaderboardRow& row) { SetTarget(row.AccountId); }

// --- The profile

// What the panel shows, from an answer or from local data.
struct ProfilePanelUI::Facts {
  std::string nickname, uniqueId, avatarKey;
  int daysOld = 1;
  FlexData profile;  // the player's public tree
};

void ProfilePanelUI::OnCreate() {
  Instance = *this;
  optionsMenu->SetActive(false);
  reportToast->node.Parent()->SetActive(false);
  Listen(btnCopyId->onTap, [this] {
    Device::I().clipboard->SetText(uniqueIdText->Text());
    ShowToast("شناسه کپی شد");
  });
  Listen(btnOptions->onTap, [this] { optionsMenu->SetActive(!optionsMenu->IsActive()); });
  Listen(btnReport->onTap, [this] { OnClick_Report(); });
  Listen(btnOpenDonation->onTap, [this] { OnClick_OpenDonation(); });
  Listen(btnEditProfile->onTap, [this] { OnClick_OpenEditProfile(); });
  Listen(btnSendRequest->onTap, [this] {
    bool accepts = QuarnServer::Friends::StateOf(targetAccountId) == FriendState::Requested;
    ChangeFriendship(*btnSendRequest, accepts ? Friendship::Accept : Friendship::Ask);
  });
  Listen(btnRemoveFriend->onTap, [this] { ChangeFriendship(*btnRemoveFriend, Friendship::End); });
  Listen(btnRequestSent->onTap, [this] { ChangeFriendship(*btnRequestSent, Friendship::TakeBack); });
  // The other may answer, or take another name, while the profile is open.
  Follow(*this, News::Friends | News::FriendRequests, [this] { RefreshButtons(); });
  Follow(*this, News::People, [this] { ShowPlayer(); });
  Listen(btnTelegramProfile->onTap, [this] { OpenSocialPage(SocialPlatform::Telegram, currentTelegramId); });
  Listen(btnInstagramProfile->onTap,
         [this] { OpenSocialPage(SocialPlatform::Instagram, currentInstagramId); });
  Listen(btnRubikaProfile->onTap, [this] { OpenSocialPage(SocialPlatform::Rubika, currentRubikaId); });
}

void OpenProfile(const std::string& accountId) {
  if (auto& panel = ProfilePanelUI::Instance) panel->OpenProfileFromNetwork(accountId);
}

void ProfilePanelUI::Open() { OpenProfileFromNetwork(QuarnServer::AccountId()); }

void ProfilePanelUI::OpenProfileFromNetwork(const std::string& accountId) {
  if (accountId.empty()) return;
  int version = ++profileLoadVersion;
  targetAccountId = accountId;
  LoadClanData(accountId);
  optionsMenu->SetActive(false);
  loadingObj->SetActive(true);
  contentObj->SetActive(false);
  btnOptions->node.SetActive(false);
  // They may still wait for an answer about the player who was shown before.
  for (auto& button : {btnSendRequest, btnRequestSent, btnRemoveFriend}) button->SetInteractable(true);
  AutoPanelAnimator::OpenPopup(profilePanel);
  ProfileManager::FetchUserProfileNetwork(accountId,
                                          Bind(this, [this, accountId, version](const FlexData* reply) {
                                            if (version != profileLoadVersion) return;
                                            reply ? ShowReply(accountId, *reply) : Close();
                                          }));
}

void ProfilePanelUI::ShowReply(const std::string& accountId, const FlexData& reply) {
  targetAccountId = accountId;
  isSelfProfile = accountId == QuarnServer::AccountId();
  FlexData user = reply["user"];
  Fill({.nickname = user["nickname"].asString(),
        .uniqueId = user["id"].asString(),
        .avatarKey = user["profile"]["Appearance"]["Selected"].asString(),
        .daysOld = user["day_old"].asIntDef(1),
        .profile = user["profile"]});
  RefreshButtons();
}

void ProfilePanelUI::ShowSelfProfile() {
  ++profileLoadVersion;
  isSelfProfile = true;
  targetAccountId = QuarnServer::AccountId();
  LoadClanData(targetAccountId);
  optionsMenu->SetActive(false);
  Fill({.nickname = QuarnServer::Nickname(),
        .uniqueId = QuarnServer::UniqueId(),
        .avatarKey = ProfileManager::CurrentAvatarKey(),
        .profile = QuarnServer::ProfileFlexData()});
  RefreshButtons();
  AutoPanelAnimator::OpenPopup(profilePanel);
}

void ProfilePanelUI::Close() {
  ++profileLoadVersion;
  AutoPanelAnimator::ClosePopup(profilePanel);
}

void ProfilePanelUI::CloseImmediately() {
  ++profileLoadVersion;
  optionsMenu->SetActive(false);
  CancelTweens(*profilePanel);
  profilePanel->SetActive(false);
}

// --- What is shown

void ProfilePanelUI::Fill(const Facts& facts) {
  const FlexData& profile = facts.profile;
  record = QuarnServer::Person(facts.nickname, facts.avatarKey);
  record.XP = profile["Progress"]["XP"].asIntDef(0);
  record.IsPremium = profile["ZiviveRaru"]["IsPremium"].asIntDef(0) == 1;
  ShowPlayer();
  uniqueIdText->SetText(facts.uniqueId.empty() ? "---" : "#" + facts.uniqueId);
  trophyText->SetText(Amount(profile["Progress"]["Trophy"].asIntDef(0)));
  totalGamesText->SetText(Amount(profile["Stats"]["TotalGames"].asIntDef(0)));
  totalWinsText->SetText(Amount(profile["Stats"]["TotalWins"].asIntDef(0)));
  ShowAge(facts.daysOld);
  UpdateBadgesUI(profile["Badges"]);
  ShowSocialLinks(profile["SocialMedia"], record.IsPremium);
  loadingObj->SetActive(false);
  contentObj->SetActive(true);
}

void ProfilePanelUI::ShowPlayer() {
  QuarnServer::Person now = QuarnServer::People::Now(targetAccountId, record);
  NameLabels{nicknameText, nicknameText_Outline, nicknameText_Gold}.Show(
      now.Nickname.empty() ? "---" : now.Nickname, now.IsPremium);
  if (!now.Portrait.empty())
    if (Picture portrait = AvatarPicture(now.Portrait)) avatarImage->SetPicture(portrait);
  DressProfile(*bannerImage, *avatarImage, now.IsPremium);
  levelText->SetText(std::to_string(economy::ProgressManager::GetLevelFromTotalXP(now.XP.value_or(0))));
}

void ProfilePanelUI::ShowAge(int days) {
  auto whole = [days](int length) { return std::to_string((days + length - 1) / length); };
  ageNumberText->SetText(days < 45 ? "1" : days < 365 ? whole(30) : whole(365));
  ageUnitText->SetText(days < 365 ? "ماه" : "سال");
}

void ProfilePanelUI::UpdateBadgesUI(const FlexData& badgesData) {
  std::vector<BadgeCount> badges = BadgesInOrder(badgesData);
  for (size_t i = 0; i < allBadgeSlots.size(); ++i)
    if (i < badges.size())
      allBadgeSlots[i]->Setup(badges[i].count, *badges[i].badge);
    else
      allBadgeSlots[i]->node.SetActive(false);
}

void ProfilePanelUI::ShowSocialLinks(const FlexData& links, bool premium) {
  auto show = [&](const char* platform, std::string& id, Button& button) {
    id = premium ? std::string(Trim(links[platform].asString())) : "";
    button.node.SetActive(!id.empty());
    return !id.empty();
  };
  bool telegram = show("Telegram", currentTelegramId, *btnTelegramProfile);
  bool instagram = show("Instagram", currentInstagramId, *btnInstagramProfile);
  bool rubika = show("Rubika", currentRubikaId, *btnRubikaProfile);
  socialLinksBGPanel->SetActive(telegram || instagram || rubika);
}

// Shows one of the friendship buttons, or the edit button on the own profile.
void ProfilePanelUI::RefreshButtons() {
  FriendState state = QuarnServer::Friends::StateOf(targetAccountId);
  bool other = !isSelfProfile;
  bool sent = state == FriendState::RequestPending, isFriend = state == FriendState::Accepted;
  btnEditProfile->node.SetActive(isSelfProfile && EditProfilePanelUI::Instance);  // none at the table
  btnRequestSent->node.SetActive(other && sent);
  btnRemoveFriend->node.SetActive(other && isFriend);
  btnSendRequest->node.SetActive(other && !sent && !isFriend);
  TextOf(*btnSendRequest).SetText(state == FriendState::Requested ? "پذیرش دوستی" : "درخواست دوستی");
  btnOpenDonation->node.SetActive(other);
  btnOptions->node.SetActive(other);
}

void ProfilePanelUI::LoadClanData(const std::string& accountId) {
  SetClan("", 0, 0, false);
  if (accountId == QuarnServer::AccountId())
    SetClan(QuarnServer::Clan::Name(), QuarnServer::Clan::TotalResourceValue(),
            QuarnServer::Clan::AvatarFlexData()["DoviEmblemIndex"].asIntDef(0), QuarnServer::Clan::Exist());
  QuarnServer::AccountProfile::Get(
      accountId, Bind(this, [this, version = profileLoadVersion](const QuarnServer::AccountProfile& profile) {
        if (version != profileLoadVersion) return;
        const QuarnServer::ClanInfo& clan = profile.ClanInfo;
        SetClan(clan.Name, clan.TotalResourceValue, clan.AvatarFlexData["DoviEmblemIndex"].asIntDef(0),
                !clan.ClanId.empty());
      }));
}

void ProfilePanelUI::SetClan(const std::string& clanName, double trophies, int emblem, bool hasClan) {
  clanNameText->SetText(hasClan ? clanName : "");
  clanTrophyText->SetText(hasClan ? Amount(std::llround(trophies)) : "");
  clanEmblem->SetPicture(EmblemPicture(emblem));
  playerClanBGPanel->SetActive(hasClan);
}

// --- What can be done

void ProfilePanelUI::ChangeFriendship(Button& pressed, Friendship step) {
  if (isSelfProfile || targetAccountId.empty()) return;
  pressed.SetInteractable(false);
  Change(step, targetAccountId, Bind(this, [button = Ref(pressed)](bool) { button->SetInteractable(true); }));
}

void ProfilePanelUI::OnClick_OpenEditProfile() {
  if (!isSelfProfile || !EditProfilePanelUI::Instance) return;
  AutoPanelAnimator::OpenPopup(&EditProfilePanelUI::Instance->node);
  Close();
}

void ProfilePanelUI::OnClick_OpenDonation() {
  if (isSelfProfile || targetAccountId.empty()) return;
  auto& donation = economy::DonationPanelUI::Instance;
  if (!donation) return Log::Error("[ProfilePanelUI] DonationPanelUI.Instance is null!");
  optionsMenu->SetActive(false);
  if (donation->OpenPanel(targetAccountId, nicknameText->Text())) CloseImmediately();
}

void ProfilePanelUI::OnClick_Report() {
  if (isSelfProfile || targetAccountId.empty()) return;
  optionsMenu->SetActive(false);
  ReportReasonPopup::Show("گزارش بازیکن", Bind(this, [this, accountId = targetAccountId](
                                                         const std::string& reason, Callback<bool> done) {
                            ReportService::ReportAccount(accountId, reason, Bind(this, [this, done](bool ok) {
                                                           done(ok);
                                                           if (ok) ShowToast("گزارش شما ثبت شد");
                                                         }));
                          }));
}

void ProfilePanelUI::ShowToast(std::string_view text) {
  reportToast->SetText(text);
  toast.Stop();
  toast = Run(HideToast());
}

Routine ProfilePanelUI::HideToast() {
  reportToast->node.Parent()->SetActive(true);
  co_await Seconds(1);
  reportToast->node.Parent()->SetActive(false);
}

}  // namespace profile
