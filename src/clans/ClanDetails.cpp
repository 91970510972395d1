#include "clans/ClanMenuView.h"
#include "economy/ProgressManager.h"
#include "platform/device/Device.h"
#include "platform/text/TextBlock.h"
#include "profile/LeaderboardUI.h"
#include "profile/ReportReasonPopup.h"
#include "server_client/core/News.h"
#include "social/FriendsPanelUI.h"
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
  Follow(*this, News::People, [this] {
    for (auto& rows : {details.Members, details.OnlineRows, blacklist.Rows})
      if (rows) rows->list->Reload();
  });
  Listen(details.JoinButton->onTap, [this] { JoinPreview(); });
  Listen(details.CloseButton->onTap, [this] { pendingPreviewId.clear(); });
  Listen(details.LeaveButton->onTap, [this] {
    Confirm("مطمئنی می‌خواهی از اتحاد خارج بشی؟",
            Bind(this, [this] { Execute({.Operation = ClanOperation::Leave}); }));
  });
  Listen(details.RefreshMembers->onTap, [this] {
    if (service) service->RefreshDetails();
  });
  Listen(details.ShareClanButton->onTap, [this] {
    if (auto* clan = CurrentClan()) ClanInviteRequested(clan->Tag);
  });
  Listen(details.CopyTag->onTap, [this] {
    Device::I().clipboard->SetText(details.Tag->Text());
    ShowNotice("شناسه کپی شد");
  });
  Listen(details.MoreButton->onTap, [this] {
    if (auto* clan = CurrentClan()) RequestReport(ClanOperation::ReportClan, clan->Id);
  });
  Listen(details.BlacklistTab->onTap, [this] { AutoPanelAnimator::OpenPopup(blacklist.Panel); });
  Listen(details.RequestsButton->onTap, [this] {
    AutoPanelAnimator::OpenPopup(requests.Panel);
    RenderRequests();
    service->RefreshDetails();
  });
}

// --- The window

void ClanMenuView::OpenOwnDetails() {
  if (!service || !OwnClan()) return;
  previewId = pendingPreviewId = "";
  OpenDetails();
  service->RefreshDetails();
}

// OnLateFrame requests the details as soon as the service isn't busy.
void ClanMenuView::OpenPreview(const std::string& clanId) {
  if (!service || clanId.empty()) return;
  if (!allowed) return ShowNotice(access.Text->Text());
  if (OwnClan() && OwnClan()->Id == clanId) return OpenOwnDetails();
  previewId = pendingPreviewId = clanId;
  OpenDetails();
}

void ClanMenuView::OpenDetails() {
  AutoPanelAnimator::OpenPopup(details.Panel);
  shownMembers = {};
  details.Members->Show({{"", kHead}});
  if (details.OnlineRows) {
    details.OnlineRows->Show({});
    details.OnlineEmptyLabel->node.SetActive(false);
  }
  RenderDetails();
  details.Members->list->ReloadAt(1);
}

const ClanSnapshot* ClanMenuView::CurrentDetails() const {
  if (!service) return nullptr;
  if (previewId.empty()) return &service->Snapshot();
  auto& preview = service->Preview();
  return preview && preview->Clan->Id == previewId ? &*preview : nullptr;
}

// Until another clan's details have come, the search result is shown.
const ClanSummary* ClanMenuView::CurrentClan() const {
  if (auto* known = CurrentDetails()) return known->Clan ? &*known->Clan : nullptr;
  auto found = std::ranges::find(service->SearchResults(), previewId, &ClanSummary::Id);
  return found == service->SearchResults().end() ? nullptr : &*found;
}

