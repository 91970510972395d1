// The clan tab: finding a clan, its chat, its page with the members, and the forms that make and change it.
//
// Whatever it shows comes from the clan service and is drawn anew when that has changed; whatever the player
// wants goes there as a command. Each concern has a source file: ClanMenuView.cpp the pages and popups,
// ClanChatPage.cpp, ClanForms.cpp and ClanDetails.cpp.
#pragma once

#include <set>

#include "clans/ClanParts.h"
#include "clans/ClanService.h"
#include "ui_kit/Doors.h"

namespace clans {

// A clan as a form describes it.
struct ClanForm {
  std::string name, description;
  double minimum = 0;
  ClanVisibility visibility{};
  int emblem = 0;
};

class ClanMenuView : public ClanPreviewOpener {
 public:
  enum Page { kExplore, kChat, kMembers, kCreate };  // the members are a window over the others

  void SetService(ClanService& value);
  // With what to show instead of everything else while clans are out of reach.
  void SetAllianceAccess(bool allowed, std::string_view message);
  void SetForeground(bool value);  // the tab is in front
  bool ChatVisible() const;
  bool SearchVisible() const { return allowed && search.Panel->IsVisible(); }
  void ShowPage(Page value);
  void OpenPreview(const std::string& clanId) override;
  void ShowNotice(std::string_view message);

  Event<const std::string&> ProfileRequested;     // an account
  Event<const std::string&> ClanInviteRequested;  // the tag of a clan, to be shared
  Event<const std::string&> GameInviteRequested;  // the code of a friendly room

  void OnCreate() override;
  void OnLateFrame() override;

  // --- The parts, set by the layouts
  Ref<Node> Content;  // all of the tab, but for what covers it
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
  void RenderNotice();
  void RenderSearch();
  void ChangeClan();
  void CloseWindows();
  void Confirm(std::string_view text, Callback<> action = {});
  void ShowContext(ClanListItemView& row);
  Task<> Execute(ClanCommand command);
  void OperationCompleted(ClanOperation operation);
  const std::optional<ClanSummary>& OwnClan() const { return service->Snapshot().Clan; }
  // The tab, or a clan's page over a leaderboard.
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
  bool HasUnsavedSettings() const;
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
  Page page = kExplore;
  bool foreground = false, allowed = false;
  std::string boundClan, boundAccount;  // for which the pages stand
  bool isAskingPrice = false, isFounding = false;
  std::string toldNotice;  // of the service
  Callback<> confirmed;
  std::vector<Ref<ClanListItemView>> searchItems;
  std::vector<ClanSummary> shownClans;

  struct ShownMessages {
    std::vector<ClanMessage> messages;
    std::vector<int> gifts;  // how far each has come
    ClanRole role = ClanRole::Exited;
    bool online = false, canChat = false;
    bool operator==(const ShownMessages&) const = default;
  } shownMessages;
  std::set<std::string> unseen;  // rows of messages that came while the chat was there
  bool followsOwnMessage = false;
  double nextTimeRefresh = 0;

  std::string previewId, pendingPreviewId;  // the clan in the window, if it isn't the own one
  struct ShownMembers {
    std::vector<ClanMember> members, blocked;
    ClanRole role = ClanRole::Exited;
    bool online = false;
    std::string clan;
    bool operator==(const ShownMembers&) const = default;
  } shownMembers;
  struct ShownRequests {
    std::vector<ClanMember> players;
    bool isReady = false, isFull = false;  // what their buttons can do
    bool operator==(const ShownRequests&) const = default;
  } shownRequests;

  ClanForm newClan, settings;  // as the player wants them
};

const char* VisibilityName(ClanVisibility visibility);
const char* RoleName(ClanRole role);

}  // namespace clans
