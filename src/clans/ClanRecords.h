// The plain data of clans, members, messages and commands, and the rules of who may do what.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/time/DateTime.h"

namespace clans {

// These numbers are sent to the server.
enum class ClanRole : int32_t { Owner, Admin, Member, Pending, Exited };
enum class ClanVisibility : int32_t { Public, Private, Closed };
enum class ClanOperation : int32_t {
  Create,
  Join,
  Leave,
  Settings,
  ChangeRole,
  Kick,
  Block,
  Unblock,
  DeleteMessage,
  ReportMessage,
  ReportClan
};

// Of an own message: sent; come back from the server; no answer in time, so it may have arrived or not.
enum class ClanDelivery : int32_t { Pending, Confirmed, Unknown };

// A member or a blocked player.
struct ClanMember {
  std::string Id, Name;
  std::string Avatar;  // JSON, or a bare picture key
  ClanRole Role = ClanRole::Member;
  bool Online = false, InGame = false;
  double Trophy = 0;

  bool operator==(const ClanMember&) const = default;
};

struct ClanMessage {
  std::string Id;  // "local:..." until the server has answered; "shadow_..." when kept on this device only
  std::string SenderId, SenderName, Avatar;
  std::string Body;
  std::string Type;      // "golden" when its author has the golden pass, else "normal"
  std::string ClientId;  // made by the device that sent it
  std::string GiftId, GiftBuyerId;
  int32_t GiftCoins = 0;
  DateTime SentAt;      // UTC, on this device's clock
  DateTime ServerTime;  // on the server's: that stays the same when the app starts anew
  bool System = false;
  ClanDelivery Delivery = ClanDelivery::Confirmed;

  bool HasGoldenPassGift() const { return !GiftId.empty() && GiftCoins > 0; }
  bool IsShadow() const { return Id.starts_with("shadow_"); }

  bool operator==(const ClanMessage&) const = default;
};

struct ClanSummary {
  std::string Id, Name, Tag, Description;
  ClanVisibility Visibility{};
  int32_t MemberCount = 0, Capacity = 0;  // capacity 0: unknown, no limit applies
  int32_t EmblemIndex = 0;                // 0..5
  double MinimumScore = 0;                // trophies needed to join
  double TotalScore = 0;                  // sum of its members' trophies
  bool ScorePending = false, ScoreUnavailable = false;

  bool IsFull() const { return Capacity >= 1 && MemberCount >= Capacity; }

  bool operator==(const ClanSummary&) const = default;
};

struct ClanSnapshot {
  std::optional<ClanSummary> Clan;  // none when the player is in no clan
  std::vector<ClanMember> Members, Blocked;
  std::vector<ClanMessage> Messages;

  const ClanMember* FindMember(std::string_view id) const;
  bool Blocks(std::string_view id) const;
};

// An operation that the player asks for.
struct ClanCommand {
  std::string RequestId = NewId();  // lets the server recognise a repeated Create
  std::string LocalAccountId;       // the account that asked
  int32_t QuotedCost = 0;           // the price of Create that was shown, in coins
  ClanOperation Operation{};
  std::string TargetId;  // id of a clan, an account or a message
  std::string Name, Description, Reason;
  ClanRole Role = ClanRole::Member;
  ClanVisibility Visibility{};
  double MinimumScore = 0;
  std::optional<int32_t> EmblemIndex;  // none: unchanged

  static std::string NewId();  // 32 lower-case hexadecimal digits
};

// The result of a request. `Error` is Persian and shown to the player.
template <class T>
struct ClanResult {
  bool Success = false;
  std::string Error;
  T Value{};

  static ClanResult Ok(T value) { return {true, {}, std::move(value)}; }
  static ClanResult Fail(std::string error) { return {false, std::move(error), {}}; }
};

// Keeps the newest `capacity` messages, sorted by time.
class ClanMessageCache {
 public:
  explicit ClanMessageCache(int capacity) : capacity(static_cast<size_t>(std::max(1, capacity))) {}

  // True when the id is new, also when the message is older than all that are kept.
  bool Upsert(ClanMessage message);
  bool Remove(std::string_view id);
  template <class Unwanted>
  void RemoveIf(Unwanted unwanted) {
    std::erase_if(items, unwanted);
  }
  void Clear() { items.clear(); }
  const std::vector<ClanMessage>& Items() const { return items; }

 private:
  size_t capacity;
  std::vector<ClanMessage> items;
};

// For enabling buttons and early messages; the server checks all of it again.
namespace ClanPermissions {

bool CanChat(ClanRole role);
bool CanManage(ClanRole role);
bool CanModerate(ClanRole actor, ClanRole target);
bool CanAssign(ClanRole actor, ClanRole target, ClanRole next);
bool CanRequestJoin(const std::optional<ClanSummary>& clan, bool hasClan, bool blocked, double trophy);

}  // namespace ClanPermissions
}  // namespace clans
