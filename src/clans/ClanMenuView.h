// The clan tab: search, chat, the window with a clan's details and members, and the forms to create and
// change a clan.
//
// Render() draws everything from the ClanService whenever that raises Changed. What the player does goes to
// the service as a ClanCommand. Source files: ClanMenuView.cpp (pages, popups), ClanChatPage.cpp,
// ClanForms.cpp, ClanDetails.cpp.
#pragma once

#include <set>

#include "clans/ClanParts.h"
#include "clans/ClanService.h"
#include "ui_kit/Doors.h"

namespace clans {

// What the form to create or change a clan holds.
struct ClanForm {
  std::string name, description;
  double minimum = 0;
  ClanVisibility visibility{};
  int emblem = 0;
};

class ClanMenuView : public ClanPreviewOpener {
 public:
  enum Page { kExplore, kChat, kMembers, kCreate };  // kMembers opens the details window over the page

  void SetService(ClanService& value);
  void Unbind();  // forgets the service: nothing can be done here until there is another
  // While clans aren't open to the player, only `message` is shown.
  void SetAllianceAccess(bool allowed, std::string_view message);
  void SetForeground(bool value);  // whether this is the menu's current tab
  bool ChatVisible() const;
  bool SearchVisible() const { return allowed && search.Panel->IsVisible(); }
  void ShowPage(Page value);
  void Search(const std::string& text);  // without one clans are suggested
  void OpenPreview(const std::string& clanId) override;
  void ShowNotice(std::string_view message);

  Event<const std::string&> ProfileRequested;     // with an account id
  Event<const std::string&> ClanInviteRequested;  // with the tag of the clan to share
  Event<const std::string&> GameInviteRequested;  // with the code of a friendly room

  void OnCreate() override;
  void OnLateFrame() override;

  // --- The parts, set by the layouts
  Ref<Node> Content;  // the tab without the access panel
  ClanTab ExploreTab, ChatTab, CreateTab;
  ClanAccessPanel access;
  ClanSearchPage search;
  ClanChatPage chat;
  ClanDetailsWindow details;
  ClanPrelude prelude;
  ClanListPopup requests, blacklist;
  ClanFormParts createForm, settingsForm;
  ClanConfirmation confirmation;
  Ref<ClanContextMenuView> ContextMenu;
  Ref<Label> Notice;

 private:
  // --- ClanMenuView.cpp
  void WirePages();
  void Render();
  void RenderHead();
  void SayFarewell();
  void RenderNotice();
  void RenderSearch();
  void ChangeClan();
  void CloseWindows();
  void Confirm(std::string_view text, Callback<> action = {});
  void ShowContext(ClanListItemView& row);
  Task<> Execute(ClanCommand command);
  void OperationCompleted(ClanOperation operation);
  const std::optional<ClanSummary>& OwnClan() const { return service->Snapshot().Clan; }
  // The details window can also lie over the leaderboard, outside the tab.
  bool IsSeen() const { return allowed && (foreground || details.Panel->IsActive()); }
  bool IsReady() const { return service && service->Online() && !service->Busy(); }

  // --- ClanChatPage.cpp
  void WireChat();
  void RestoreDraft();
  void Send();
  bool SendBody(const std::string& body);
  Callback<const std::string&> PrepareInvitation();
  void RenderChat();
  void RenderMessages();
  void FillMessage(ClanListItemView& row, const ClanMessage& message);
  void FillGift(ClanListItemView& row, const ClanMessage& message);
  void AddMessageActions(ClanListItemView& row, const ClanMessage& message);
  void OpenMessageMenu(ClanListItemView& row);
  Task<> ClaimGoldenPassGift(ClanMessage message, Ref<Node> from);
  void CancelRequest();

  // --- ClanForms.cpp
  void WireForms();
  void OpenSettings();
  void OpenCreate();
  void ShowChoices();
  Task<> SaveNew();
  void RenderCreateButton();
  void SaveSettings(bool nameOnly);
  bool MayPay(const ClanCommand& command);
  Task<> AfterCreate(ClanCommand command);
  void ShowCreateCoinShortage(const ClanCommand& command, std::optional<int32_t> coins = {},
                              std::optional<int32_t> cash = {});

  // --- ClanDetails.cpp
  void WireDetails();
  void OpenOwnDetails();
  void OpenDetails();
  const ClanSnapshot* CurrentDetails() const;
  const ClanSummary* CurrentClan() const;
  void RenderDetails();
  void RenderMembers(const ClanSnapshot& clan);
  void FillPerson(ClanListItemView& row, const ClanMember& person, int rank);
  void FillMember(ClanListItemView& row, const ClanMember& member, int rank);
  void FillBlocked(ClanListItemView& row, const ClanMember& player, int rank);
  void AddMemberAction(ClanListItemView& row, std::string_view label, const ClanMember& member,
                       ClanOperation operation, ClanRole role = ClanRole::Member);
  bool PreviewBlocksMe() const;
  bool PreviewNeedsMoreTrophies() const;
  bool CanJoinPreview() const;
  void JoinPreview();
  void RenderRequests();
  void FillRequest(ClanRequestRow& row, const ClanMember& player);
  Task<> DecideRequest(std::string id, bool accept);
  void RequestReport(ClanOperation operation, const std::string& target);
  Task<> SendReport(ClanCommand command, Callback<bool> done);

  Ref<ClanService> service;
  Subscription changes, successes;  // of the service
  Page page = kExplore;
  bool foreground = false, allowed = false;
  std::string boundClan, boundAccount;  // the pages were last reset for these
  bool isAskingPrice = false, isFounding = false;
  std::string toldNotice;  // the service's notice that was shown last
  Callback<> confirmed;
  std::vector<Ref<ClanListItemView>> searchItems;
  std::vector<ClanSummary> shownClans;

  struct ShownMessages {
    std::vector<ClanMessage> messages;
    std::vector<int> gifts;  // of each: claimed 1, being claimed 2, expired 4
    ClanRole role = ClanRole::Exited;
    bool online = false, canChat = false;
    bool operator==(const ShownMessages&) const = default;
  } shownMessages;
  std::set<std::string> unseen;  // new rows that haven't played their animation yet
  bool followsOwnMessage = false;
  double nextTimeRefresh = 0;

  std::string previewId;         // the clan in the details window, unless it is the own one
  std::string pendingPreviewId;  // the same, until its details are requested
  struct ShownMembers {
    std::vector<ClanMember> members, blocked;
    ClanRole role = ClanRole::Exited;
    bool online = false;
    std::string clan;
    bool operator==(const ShownMembers&) const = default;
  } shownMembers;
  struct ShownRequests {
    std::vector<ClanMember> players;
    bool isReady = false, isFull = false;  // enable the rows' buttons
    bool operator==(const ShownRequests&) const = default;
  } shownRequests;

  ClanForm newClan, settings;  // as chosen in the two forms
  ClanForm oldSettings;        // as the form was opened with
};

const char* VisibilityName(ClanVisibility visibility);
const char* RoleName(ClanRole role);

}  // namespace clans
