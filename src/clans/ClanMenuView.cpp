#include "clans/ClanMenuView.h"

#include "clans/ClanAccessClient.h"
#include "platform/device/Preferences.h"
#include "platform/time/Clock.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Players.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Say.h"

namespace clans {

void ClanMenuView::OnCreate() {
  WirePages();
  WireChat();
  WireForms();
  WireDetails();
}

void ClanMenuView::WirePages() {
  Listen(ExploreTab.Tap->onTap, [this] { ShowPage(kExplore); });
  Listen(ChatTab.Tap->onTap, [this] { ShowPage(kChat); });
  Listen(chat.MembersTab->onTap, [this] { ShowPage(kMembers); });
  Listen(CreateTab.Tap->onTap, [this] { OpenCreate(); });
  auto ask = [this](auto&...) { Search(search.Input->Text()); };
  Listen(search.SearchButton->onTap, ask);
  Listen(search.Input->onSubmit, ask);
  Listen(confirmation.ConfirmButton->onTap, [this] {
    auto action = std::exchange(confirmed, nullptr);
    AutoPanelAnimator::ClosePopup(confirmation.Panel);
    action();
  });
  Listen(confirmation.CancelButton->onTap, [this] { AutoPanelAnimator::ClosePopup(confirmation.Panel); });
}

void ClanMenuView::SetService(ClanService& value) {
  Unbind();
  service = value;
  changes = Listen(service->Changed, [this] { Render(); });
  successes =
      Listen(service->OperationSucceeded, [this](ClanOperation operation) { OperationCompleted(operation); });
  ChangeClan();
  Render();
}

void ClanMenuView::Unbind() {
  if (!service) return;
  service->Changed.Remove(changes);
  service->OperationSucceeded.Remove(successes);
  service = nullptr;
  CloseWindows();
  // Rows are filled from the service, whenever they come into sight.
  for (auto& rows : {chat.Messages, details.Members, details.OnlineRows, blacklist.Rows, requests.Rows})
    if (rows) rows->Show({});
  shownRequests = {};
}

// --- Pages

void ClanMenuView::ShowPage(Page value) {
  if (!service) return;
  if (OwnClan() && value == kCreate) value = kChat;
  if (!OwnClan() && value != kCreate) value = kExplore;
  if (value == kMembers) return OpenOwnDetails();
  page = value;
  CloseWindows();
  Render();
}

void ClanMenuView::Search(const std::string& text) {
  if (!service) return;
  search.Heading->SetText(text.empty() ? "اتحادهای پیشنهادی برای شما" : "اتحادها");
  service->Search(text, 1);
}

void ClanMenuView::CloseWindows() {
  for (auto& window :
       {details.Panel, settingsForm.Panel, blacklist.Panel, requests.Panel, confirmation.Panel})
    window->SetActive(false);
  ContextMenu->node.SetActive(false);
  pendingPreviewId.clear();
  confirmed = nullptr;
}

// The player has joined or left a clan: resets all pages.
void ClanMenuView::ChangeClan() {
  const auto& clan = OwnClan();
  boundAccount = service->AccountId();
  boundClan = clan ? clan->Id : "";
  page = clan ? kChat : kExplore;
  RestoreDraft();
  shownMessages = {};
  chat.Messages->Show({});
  shownMembers = {};
  if (!clan) search.Input->SetText("");  // others are offered anew
  CloseWindows();
}

void ClanMenuView::Render() {
  if (!service) return;
  const auto& clan = OwnClan();
  if ((clan ? clan->Id : "") != boundClan || page == (clan ? kCreate : kChat)) ChangeClan();
  RenderHead();
  if (page == kExplore) RenderSearch();
  if (page == kChat) RenderChat();
  if (details.Panel->IsActive()) RenderDetails();
  RenderRequests();
  for (auto& button : {settingsForm.SaveButton, settingsForm.ChangeNameButton})
    button->SetInteractable(IsReady() && service->CanManage());
  RenderCreateButton();
}

// Whoever is out of the clan that was shown last is told so, whoever wished it: also where it happened during
// a match, or while the app was closed.
void ClanMenuView::SayFarewell() {
  std::string key = "DoviClanFarewell_" + service->AccountId();
  if (const auto& clan = OwnClan()) {
    std::string name = "«" + IsolateName(clan->Name) + "»";
    Preferences::SetText(key, service->Role() == ClanRole::Pending
                                  ? "درخواست عضویت شما در " + name + " کنار گذاشته شد."
                                  : "دیگر عضو " + name + " نیستید.");
  } else if (service->Online() && Preferences::Has(key)) {
    Say(Preferences::GetText(key));
    Preferences::Delete(key);
  }
}

void ClanMenuView::RenderHead() {
  const auto& clan = OwnClan();
  search.Panel->SetActive(page == kExplore);
  chat.Panel->SetActive(page == kChat);
  createForm.Panel->SetActive(page == kCreate);
  ExploreTab.DarkOverlay->SetActive(page != kExplore);
  ChatTab.DarkOverlay->SetActive(page != kChat);
  CreateTab.DarkOverlay->SetActive(page != kCreate);
  ChatTab.Tap->node.SetActive(clan.has_value());
  CreateTab.Tap->node.SetActive(!clan);
  prelude.Place->SetActive(clan.has_value());
  search.SearchButton->SetInteractable(IsReady());
  RenderNotice();
  SayFarewell();
  if (!clan) return;
  chat.BannerEmblem->SetPicture(EmblemPicture(clan->EmblemIndex));
  prelude.Emblem->SetPicture(EmblemPicture(clan->EmblemIndex));
  prelude.Landscape->SetPicture(LandscapeOf(clan->EmblemIndex));
  chat.Title->SetText(clan->Name.empty() ? "اتحاد" : clan->Name);
  chat.BannerScore->SetText(Amount(static_cast<int64_t>(clan->TotalScore)));
  auto there = std::ranges::count_if(service->Snapshot().Members, [](const ClanMember& member) {
    return member.Online && ClanPermissions::CanChat(member.Role);
  });
  chat.Connection->SetText(service->Online() ? "آنلاین‌ها: " + std::to_string(there) + "/" +
                                                   std::to_string(clan->MemberCount)
                                             : "اتصال قطع است");
}

void ClanMenuView::ShowNotice(std::string_view message) {
  constexpr float kUsual = 420, kBelowBanner = 100;
  Node &place = *Notice->node.Parent(), &messages = chat.Messages->node;
  float top = messages.LocalToWorld({0, messages.LocalRect().Top()}).y;
  // In the chat it stands at the top, so that it never covers the newest message.
  place.SetPosition({0, ChatVisible() ? top - kBelowBanner : kUsual});
  place.BringToFront();
  ShowToast(*Notice, message, 3);
}

// Shows each new notice of the service once. An empty search shows it in its own label.
void ClanMenuView::RenderNotice() {
  std::string notice = service->Notice() == ClanService::kWaiting ? "" : service->Notice();
  bool isSaidBelow = page == kExplore && service->SearchResults().empty() && !details.Panel->IsActive();
  bool isNews = std::exchange(toldNotice, notice) != notice && !notice.empty();
  if (isNews && !isSaidBelow && IsSeen() && !isFounding)  // AfterCreate shows a dialog
    ShowNotice(notice);
}

void ClanMenuView::RenderSearch() {
  const auto& clans = service->SearchResults();
  search.EmptyLabel->node.SetActive(clans.empty());
  if (clans.empty()) {
    const char* text = !service->Online() ? "برای دیدن اتحادها به سرور متصل شوید."
                       : service->Busy()  ? "در حال دریافت اتحادها…"
                       : service->Notice().empty()
                           ? "نام اتحاد را جستجو کنید یا از دکمهٔ ساخت اتحاد، اتحاد خودتان را بسازید."
                           : service->Notice().c_str();
    search.EmptyLabel->SetText(text);
  }
  if (clans == shownClans) return;
  shownClans = clans;
  for (size_t i = 0; i < std::max(clans.size(), searchItems.size()); ++i) {
    if (i == searchItems.size()) searchItems.push_back(search.RowTemplate(*search.Rows));
    ClanListItemView& row = *searchItems[i];
    row.node.SetActive(i < clans.size());
    if (i >= clans.size()) continue;
    const ClanSummary& clan = clans[i];
    row.Set(clan.Name, "#" + clan.Tag);
    row.Avatar->SetPicture(EmblemPicture(clan.EmblemIndex));
    row.Score->SetText(clan.ScorePending       ? "…"
                       : clan.ScoreUnavailable ? "—"
                                               : Amount(static_cast<int64_t>(clan.TotalScore)));
    row.MemberCount->SetText(std::to_string(clan.MemberCount) + "/" +
                             (clan.Capacity > 0 ? std::to_string(clan.Capacity) : "-"));
    row.Clicked = Bind(this, [this, id = clan.Id](ClanListItemView&) { OpenPreview(id); });
  }
}

// --- Whether the player can see any of it

void ClanMenuView::SetAllianceAccess(bool isAllowed, std::string_view message) {
  bool hasChanged = std::exchange(allowed, isAllowed) != isAllowed;
  access.Text->SetText(message);
  access.Panel->SetActive(!allowed);
  Content->SetActive(allowed);
  if (!hasChanged) return;
  if (allowed)
    Render();
  else
    CloseWindows();
}

void ClanMenuView::SetForeground(bool value) {
  if (std::exchange(foreground, value) == value || foreground) return;
  CloseWindows();
  chat.Composer->CloseKeyboard();
  Notice->node.Parent()->SetActive(false);  // belongs to this tab
}

void ClanMenuView::OnLateFrame() {
  if (!service) return;
  if (!allowed &&
      (details.Panel->IsActive() || settingsForm.Panel->IsActive() || confirmation.Panel->IsActive()))
    CloseWindows();
  if (!pendingPreviewId.empty() && IsReady()) service->ShowDetails(std::exchange(pendingPreviewId, ""));
  if (Clock::RealTime() >= nextTimeRefresh) {  // updates "5 minutes ago" in the chat
    nextTimeRefresh = Clock::RealTime() + 15;
    if (chat.Panel->IsVisible()) chat.Messages->list->Reload();
  }
}

// --- What is asked before anything is done

// Without an action it only shows a message.
void ClanMenuView::Confirm(std::string_view text, Callback<> action) {
  ContextMenu->node.SetActive(false);
  confirmation.Text->SetText(text);
  confirmation.ConfirmButton->node.Parent()->SetActive(static_cast<bool>(action));
  confirmed = std::move(action);
  if (confirmed)
    AutoPanelAnimator::OpenPopup(confirmation.Panel);
  else
    AutoPanelAnimator::ArrivePopup(confirmation.Panel);
}

void ClanMenuView::ShowContext(ClanListItemView& row) {
  auto& actions = row.MenuActions;
  if (actions.size() == 1 && actions[0].Label == social::MessageContextMenuUI::kShowProfile) {
    if (actions[0].Enabled) actions[0].Invoke();
  } else if (!actions.empty()) {
    ContextMenu->Show(row.HeadingText(), actions, &row.node);
  }
}

Task<> ClanMenuView::Execute(ClanCommand command) {
  if (!service || !allowed) co_return;
  if (command.Operation == ClanOperation::Create) {
    if (service->Busy()) {
      Confirm("درخواست قبلی در حال انجام است؛ پس از پایان، ساخت اتحاد دوباره تأیید شود.");
      co_return;
    }
    if (!MayPay(command)) co_return;
    isFounding = true;
    ClanAccessClient::ForgetLastCreate();
  }
  co_await service->Execute(command).Settled();
  isFounding = false;
  if (command.Operation == ClanOperation::Create && service && service->AccountId() == command.LocalAccountId)
    co_await AfterCreate(command);
}

void ClanMenuView::OperationCompleted(ClanOperation operation) {
  if (operation != ClanOperation::Settings) return;
  AutoPanelAnimator::ClosePopup(settingsForm.Panel);
  if (details.Panel->IsActive()) RenderDetails();
}

}  // namespace clans
