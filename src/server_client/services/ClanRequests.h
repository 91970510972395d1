// What players ask of clans. An answer tells only how it went; what has changed comes as news to the clan's
// own state (Clan.h).
#pragma once

#include "server_client/services/AccountInfo.h"
#include "server_client/services/Clan.h"
#include "server_client/services/Match.h"

namespace server_client::QuarnServer {

enum class ClanSearchType : int32_t { Public, Private, Closed, All };

namespace Clan {

// An answer that is nothing but a status.
template <class S>
struct StatusResult {
  using Status = S;
  Status status = Status::Error;

  static StatusResult Parse(const JsonObject& jObject);
};

enum class JoinStatus : int32_t {
  Successful,
  NotAllow,
  Error,
  AlreadyInClan,
  ClanIsFull,
  ClanIsClosed,
  NotFoundClan
};
enum class LeftStatus : int32_t { Successful, NoClan, Error };
enum class RemoveStatus : int32_t { Successful, NoPermission, Error };
enum class ChangeSettingStatus : int32_t { Successful, NotFoundClan, Error, NoPermission };
enum class ChangeAccessStatus : int32_t { Successful, NoPermission, NotFoundUser, NotFoundClan, Error };
enum class AddOrRemoveBlockListStatus : int32_t { Successful, NoPermission, Error };
using JoinResult = StatusResult<JoinStatus>;
using LeftResult = StatusResult<LeftStatus>;
using RemoveResult = StatusResult<RemoveStatus>;
using ChangeSettingResult = StatusResult<ChangeSettingStatus>;
using ChangeAccessResult = StatusResult<ChangeAccessStatus>;
using AddOrRemoveBlockListResult = StatusResult<AddOrRemoveBlockListStatus>;

struct CreateClassResult {
  enum class Status : int32_t { CreatedSuccessful, AlreadyInClan, Error };
  Status status = Status::Error;
  std::string ClanId;  // of the new clan

  static CreateClassResult Parse(const JsonObject& jObject);
};

struct SearchResult {
  enum class Status : int32_t { Successful, Error };

  struct Row {
    std::string ClanId;
    std::string ClanName;
    std::string UniqueId;  // the tag
    FlexData AvatarFlexData;
    FlexData ProfileFlexData;
    int32_t Members = 0;
    int32_t ClanCapacity = 0;
    double MinClanResourceValue = 0;
    double TotalResourceValue = 0;
    QuarnServer::ClanType ClanType{};

    static Row Parse(const JsonObject& jObject);
  };

  Status status = Status::Error;
  std::vector<Row> Items;

  static SearchResult Parse(const JsonObject& jObject);
};

// One clan in full. Unless the status is Successful, nothing else is filled.
struct DetailsResult : SearchResult::Row {
  enum class Status : int32_t { Successful, NotFoundClan, Error };

  struct BlockUser {
    std::string AccountId;
    std::string Nickname;
    std::string UniqueId;
    FlexData Avatar;
    bool IsOnline = false;
    bool InGame = false;
    JsonObject Resources;

    float GetResource(std::string_view Name, float Alter = 0) const;

    static BlockUser Parse(const JsonObject& jObject);
  };
  struct User : BlockUser {
    QuarnServer::ClanInfo ClanInfo;
    AccessMode Access = AccessMode::Exit;

    static User Parse(const JsonObject& jObject);
  };

  Status status = Status::Error;
  std::vector<User> Users;
  std::vector<BlockUser> BlockUsers;

  void Report(std::string_view Reason, Callback<bool> OnSubmit = {}) const;

  static DetailsResult Parse(const JsonObject& jObject);
};

// Whether the server took a request for a match.
using RequestMatchResult = CancelledMatchResult;

void CreateClan(std::string_view ClanName, QuarnServer::ClanType ClanType, const FlexData& AvatarFlexData,
                const FlexData& ProfileFlexData, double MinClanResourceValue,
                Callback<const CreateClassResult&> OnResult);
// -1 for a limit that doesn't matter.
void Search(std::string_view SearchText = {}, ClanSearchType clanSearchType = ClanSearchType::All,
            double minResource = -1, double maxResource = -1, std::string_view Country = {},
            std::string_view City = {}, int Page = 1, int PerPage = 30,
            Callback<const SearchResult&> OnResult = {});
void ClanDetails(std::string_view ClanId, Callback<const DetailsResult&> OnResult = {});
void JoinToClan(std::string_view ClanId, Callback<const JoinResult&> OnResult = {});
void LeaveClan(Callback<const LeftResult&> OnResult = {});
void RemoveMemeber(std::string_view AccountId, Callback<const RemoveResult&> OnResult = {});
void ChangeSetting(std::string_view Name, const FlexData& avatarFlexData, const FlexData& profileFlexData,
                   QuarnServer::ClanType clanType, int MinClanResourceValue,
                   Callback<const ChangeSettingResult&> OnResult = {});
void ChangeMemberAccess(std::string_view AccountId, AccessMode accessMode,
                        Callback<const ChangeAccessResult&> OnResult = {});
void AddToBlocklist(std::string_view AccountId, Callback<const AddOrRemoveBlockListResult&> OnResult = {});
void RemoveFromBlocklist(std::string_view AccountId,
                         Callback<const AddOrRemoveBlockListResult&> OnResult = {});

// Invites the clan to a match, in its chat. Both answers come when the match exists,
// like that of Match::Make.
void MatchMakeRequest(std::string_view MatchName, const FlexData& MatchInputFlexData, std::string_view Type,
                      const FlexData& MessageFlexData, Callback<const MatchResult&> OnResult);
void MatchMakeRequest(std::string_view MatchName, const FlexData& MatchInputFlexData,
                      Callback<const MatchResult&> OnResult);
void AcceptRequestMatch(std::string_view MessageId, const FlexData& MatchInputFlexData,
                        Callback<const MatchResult&> OnResult);
void CancelRequestMatch(Callback<const CancelledMatchResult&> OnResult);

}  // namespace Clan

// A clan with its members as other records name players.
struct ClanResult {
  struct UserInClan {
    AccountInfo Account;
    Clan::AccessMode AccessMode{};

    static UserInClan Parse(const JsonObject& jObject);
  };

  std::string Name;
  std::string UniqueId;
  FlexData AvatarFlexData;
  FlexData ProfileFlexData;
  std::vector<UserInClan> Users;
  double TotalResource = 0;  // for whoever adds it up

  static ClanResult Parse(const JsonObject& jObject);
};

}  // namespace server_client::QuarnServer
