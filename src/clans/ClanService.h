// The state behind the clan screens: the player's clan, its chat, search results, the preview of another
// clan, and the running operation.
//
// Screens redraw when Changed is raised. Operations return nothing to them: success shows in the state,
// errors in Notice, a Persian text for the player.
#pragma once

#include <functional>
#include <map>
#include <memory>

#include "clans/ClanGateway.h"

namespace clans {

class ClanService : public Tracked {
 public:
  static constexpr const char* kWaiting = "در حال دریافت پاسخ…";
  static constexpr const char* kReported = "گزارش ثبت شد.";  // Notice after a successful report
  static constexpr const char* kBlocked =
      "شما در لیست سیاه این اتحاد هستید و اجازهٔ ورود یا درخواست عضویت ندارید.";

  ClanService(std::unique_ptr<IClanGateway> gateway, std::unique_ptr<IClanReadStore> readStore);
  ~ClanService() override;

  Event<> Changed;
  Event<const std::string&> DraftAccepted;  // by its client id
  Event<ClanOperation> OperationSucceeded;

  // --- State
  const ClanSnapshot& Snapshot() const { return snapshot; }
  const std::vector<ClanMessage>& Messages() const { return messages.Items(); }
  const std::vector<ClanMessage>& Outgoing() const { return outgoing; }  // own, not yet back from the server
  const std::vector<ClanSummary>& SearchResults() const { return searchResults; }
  int SearchPage() const { return searchPage; }
  const std::optional<ClanSnapshot>& Preview() const { return preview; }  // details of another clan
  const std::string& AccountId() const { return accountId; }
  bool Online() const { return online; }
  bool Visible() const { return visible; }
  bool Busy() const { return busy; }
  const std::string& Notice() const { return notice; }
  ClanRole Role() const;
  bool CanChat() const;
  bool CanManage() const { return snapshot.Clan && ClanPermissions::CanManage(Role()); }
  int UnreadCount() const;
  std::string TypingText() const;

  void Synchronize();
  void Tick(DateTime now);      // call it every frame, with the UTC time
  void SetVisible(bool value);  // whether the chat is on screen: marks messages as read
  void MarkRead(bool emit);     // all that are there; `emit`: raises Changed

  // --- Chat. When Send returns false, Notice says why.
  bool Send(std::string_view text);
  void DismissDraft(const std::string& id);  // removes it when its delivery is Unknown
  void SendTyping();

  // --- Operations: one runs at a time (Busy). Callers don't have to wait for them.
  Task<> Search(std::string text, int page);
  // Fetches the scores of the search results. Call it when they are visible: it reads every member's profile.
  void ReadScores();
  Task<> ShowDetails(std::string id);
  Task<> RefreshDetails();  // of the own clan; does nothing while Busy
  Task<> Execute(ClanCommand command);
  std::string Validate(ClanCommand& command) const;  // the error for the player; "" when valid

 private:
  using Operation = std::function<Task<std::string>(Cancellation stop)>;  // returns the next Notice

  // --- ClanService.cpp
  void ChangeAccount(const std::string& newAccount, bool isOnline);
  void ChangeClan(const std::string& newClan);
  bool Fail(std::string text);

  // --- ClanServiceChat.cpp
  void Received(const ClanMessage& message);
  void Edited(const ClanMessage& message);
  void Removed(const std::string& id);
  void IsTyping(const std::string& account, const std::string& name);
  std::string AddDraft(const std::string& body);  // returns its client id
  void ResolveDraft(const ClanMessage& message);
  bool TendDrafts(DateTime now);
  ClanMessage OwnMessage(std::string id, std::string body, DateTime sentAt) const;
  void AddShadow(const std::string& body, const std::string& type);
  void RestoreShadows();

  // --- ClanServiceOperations.cpp
  Task<> Run(Operation operation, bool showBusy);
  Task<std::string> SearchNow(std::string text, int page, Cancellation stop);
  Task<> RefreshSearchScores(int version, Cancellation stop);
  Task<> ReadScore(std::string id, Cancellation stop);
  Task<std::string> ShowDetailsNow(std::string id, Cancellation stop);
  Task<std::string> RefreshDetailsNow(Cancellation stop);
  Task<std::string> ExecuteNow(ClanCommand command, Cancellation stop);
  Task<std::string> CheckJoin(std::string id, Cancellation stop);
  Task<std::string> RemoveBlocked(std::string id, Cancellation stop);
  std::string ValidateForm(ClanCommand& command) const;
  std::string ValidateMember(const ClanCommand& command) const;

  std::unique_ptr<IClanGateway> gateway;
  std::unique_ptr<IClanReadStore> readStore;

  std::string accountId, clanId;
  bool online = false, visible = false, busy = false;
  std::string notice;
  ClanSnapshot snapshot;
  ClanMessageCache messages{200};
  std::vector<ClanMessage> outgoing;
  std::map<std::string, DateTime> typing;  // by name: when the sign expires
  std::vector<ClanSummary> searchResults;
  int searchPage = 1;
  std::optional<ClanSnapshot> preview;

  // The versions grow when the account or link, or the clan changes: answers to older requests are dropped.
  Cancellation session, searchScores;
  bool scoresMissing = false;  // ReadScores wasn't called since the last search
  int sessionVersion = 0, clanVersion = 0;

  int64_t readTicks = 0;  // the server's time of the newest message that was read
  DateTime nextSend, nextTyping, nextGiftPoll;
  std::string lastGiftData;
};

// Keeps the time in the device's preferences, for each account and clan.
class PreferenceClanReadStore : public IClanReadStore {
 public:
  int64_t Load(const std::string& accountId, const std::string& clanId) const override;
  void Save(const std::string& accountId, const std::string& clanId, int64_t ticks) override;
};

}  // namespace clans
