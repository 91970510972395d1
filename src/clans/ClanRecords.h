// What clans are made of, as the rest of the clan feature passes it around, and who may do what in one.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/time/DateTime.h"

namespace clans {

// The numbers are the server's.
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

// Of a message: sent and not yet seen back from the server, seen, or nobody knows.
enum class ClanDelivery : int32_t { Pending, Confirmed, Unknown };

// A member, or somebody who is blocked.
struct ClanMember {
  std::string Id, Name;
  std::string Avatar;  // JSON, or a bare picture key
  ClanRole Role = ClanRole::Member;
  bool Online = false, InGame = false;
  double Trophy = 0;

  bool operator==(const ClanMember&) const = default;
};

struct ClanMessage {
  std::string Id;  // "local:..." of a draft; "shadow_..." of one that only this device knows
  std::string SenderId, SenderName, Avatar;
  std::string Body;
  std::string Type;      // "golden" of those with the golden pass, else "normal"
  std::string ClientId;  // given by the device that sent it
  std::string GiftId, GiftBuyerId;
  int32_t GiftCoins = 0;
  DateTime SentAt;  // UTC, on this device's clock
  bool System = false;
  ClanDelivery Delivery = ClanDelivery::Confirmed;

  bool HasGoldenPassGift() const { return !GiftId.empty() && GiftCoins > 0; }
  bool IsShadow() const { return Id.starts_with("shadow_"); }

  bool operator==(const ClanMessage&) const = default;
};

struct ClanSummary {
  std::string Id, Name, Tag, Description;
  ClanVisibility Visibility{};
  int32_t MemberCount = 0, Capacity = 0;  // a capacity of 0: unknown, and no limit
  int32_t EmblemIndex = 0;                // 0..5
  double MinimumScore = 0;                // trophies that it takes to join
  double TotalScore = 0;                  // the trophies of its members
  bool ScorePending = false, ScoreUnavailable = false;

  bool IsFull() const { return Capacity >= 1 && MemberCount >= Capacity; }

  bool operator==(const ClanSummary&) const = default;
};

struct ClanSnapshot {
  std::optional<ClanSummary> Clan;  // none: the player is in no clan
  std::vector<ClanMember> Members, Blocked;
  std::vector<ClanMessage> Messages;

  const ClanMember* FindMember(std::string_view id) const;
  bool Blocks(std::string_view id) const;
};

// What the player wants done.
struct ClanCommand {
  std::string RequestId = NewId();  // by which the server knows a repeated wish to found a clan
  std::string LocalAccountId;       // whose wish it is
  int32_t QuotedCost = 0;           // what the player was told that it costs
  ClanOperation Operation{};
  std::string TargetId;  // of a clan, a member or a message
  std::string Name, Description, Reason;
  ClanRole Role = ClanRole::Member;
  ClanVisibility Visibility{};
  double MinimumScore = 0;
  std::optional<int32_t> EmblemIndex;  // none: as it is

  static std::string NewId();  // 32 lower-case hexadecimal digits
};

// How a call to the server ended. The error is for the player.
template <class T>
struct ClanResult {
  bool Success = false;
  std::string Error;
  T Value{};

  static ClanResult Ok(T value) { return {true, {}, std::move(value)}; }
  static ClanResult Fail(std::string error) { return {false, std::move(error), {}}; }
};

// The newest messages, oldest first.
class ClanMessageCache {
 public:
  explicit ClanMessageCache(int capacity) : capacity(static_cast<size_t>(std::max(1, capacity))) {}

  // True when the id is new, even where the message is too old to stay.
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

// The server checks all of this too.
namespace ClanPermissions {

bool CanChat(ClanRole role);
bool CanManage(ClanRole role);
bool CanModerate(ClanRole actor, ClanRole target);
bool CanAssign(ClanRole actor, ClanRole target, ClanRole next);
bool CanRequestJoin(const std::optional<ClanSummary>& clan, bool hasClan, bool blocked, double trophy);

}  // namespace ClanPermissions
}  // namespace clans
