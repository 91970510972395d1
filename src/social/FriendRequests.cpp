// The friends panel's tabs for requests and search.
#include "social/FriendsPanelUI.h"

#include <set>

#include "platform/text/Utf.h"
#include "profile/Friendship.h"
#include "server_client/core/News.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Goods.h"

namespace social {

using profile::Friendship;
using QuarnServer::FriendState;

namespace {

constexpr Color kBad{0.95f, 0.42f, 0.42f}, kGood{0.36f, 0.85f, 0.55f}, kPale{0.5f, 0.5f, 0.5f};

}  // namespace

// --- Requests

void RequestItemUI::OnCreate() {
  PlayerItemUI::OnCreate();
  Listen(acceptButton->onTap, [this] { Answer(true); });
  Listen(rejectButton->onTap, [this] { Answer(false); });
}

void RequestItemUI::Answer(bool accept) {
  auto enable = [this](bool on) {
    acceptButton->SetInteractable(on);
    rejectButton->SetInteractable(on);
  };
  enable(false);
  profile::Change(accept ? Friendship::Accept : Friendship::Reject, accountId,
                  Bind(this, [enable](bool isDone) {
                    if (!isDone) enable(true);
                  }));
}

void RequestsTabUI::OnCreate() {
  Listen(retryButton->onTap, [this] {
    lostState->SetActive(false);
    RefreshRequestsList();
  });
  Follow(*this, News::FriendRequests, [this] { RefreshRequestsList(); });
}

void RequestsTabUI::RefreshRequestsList() {
  Friends::GetInBoxFriendRequests(
      Bind(this, [this, mine = ++refreshVersion](const Friends::SearchResult& result) {
        if (mine == refreshVersion && IsActiveAndEnabled()) Show(result);
      }));
}

// Keeps the rows of requests that are still there, so that a tap that has begun on one isn't lost.
void RequestsTabUI::Show(const Friends::SearchResult& result) {
  bool failed = result.status == Friends::SearchResult::Status::Error;
  lostState->SetActive(failed);
  emptyMessageText->node.SetActive(!failed && result.Items.empty());
  std::map<std::string, Ref<RequestItemUI>> old;
  std::swap(old, items);
  for (const Friends::SearchResult::Row& request : result.Items) {
    auto known = old.extract(request.Info.AccountId);
    RequestItemUI& item = known ? *known.mapped() : row(*requestsContainer);
    item.Setup(request);
    item.node.SetActive(true);
    items[request.Info.AccountId] = item;
  }
  if (!old.empty()) HoldTouches(requestsContainer->GetInParents<ScrollView>()->node, kRowGone);
  for (auto& [id, item] : old) item->node.Destroy();
}

// --- Search

void SearchResultItemUI::OnCreate() {
  PlayerItemUI::OnCreate();
  Listen(addButton->onTap, [this] {
    addButton->SetInteractable(false);
    bool accepts = Friends::StateOf(accountId) == FriendState::Requested;
    profile::Change(accepts ? Friendship::Accept : Friendship::Ask, accountId,
                    Bind(this, [this](bool) { ShowState(); }));
  });
  Follow(*this, News::Friends | News::FriendRequests, [this] { ShowState(); });
}

void SearchResultItemUI::Setup(const Friends::SearchResult::Row& result) {
  SetPlayer(result.Info);
  uniqueIdText->SetText(result.Info.UniqueId.empty() ? "بدون آیدی" : result.Info.UniqueId);
}

void SearchResultItemUI::OnEnable() {
  ShowPlayer();
  ShowState();
}

void SearchResultItemUI::ShowPresence(bool isOnline) {
  statusText->SetText(isOnline ? "آنلاین" : "آفلاین");
  statusText->SetTextColor(isOnline ? kGood : kPale);
}

void SearchResultItemUI::ShowState() {
  FriendState state = Friends::StateOf(accountId);
  TextOf(*addButton)
      .SetText(state == FriendState::Requested        ? "پذیرش درخواست"
               : state == FriendState::Accepted       ? "دوست است"
               : state == FriendState::RequestPending ? "درخواست ارسال شده"
                                                      : "افزودن");
  addButton->SetInteractable(state != FriendState::Accepted && state != FriendState::RequestPending);
}

void SearchTabUI::OnCreate() {
  Listen(searchButton->onTap, [this] { OnSearchClicked(); });
  Listen(searchInput->onSubmit, [this](auto&) { OnSearchClicked(); });
  Listen(searchInput->onChange, [this](const std::string& text) { OnQueryChanged(text); });
}

void SearchTabUI::OnEnable() {
  ShowResults(!IsBlank(searchInput->Text()));
  if (std::exchange(wasLeftSearching, false)) OnSearchClicked();
}

void SearchTabUI::OnDisable() {
  ++searchVersion;
  wasLeftSearching = !searchButton->IsInteractable();
  searchButton->SetInteractable(true);
}

void SearchTabUI::ShowResults(bool show) {
  resultsPanel->SetActive(show);
  friendsList->SetActive(!show);
}

void SearchTabUI::OnQueryChanged(const std::string& value) {
  ++searchVersion;
  searchButton->SetInteractable(true);
  messageText->node.SetActive(false);
  if (!IsBlank(value)) return;
  resultsContainer->DestroyChildren();
  ShowResults(false);
}

void SearchTabUI::OnSearchClicked() {
  constexpr int kPerPage = 100;
  if (!searchButton->IsInteractable()) return;
  std::string text(Trim(searchInput->Text()));
  if (text.empty()) return ShowResults(false);
  searchButton->SetInteractable(false);
  ShowResults(true);
  resultsContainer->DestroyChildren();
  ShowMessage("در حال جستجو…", false);
  Friends::Search(text,
                  Bind(this,
                       [this, text, mine = ++searchVersion](const Friends::SearchResult& result) {
                         if (mine == searchVersion && IsActiveAndEnabled()) Show(text, result);
                       }),
                  1, kPerPage);
}

void SearchTabUI::Show(const std::string& text, const Friends::SearchResult& result) {
  searchButton->SetInteractable(true);
  if (result.status == Friends::SearchResult::Status::Error) return ShowMessage("خطا در جستجو", true);
  std::string wanted = SearchForm(text.substr(text.starts_with('#')));  // ids are copied with it
  auto fits = [&](const std::string& field) { return SearchForm(field).find(wanted) != std::string::npos; };
  std::set<std::string> shown;
  for (const Friends::SearchResult::Row& found : result.Items) {
    const QuarnServer::AccountInfo& info = found.Info;
    if (!fits(info.Nickname) && !fits(info.AccountId) && !fits(info.UniqueId)) continue;
    if (!shown.insert(info.AccountId).second) continue;
    SearchResultItemUI& item = row(*resultsContainer);
    item.Setup(found);
    item.node.SetActive(true);
  }
  messageText->node.SetActive(false);
  nobodyText->node.SetActive(shown.empty());
}

void SearchTabUI::ShowMessage(std::string_view message, bool isError) {
  messageText->SetText(message);
  messageText->SetTextColor(isError ? kBad : kGood);
  messageText->node.SetActive(true);
  nobodyText->node.SetActive(false);
}

}  // namespace social
