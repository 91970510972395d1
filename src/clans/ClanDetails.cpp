#include "clans/ClanMenuView.h"
#include "economy/ProgressManager.h"
#include "platform/device/Device.h"
#include "platform/text/TextBlock.h"
#include "profile/LeaderboardUI.h"
#include "profile/ReportReasonPopup.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Players.h"

namespace clans {

using enum ClanRole;

namespace {

enum RowKind { kHead, kMember };

const char* Question(ClanOperation operation, ClanRole next, ClanRole current) {
  switch (operation) {
    case ClanOperation::Kick: return "از اتحاد اخراج شود؟";
    case ClanOperation::Block: return "به لیست سیاه اضافه شود؟";
    case ClanOperation::Unblock: return "از لیست سیاه حذف شود؟";
    case ClanOperation::ChangeRole:
      return current == Pending ? "درخواست عضویت پذیرفته شود؟"
             : next == Owner    ? "سمت به مالک ارتقا پیدا کند؟"
             : next == Admin    ? "سمت به مدیریت ارتقا پیدا کند؟"
                                : "سمت به عضو تغییر پیدا کند؟";
    default: return "عملیات انجام شود؟";
  }
}

}  // namespace

Picture LandscapeOf(int emblem) {
  constexpr int kLands[] = {3, 1, 3, 4, 4, 1};
  return Picture::Load("Pictures/Banners/Normal0" + std::to_string(kLands[std::clamp(emblem, 0, 5)]));
}

void ClanMenuView::WireDetails() {
  Listen(JoinButton->onTap, [this] { JoinPreview(); });
  Listen(CloseDetails->onTap, [this] { pendingPreviewId.clear(); });
  Listen(LeaveButton->onTap, [this] {
    Confirm("مطمئنی می‌خواهی از اتحاد خارج بشی؟",
            Bind(this, [this] { Execute({.Operation = ClanOperation::Leave}); }));
  });
  Listen(RefreshMembers->onTap, [this] {
    if (service) service->RefreshDetails();
  });
  Listen(ShareClanButton->onTap, [this] {
    if (auto* clan = CurrentClan()) ClanInviteRequested(clan->Tag);
  });
  Listen(CopyTag->onTap, [this] {
    Device::I().clipboard->SetText(DetailTag->Text());
    ShowNotice("شناسه کپی شد");
  });
  Listen(MoreButton->onTap, [this] {
    if (auto* clan = CurrentClan()) RequestReport(ClanOperation::ReportClan, clan->Id);
  });
  Listen(BlacklistTab->onTap, [this] { AutoPanelAnimator::OpenPopup(BlacklistPanel); });
  Listen(RequestsButton->onTap, [this] {
    AutoPanelAnimator::OpenPopup(RequestsPanel);
    RenderRequests();
    service->RefreshDetails();
  });
  MemberRows->fill = Bind(this, [this](Node& node, int index) {
    if (index > 0)
      FillMember(*node.Get<ClanListItemView>(), shownMembers.members[static_cast<size_t>(index - 1)], index);
  });
  BlacklistRows->fill = Bind(this, [this](Node& node, int index) {
    FillBlocked(*node.Get<ClanListItemView>(), shownMembers.blocked[static_cast<size_t>(index)], index + 1);
  });
  RequestRows->fill = Bind(this, [this](Node& node, int index) {
    FillRequest(*node.Get<ClanRequestRow>(), shownRequests.players[static_cast<size_t>(index)]);
  });
}

// --- The window

void ClanMenuView::OpenOwnDetails() {
  if (!service || !OwnClan()) return;
  previewId = pendingPreviewId = "";
  OpenDetails();
  service->RefreshDetails();
}

// The details are asked for as soon as nothing else is going on.
void ClanMenuView::OpenPreview(const std::string& clanId) {
  if (!service || clanId.empty()) return;
  if (!allowed) return ShowNotice(AllianceAccessText->Text());
  if (OwnClan() && OwnClan()->Id == clanId) return OpenOwnDetails();
  previewId = pendingPreviewId = clanId;
  OpenDetails();
}

void ClanMenuView::OpenDetails() {
  AutoPanelAnimator::OpenPopup(MembersPanel);
  shownMembers = {};
  MemberRows->Show({{"", kHead}});
  RenderDetails();
  MemberRows->list->ReloadAt(1);
}

const ClanSnapshot* ClanMenuView::CurrentDetails() const {
  if (!service) return nullptr;
  if (previewId.empty()) return &service->Snapshot();
  auto& preview = service->Preview();
  return preview && preview->Clan->Id == previewId ? &*preview : nullptr;
}

// Until its details are here, a clan is what the search told of it.
const ClanSummary* ClanMenuView::CurrentClan() const {
  if (auto* details = CurrentDetails()) return details->Clan ? &*details->Clan : nullptr;
  auto found = std::ranges::find(service->SearchResults(), previewId, &ClanSummary::Id);
  return found == service->SearchResults().end() ? nullptr : &*found;
}

void ClanMenuView::RenderDetails() {
  const ClanSnapshot* details = CurrentDetails();
  const ClanSummary* clan = CurrentClan();
  bool isOwn = previewId.empty(), canManage = service->CanManage();
  bool isWaiting = !details && (service->Busy() || !pendingPreviewId.empty());
  bool isAsked = clan && OwnClan() && service->Role() == Pending && OwnClan()->Id == clan->Id;
  bool isMember = isOwn && ClanPermissions::CanChat(service->Role());
  for (Node* part : {DetailFacts.Get(), DetailsBody.Get()}) part->SetActive(clan);
  DetailsLoading->SetActive(isWaiting);
  BlacklistTab->node.SetActive(isOwn && canManage);
  SettingsTab->node.SetActive(isOwn && canManage);
  for (auto& button : {LeaveButton, ShareClanButton, RefreshMembers}) button->node.SetActive(isMember);
  for (auto& button : {SettingsTab, LeaveButton, RefreshMembers}) button->SetInteractable(IsReady());
  bool canAsk = !isAsked && (CanJoinPreview() || PreviewBlocksMe() || PreviewNeedsMoreTrophies());
  JoinButton->node.SetActive(canAsk);
  JoinButton->node.Parent()->SetActive(isMember || canAsk || isAsked);
  JoinButton->SetInteractable(IsReady());
  PendingJoinIndicator->SetActive(isAsked);
  MoreButton->SetInteractable(clan && service->Online());
  if (!clan) {
    DetailName->SetText("");
    DetailEmblem->SetPicture({});
    DetailLandscape->SetPicture(LandscapeOf(1));
    DetailText->SetText(isWaiting || service->Notice().empty() ? "در حال دریافت اطلاعات…"
                                                               : service->Notice());
    return;
  }
  DetailEmblem->SetPicture(EmblemPicture(clan->EmblemIndex));
  DetailLandscape->SetPicture(LandscapeOf(clan->EmblemIndex));
  DetailName->SetText(clan->Name);
  DetailTag->SetText("#" + clan->Tag);
  DetailScore->SetText(Amount(static_cast<int64_t>(clan->TotalScore)));
  DetailText->SetText(clan->Description);
  DetailText->node.SetActive(!clan->Description.empty());
  StatMembers->SetText(std::to_string(clan->MemberCount) + "/" +
                       (clan->Capacity > 0 ? std::to_string(clan->Capacity) : "-"));
  StatType->SetText(VisibilityName(clan->Visibility));
  StatMinimum->SetText(Amount(static_cast<int64_t>(clan->MinimumScore)));
  if (details) return RenderMembers(*details);
  DetailsEmptyLabel->node.SetActive(!isWaiting);
  DetailsEmptyLabel->SetText(service->Notice());
}

// --- Its people: who is there first, then by trophies

void ClanMenuView::RenderMembers(const ClanSnapshot& details) {
  ShownMembers now{details.Members, details.Blocked, service->Role(), service->Online(), details.Clan->Id};
  std::erase_if(now.members, [](auto& member) { return !ClanPermissions::CanChat(member.Role); });
  std::ranges::sort(now.members, {}, [](const ClanMember& member) {
    return std::tuple(!member.Online, -member.Trophy, member.Name);
  });
  DetailsEmptyLabel->node.SetActive(now.members.empty());
  DetailsEmptyLabel->SetText("هنوز کسی عضو این اتحاد نیست");
  if (now == shownMembers) return;
  shownMembers = std::move(now);
  std::vector<ClanRows::Entry> members{{"", kHead}}, blocked;
  for (const ClanMember& member : shownMembers.members) members.push_back({member.Id, kMember});
  for (const ClanMember& player : shownMembers.blocked) blocked.push_back({player.Id});
  MemberRows->Show(std::move(members));
  BlacklistRows->Show(std::move(blocked));
  BlacklistEmptyLabel->node.SetActive(shownMembers.blocked.empty());
}

void ClanMenuView::FillMember(ClanListItemView& row, const ClanMember& member, int rank) {
  bool isMe = member.Id == service->AccountId(), isThere = member.Online || member.InGame;
  const char* state = member.InGame ? "در بازی" : member.Online ? "آنلاین" : "آفلاین";
  row.Set(member.Name, std::string(RoleName(member.Role)) + " • " + state, isMe);
  row.Rank->SetText(std::to_string(rank));
  row.Avatar->SetPicture(AvatarOf(LooksOf(member.Avatar)));
  row.Score->SetText(Amount(static_cast<int64_t>(member.Trophy)));
  row.Body->SetTextColor(isThere ? Rgb(0x9BE8CB) : Theme::kTextSoft);
  row.OnlineMark->SetActive(isThere);
  row.RoleMark->node.SetActive(ClanPermissions::CanManage(member.Role));
  row.RoleMark->SetPicture(
      Picture::Load(member.Role == Owner ? "Pictures/Clans/LeaderCrown" : "Pictures/Clans/ElderStar"));
  row.Clicked = Bind(this, [this](ClanListItemView& tapped) { ShowContext(tapped); });
  row.AddAction(social::MessageContextMenuUI::kShowProfile,
                Bind(this, [this, id = member.Id] { ProfileRequested(id); }));
  if (!previewId.empty() || !service->Online() || isMe || !service->CanManage()) return;

  // What the server may still refuse, it explains.
  AddMemberAction(row, "اخراج", member, ClanOperation::Kick);
  AddMemberAction(row, "افزودن به لیست سیاه", member, ClanOperation::Block);
  if (service->Role() != Owner) return;
  if (member.Role == Admin) {
    AddMemberAction(row, "اعطای مالکیت", member, ClanOperation::ChangeRole, Owner);
    AddMemberAction(row, "عزل از مدیریت", member, ClanOperation::ChangeRole, Member);
  } else if (member.Role == Member) {
    AddMemberAction(row, "ارتقا به مدیریت", member, ClanOperation::ChangeRole, Admin);
  }
}

void ClanMenuView::FillBlocked(ClanListItemView& row, const ClanMember& player, int rank) {
  row.Set(player.Name, "مسدود");
  row.Rank->SetText(std::to_string(rank));
  row.Avatar->SetPicture(AvatarOf(LooksOf(player.Avatar)));
  row.OnlineMark->SetActive(false);
  row.RoleMark->node.SetActive(false);
  row.Clicked = Bind(this, [this](ClanListItemView& tapped) { ShowContext(tapped); });
  row.AddAction(social::MessageContextMenuUI::kShowProfile,
                Bind(this, [this, id = player.Id] { ProfileRequested(id); }));
  if (service->Online() && service->CanManage())
    AddMemberAction(row, "حذف از لیست سیاه", player, ClanOperation::Unblock);
}

void ClanMenuView::AddMemberAction(ClanListItemView& row, std::string_view label, const ClanMember& member,
                                   ClanOperation operation, ClanRole role) {
  bool isNegative = operation == ClanOperation::Kick || operation == ClanOperation::Block ||
                    (operation == ClanOperation::ChangeRole && role == Member);
  ClanCommand command{.Operation = operation, .TargetId = member.Id, .Role = role};
  row.AddAction(label,
                Bind(this,
                     [this, command,
                      question = IsolateName(member.Name) + "\n" + Question(operation, role, member.Role)] {
                       Confirm(question, Bind(this, [this, command] { Execute(command); }));
                     }),
                true, isNegative);
}

// --- Joining

bool ClanMenuView::PreviewBlocksMe() const {
  auto* details = CurrentDetails();
  return !previewId.empty() && details && details->Blocks(service->AccountId());
}

bool ClanMenuView::PreviewNeedsMoreTrophies() const {
  auto* details = CurrentDetails();
  return !previewId.empty() && details && !OwnClan() &&
         details->Clan->MinimumScore > economy::ProgressManager::Trophy();
}

bool ClanMenuView::CanJoinPreview() const {
  auto* details = CurrentDetails();
  if (previewId.empty() || !details || !service->Online()) return false;
  const ClanMember* me = details->FindMember(service->AccountId());
  bool isBlocked = PreviewBlocksMe() || (me && me->Role != Exited);
  return ClanPermissions::CanRequestJoin(details->Clan, OwnClan().has_value(), isBlocked,
                                         economy::ProgressManager::Trophy());
}

void ClanMenuView::JoinPreview() {
  if (PreviewBlocksMe()) return Confirm(ClanService::kBlocked);
  if (PreviewNeedsMoreTrophies())
    return Confirm("کاپ کافی برای پیوستن ندارید. حداقل کاپ موردنیاز: " +
                   Amount(static_cast<int64_t>(CurrentDetails()->Clan->MinimumScore)));
  if (!CanJoinPreview()) return;
  bool isPrivate = CurrentDetails()->Clan->Visibility == ClanVisibility::Private;
  Confirm(isPrivate ? "درخواست عضویت در این اتحاد ارسال شود؟"
                    : "مطمئنی می‌خواهی به این اتحاد بپیوندی؟",
          Bind(this, [this, id = previewId] {
            if (previewId == id && CanJoinPreview())
              Execute({.Operation = ClanOperation::Join, .TargetId = id});
          }));
}

// --- Those who ask to be let in

void ClanMenuView::RenderRequests() {
  bool canManage = service->CanManage();
  std::vector<ClanMember> requests;
  if (canManage)
    for (const ClanMember& member : service->Snapshot().Members)
      if (member.Role == Pending) requests.push_back(member);
  RequestsButton->node.SetActive(canManage && previewId.empty());
  RequestsCount->SetText(std::to_string(requests.size()));
  RequestsCount->node.SetActive(!requests.empty());
  if (!canManage) RequestsPanel->SetActive(false);
  if (!RequestsPanel->IsActive()) return;
  RequestsEmptyLabel->node.SetActive(requests.empty());
  RequestsEmptyLabel->SetText(service->Busy() ? "در حال دریافت درخواست‌ها ..."
                                              : "درخواستی برای عضویت وجود ندارد.");
  ShownRequests now{std::move(requests), IsReady(), OwnClan()->IsFull()};
  if (now == shownRequests) return;
  shownRequests = std::move(now);
  std::vector<ClanRows::Entry> rows;
  for (const ClanMember& player : shownRequests.players) rows.push_back({player.Id});
  RequestRows->Show(std::move(rows));
}

void ClanMenuView::FillRequest(ClanRequestRow& row, const ClanMember& player) {
  FlexData looks = LooksOf(player.Avatar);
  row.Name->SetText(player.Name);
  row.Level->SetText(
      std::to_string(economy::ProgressManager::GetLevelFromTotalXP(looks["Stats"]["XP"].asInt())));
  row.Avatar->SetPicture(AvatarOf(looks));
  row.Profile->SetTap(Bind(this, [this, id = player.Id] { ProfileRequested(id); }));
  row.Accept->SetTap(Bind(this, [this, id = player.Id] { DecideRequest(id, true); }));
  row.Reject->SetTap(Bind(this, [this, id = player.Id] { DecideRequest(id, false); }));
  row.Accept->SetInteractable(shownRequests.isReady && !shownRequests.isFull);
  row.Reject->SetInteractable(shownRequests.isReady);
}

Task<> ClanMenuView::DecideRequest(std::string id, bool accept) {
  if (!service || service->Busy() || !service->CanManage()) co_return;
  const ClanMember* player = service->Snapshot().FindMember(id);
  if (!player || player->Role != Pending) co_return;
  std::string clan = boundClan;
  co_await service->Execute({.Operation = accept ? ClanOperation::ChangeRole : ClanOperation::Kick,
                             .TargetId = id,
                             .Role = Member});
  if (service && boundClan == clan) service->RefreshDetails();
}

// --- Reports

void ClanMenuView::RequestReport(ClanOperation operation, const std::string& target) {
  bool isClan = operation == ClanOperation::ReportClan;
  profile::ReportReasonPopup::Show(
      isClan ? "گزارش اتحاد" : "گزارش پیام",
      Bind(this,
           [this, operation, target](const std::string& reason, const Callback<bool>& done) {
             SendReport({.Operation = operation, .TargetId = target, .Reason = reason}, done);
           }),
      isClan ? "لطفا توضیحات خود در مورد گزارش اتحاد مورد نظر را بنویسید." : "", isClan ? "توضیحات ..." : "");
}

Task<> ClanMenuView::SendReport(ClanCommand command, Callback<bool> done) {
  if (!service || !allowed || service->Busy()) {
    done(false);
    co_return;
  }
  co_await service->Execute(command).Settled();
  done(service && service->Notice() == ClanService::kReported);
}

}  // namespace clans
