// Friends, requests for friendship, and invitations to a game.
//
//   Friends::AcceptFriendRequest(id, Bind(this, [this](const Friends::Result& result) { ... }));
//
// The lists change only when the server says so, never with an answer: follow News::Friends.
#pragma once

#include "server_client/services/Lobby.h"

namespace server_client::QuarnServer::Friends {

struct Friend {
  AccountInfo Info;
  QuarnServer::ClanInfo ClanInfo;

  static Friend Parse(const JsonObject& jObject);
};

struct GameRequest {
  std::string RequestId;
  std::string FromAccountId;
  std::string FromNickname;
  LobbyRef Lobby;  // the room to which it leads

  static GameRequest Parse(const JsonObject& jObject);
};

struct Result {
  enum class Status : int32_t { Successful, Error };
  Status status = Status::Error;
  std::string ErrorCode;
  std::optional<FriendState> State;  // how the two stand to each other now, where the server says so

  static Result Parse(const JsonObject& jObject);
};

struct SearchResult {
  enum class Status : int32_t { Successful, Error };

  struct Row : Friend {
    FriendState State = FriendState::NotRelate;

    static Row Parse(const JsonObject& jObject);
  };

  Status status = Status::Error;
  std::vector<Row> Items;

  static SearchResult Parse(const JsonObject& jObject);
};

const std::vector<Friend>& Members();
bool IsFriend(std::string_view AccountId);
// How somebody stands to this player, as was last heard from a search, a profile, an answer or the player.
FriendState StateOf(std::string_view AccountId);
void Heard(const std::string& AccountId, FriendState State);
int InBoxFriendRequestCount();                        // requests that wait for this player's answer
const std::vector<GameRequest>& InboxGameRequests();  // the player's own are among them

Event<const Friend&>& OnAddFriend();
Event<const Friend&>& OnRemoveFriend();
Event<const Friend&>& OnUpdateFriend();
Event<const Friend&>& OnOnlineFriend();   // just before OnUpdateFriend
Event<const Friend&>& OnOfflineFriend();  // the same
Event<const Friend&>& OnFriendRequest();  // who asks; the count follows by itself
Event<const GameRequest&>& OnGameRequest();
Event<const GameRequest&>& OnCancellGameRequest();
Event<const GameRequest&, const Friend&>& OnRejectGameRequest();
Event<const GameRequest&>& OnGameSessionStart();  // the match is the current one by then

void Search(std::string_view SearchText, Callback<const SearchResult&> OnResult, int Page = 1,
            int PerPage = 30);
void GetInBoxFriendRequests(Callback<const SearchResult&> OnResult, int Page = 1, int PerPage = 30);
void SendFriendRequest(std::string_view AccountId, Callback<const Result&> OnResult = {});
void CancellFriendRequest(std::string_view AccountId, Callback<const Result&> OnResult = {});
void AcceptFriendRequest(std::string_view AccountId, Callback<const Result&> OnResult = {});
void RejectFriendRequest(std::string_view AccountId, Callback<const Result&> OnResult = {});
void RemoveFriend(std::string_view AccountId, Callback<const Result&> OnResult = {});

void CreateGameRequest(const std::vector<std::string>& AccountIds, std::string_view MatchName,
                       const FlexData& InputFlexData = {}, Callback<const Result&> OnResult = {});
void CreateGameRequest(std::string_view AccountId, std::string_view MatchName,
                       const FlexData& InputFlexData = {}, Callback<const Result&> OnResult = {});
void AcceptGameRequest(std::string_view RequestId, const FlexData& InputFlexData = {},
                       Callback<const Result&> OnResult = {});
// These two take the invitation off the list at once, whatever the answer says.
void CencellGameRequest(std::string_view RequestId, Callback<const Result&> OnResult = {});
void RejectGameRequest(std::string_view RequestId, Callback<const Result&> OnResult = {});

}  // namespace server_client::QuarnServer::Friends