void ClanMenuView::RenderDetails() {
  const ClanSnapshot* known = CurrentDetails();
  const ClanSummary* clan = CurrentClan();
  bool isOwn = previewId.empty(), canManage = service->CanManage();
  bool isWaiting = !known && (service->Busy() || !pendingPreviewId.empty());
  bool isAsked = clan && OwnClan() && service->Role() == Pending && OwnClan()->Id == clan->Id;
  bool isMember = isOwn && ClanPermissions::CanChat(service->Role());
  for (Node* part : {details.Facts.Get(), details.Body.Get()}) part->SetActive(clan);
  details.Loading->SetActive(isWaiting);
  details.BlacklistTab->node.SetActive(isOwn && canManage);
  details.SettingsTab->node.SetActive(isOwn && canManage);
  for (auto& button : {details.LeaveButton, details.ShareClanButton, details.RefreshMembers})
    button->node.SetActive(isMember);
  for (auto& button : {details.SettingsTab, details.LeaveButton, details.RefreshMembers})
    button->SetInteractable(IsReady());
  bool canAsk = !isAsked && (CanJoinPreview() || PreviewBlocksMe() || PreviewNeedsMoreTrophies());
  details.JoinButton->node.SetActive(canAsk);
  details.JoinButton->node.Parent()->SetActive(isMember || canAsk || isAsked);
  details.JoinButton->SetInteractable(IsReady());
  details.PendingJoinIndicator->SetActive(isAsked);
  details.MoreButton->SetInteractable(clan && service->Online());
  if (!clan) {
    details.Name->SetText("");
    details.Emblem->SetPicture({});
    details.Landscape->SetPicture(LandscapeOf(1));
    details.Text->SetText(isWaiting || service->Notice().empty() ? "در حال دریافت اطلاعات…"
                                                                 : service->Notice());
    return;
  }
  details.Emblem->SetPicture(EmblemPicture(clan->EmblemIndex));
  details.Landscape->SetPicture(LandscapeOf(clan->EmblemIndex));
  details.Name->SetText(clan->Name);
  details.Tag->SetText("#" + clan->Tag);
  details.Score->SetText(Amount(static_cast<int64_t>(clan->TotalScore)));
  details.Text->SetText(clan->Description);
  details.Text->node.SetActive(!clan->Description.empty());
  details.StatMembers->SetText(std::to_string(clan->MemberCount) + "/" +
                               (clan->Capacity > 0 ? std::to_string(clan->Capacity) : "-"));
  details.StatType->SetText(VisibilityName(clan->Visibility));
  details.StatMinimum->SetText(Amount(static_cast<int64_t>(clan->MinimumScore)));
  if (known) return RenderMembers(*known);
  details.EmptyLabel->node.SetActive(!isWaiting);
  details.EmptyLabel->SetText(service->Notice());
}

// --- Members: those online first, then by trophies

void ClanMenuView::RenderMembers(const ClanSnapshot& clan) {
  ShownMembers now{clan.Members, clan.Blocked, service->Role(), service->Online(), clan.Clan->Id};
  std::erase_if(now.members, [](auto& member) { return !ClanPermissions::CanChat(member.Role); });
  std::ranges::sort(now.members, {}, [](const ClanMember& member) {
    return std::tuple(!member.Online, -member.Trophy, member.Name);
  });
  details.EmptyLabel->node.SetActive(now.members.empty());
  details.EmptyLabel->SetText("هنوز کسی عضو این اتحاد نیست");
  if (now == shownMembers) return;
  shownMembers = std::move(now);
  std::vector<ClanRows::Entry> members{{"", kHead}}, online, blocked;
  auto entry = [this](const ClanMember& member, size_t rank) -> ClanRows::Entry {
    return {member.Id, kMember, Bind(this, [this, member, rank](Node& row) {
              FillMember(*row.Get<ClanListItemView>(), member, static_cast<int>(rank));
            })};
  };
  for (const ClanMember& member : shownMembers.members) {
    members.push_back(entry(member, members.size()));
    if (member.Online) online.push_back(entry(member, online.size() + 1));
  }
  for (const ClanMember& player : shownMembers.blocked)
    blocked.push_back({player.Id, 0, Bind(this, [this, player, rank = blocked.size() + 1](Node& row) {
                         FillBlocked(*row.Get<ClanListItemView>(), player, static_cast<int>(rank));
                       })});
  details.Members->Show(std::move(members));
  if (details.OnlineRows) {
    details.OnlineEmptyLabel->SetText("هیچ عضوی آنلاین نیست");
    details.OnlineEmptyLabel->node.SetActive(online.empty());
    details.OnlineRows->Show(std::move(online));
  }
  blacklist.Rows->Show(std::move(blocked));
  blacklist.EmptyLabel->node.SetActive(shownMembers.blocked.empty());
}

