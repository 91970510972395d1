// The clan screens' model: the player's clan with its chat, what was searched for, and every wish of the
// player on its way to the server and back.
//
// Screens draw this state anew when it has changed, and hear of nothing else: how a wish ended stands in
// Notice, for the player.
#pragma once

#include <functional>
#include <map>
#include <memory>

#include "clans/ClanGateway.h"

namespace clans {

class ClanService : public Tracked {
 public:
  static constexpr const char* kWaiting = "در حال دریافت پاسخ…";
  static constexpr const char* kReported = "گزارش ثبت شد.";  // the notice after a report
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
  const std::vector<ClanMessage>& Outgoing() const { return outgoing; }  // own ones, not seen back yet
  const std::vector<ClanSummary>& SearchResults() const { return searchResults; }
  int SearchPage() const { return searchPage; }
  const std::optional<ClanSnapshot>& Preview() const { return preview; }  // another clan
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
  void Tick(DateTime now);      // each frame
  void SetVisible(bool value);  // the chat is on screen: what comes is read

  // --- Chat. False: the notice says why.
  bool Send(std::string_view text);
  void DismissDraft(const std::string& id);  // one whose fate nobody knows
  void SendTyping();

  // --- One at a time; nobody needs to wait for them.
  Task<> Search(std::string text, int page);
  Task<> SearchAgain();  // for the same, unless it is too early for news; silent
  void ReadScores();  // of what was found. They cost the profiles of all members: only for who looks at them
  Task<> ShowDetails(std::string id);
  Task<> RefreshDetails();  // of the own clan; nothing where something else is going on
  Task<> Execute(ClanCommand command);
  std::string Validate(ClanCommand& command) const;  // why not, for the player

 private:
  using Operation = std::function<Task<std::string>(Cancellation stop)>;  // gives the next notice

  // --- ClanService.cpp
  void ChangeAccount(const std::string& newAccount, bool isOnline);
  void ChangeClan(const std::string& newClan);
  void Learn(const ClanSummary& clan);
  void MarkRead();
  bool Fail(std::string text);

  // --- ClanServiceChat.cpp
  void Received(const ClanMessage& message);
  void Edited(const ClanMessage& message);
  void Removed(const std::string& id);
  void IsTyping(const std::string& account, const std::string& name);
  std::string AddDraft(const std::string& body);  // its client id
  void ResolveDraft(const ClanMessage& message);
  bool TendDrafts(DateTime now);
  ClanMessage OwnMessage(std::string id, std::string body, DateTime sentAt) const;
  void AddShadow(const std::string& body, const std::string& type);
  void RestoreShadows();

  // --- ClanServiceOperations.cpp
  Task<> Run(Operation operation, bool showBusy);
  Task<std::string> SearchNow(std::string text, int page, bool isAgain, Cancellation stop);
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
  std::map<std::string, DateTime> typing;  // until when each name shows
  std::vector<ClanSummary> searchResults;
  std::string searchText;
  int searchPage = 1;
  std::optional<double> searchedAt;  // in real time
  int searchedIn = 0;                // at this clan version
  std::optional<ClanSnapshot> preview;

  // What began under another number is dropped when it comes back.
  Cancellation session, searchScores;
  bool scoresMissing = false;  // nobody has asked for them yet
  int sessionVersion = 0, clanVersion = 0;

  int64_t readTicks = 0;
  DateTime nextSend, nextTyping, nextGiftPoll;
  std::string lastGiftData;
};

// Lasts on the device, for each account and clan.
class PreferenceClanReadStore : public IClanReadStore {
 public:
  int64_t Load(const std::string& accountId, const std::string& clanId) const override;
  void Save(const std::string& accountId, const std::string& clanId, int64_t ticks) override;
};

}  // namespace clans