void ClanMenuView::FillPerson(ClanListItemView& row, const ClanMember& person, int rank) {
  auto& ranked = *row.node.Get<profile::LeaderboardRowUI>();
  ranked.Setup({.Score = static_cast<int>(person.Trophy),
                .AccountId = person.Id,
                .Nickname = person.Name,
                .AvatarFlexData = person.Avatar});
  ranked.rankText->SetText(std::to_string(rank));  // no medals here
  ranked.profileButton->Clear();                   // a tap opens the menu below
  row.Clicked = Bind(this, [this](ClanListItemView& tapped) { ShowContext(tapped); });
  row.AddAction(social::MessageContextMenuUI::kShowProfile,
                Bind(this, [this, id = person.Id] { ProfileRequested(id); }));
}

void ClanMenuView::FillMember(ClanListItemView& row, const ClanMember& member, int rank) {
  bool isMe = member.Id == service->AccountId(), isThere = member.Online || member.InGame;
  const char* state = member.InGame ? "در بازی" : member.Online ? "آنلاین" : "آفلاین";
  row.Set(member.Name, std::string(RoleName(member.Role)) + " • " + state);
  FillPerson(row, member, rank);
  row.Body->SetTextColor(isThere ? Rgb(0x9BE8CB) : Theme::kTextSoft);
  row.OnlineMark->SetActive(isThere);
  row.RoleMark->node.SetActive(ClanPermissions::CanManage(member.Role));
  row.RoleMark->SetPicture(
      Picture::Load(member.Role == Owner ? "Pictures/Clans/LeaderCrown" : "Pictures/Clans/ElderStar"));
  if (!previewId.empty() || !service->Online() || isMe || !service->CanManage()) return;

  // The service or server may still refuse these, and says why.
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
  FillPerson(row, player, rank);
  row.OnlineMark->SetActive(false);
  row.RoleMark->node.SetActive(false);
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
  auto* known = CurrentDetails();
  return !previewId.empty() && known && known->Blocks(service->AccountId());
}

bool ClanMenuView::PreviewNeedsMoreTrophies() const {
  auto* known = CurrentDetails();
  return !previewId.empty() && known && !OwnClan() &&
         known->Clan->MinimumScore > economy::ProgressManager::Trophy();
}

bool ClanMenuView::CanJoinPreview() const {
  auto* known = CurrentDetails();
  if (previewId.empty() || !known || !service->Online()) return false;
  const ClanMember* me = known->FindMember(service->AccountId());
  bool isBlocked = PreviewBlocksMe() || (me && me->Role != Exited);
  return ClanPermissions::CanRequestJoin(known->Clan, OwnClan().has_value(), isBlocked,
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
            Execute({.Operation = ClanOperation::Join, .TargetId = id});  // checks again, and says why not
          }));
}

// --- Requests to join

void ClanMenuView::RenderRequests() {
  bool canManage = service->CanManage();
  std::vector<ClanMember> asking;
  if (canManage)
    for (const ClanMember& member : service->Snapshot().Members)
      if (member.Role == Pending) asking.push_back(member);
  details.RequestsButton->node.SetActive(canManage && previewId.empty());
  if (!canManage)
    for (auto& list : {requests, blacklist}) list.Panel->SetActive(false);
  for (auto& count : {chat.RequestsCount, details.RequestsCount})
    social::ShowCount(*count, static_cast<int>(asking.size()));
  if (!requests.Panel->IsActive() || !OwnClan()) return;
  requests.EmptyLabel->node.SetActive(asking.empty());
  requests.Hint->node.SetActive(!asking.empty() && OwnClan()->IsFull());
  requests.EmptyLabel->SetText(service->Busy() ? "در حال دریافت درخواست‌ها ..."
                                               : "درخواستی برای عضویت وجود ندارد.");
  ShownRequests now{std::move(asking), IsReady(), OwnClan()->IsFull()};
  if (now == shownRequests) return;
  if (now.players.size() < shownRequests.players.size()) HoldTouches(requests.Rows->list->node, kRowGone);
  shownRequests = std::move(now);
  std::vector<ClanRows::Entry> rows;
  for (const ClanMember& player : shownRequests.players)
    rows.push_back({player.Id, 0, Bind(this, [this, player](Node& row) {
                      FillRequest(*row.Get<ClanRequestRow>(), player);
                    })});
  requests.Rows->Show(std::move(rows));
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
                             .Role = accept ? Member : Pending});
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
      isClan ? "لطفاً توضیحات خود در مورد گزارش اتحاد مورد نظر را بنویسید." : "", isClan ? "توضیحات ..." : "");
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
