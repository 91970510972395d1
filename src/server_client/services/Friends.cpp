#include "server_client/services/Friends.h"

#include <unordered_map>

#include "server_client/core/MatchBinding.h"
#include "server_client/core/News.h"
#include "server_client/services/Answer.h"
#include "server_client/services/Services.h"

namespace server_client {
namespace QuarnServer::Friends {
namespace {

struct State {
  std::vector<Friend> members;
  std::vector<GameRequest> inboxGameRequests;
  int inBoxFriendRequestCount = 0;
  std::unordered_map<std::string, FriendState> relations;  // of those who were heard of

  Event<const Friend&> onAddFriend, onRemoveFriend, onUpdateFriend, onOnlineFriend, onOfflineFriend,
      onFriendRequest;
  Event<const GameRequest&> onGameRequest, onCancellGameRequest, onGameSessionStart;
  Event<const GameRequest&, const Friend&> onRejectGameRequest;
};
Global<State> state;

Friend* FindMember(const Friend& who) {
  for (Friend& member : state->members)
    if (member.Info.IsSameAs(who.Info)) return &member;
  return nullptr;
}

std::optional<GameRequest> FindRequest(const std::string& id) {
  for (const GameRequest& request : state->inboxGameRequests)
    if (request.RequestId == id) return request;
  return std::nullopt;
}

// Takes a copy: the caller's text may stand in the list.
void ForgetRequest(std::string id) {
  std::erase_if(state->inboxGameRequests,
                [&](const GameRequest& request) { return request.RequestId == id; });
}

void UpdateFriend(const Friend& changed) {
  Friend* member = FindMember(changed);
  if (!member) return;
  bool wasOnline = std::exchange(*member, changed).Info.IsOnline;
  if (wasOnline != changed.Info.IsOnline)
    (changed.Info.IsOnline ? state->onOnlineFriend : state->onOfflineFriend)(changed);
  state->onUpdateFriend(changed);
}

std::optional<FriendState> StateIn(const JsonObject& jObject) {
  static constexpr std::array<std::string_view, 5> kStates = {"Requested", "Accepted", "Rejected",
                                                              "NotRelate", "RequestPending"};
  return MemberNamed<FriendState>(TextIn(jObject, "State"), kStates);
}

void OnPacket(const std::string& type, const JsonObject& data) {
  if (type == "OnAddFriend") {
    Friend added = Friend::Parse(data);
    state->members.push_back(added);
    Heard(added.Info.AccountId, FriendState::Accepted);
    state->onAddFriend(added);
  } else if (type == "OnRemoveFriend") {
    Friend removed = Friend::Parse(data);
    std::erase_if(state->members, [&](const Friend& member) { return member.Info.IsSameAs(removed.Info); });
    Heard(removed.Info.AccountId, FriendState::NotRelate);
    state->onRemoveFriend(removed);
  } else if (type == "OnUpdateFriend") {
    UpdateFriend(Friend::Parse(data));
  } else if (type == "OnFriendRequest") {
    Friend asking = Friend::Parse(data);
    Heard(asking.Info.AccountId, FriendState::Requested);
    state->onFriendRequest(asking);
  } else if (type == "UpdateInboxRequestFriendBage") {
    state->inBoxFriendRequestCount = NeedInt(data, "count");
    if (auto relation = StateIn(data)) Heard(TextIn(data, "AccountId"), *relation);
  } else if (type == "OnGameRequest") {
    GameRequest request = GameRequest::Parse(data);
    state->inboxGameRequests.push_back(request);
    state->onGameRequest(request);
  } else if (std::optional<GameRequest> request = FindRequest(TextIn(data, "RequestId"))) {
    if (type == "OnCancellGameRequest") {
      ForgetRequest(request->RequestId);
      state->onCancellGameRequest(*request);
    } else if (type == "OnRejectGameRequest") {
      Friend from = ParseFilled<Friend>(data, "From");
      if (Friend* member = FindMember(from)) from = *member;
      if (!from.Info.AccountId.empty()) state->onRejectGameRequest(*request, from);
    } else if (type == "OnGameSessionStart") {
      const JsonObject& session = NeedObject(data, "GameSession");
      MatchConfig config = MatchConfig::Parse(NeedObject(session, "Config"));
      ForgetRequest(request->RequestId);
      SetCurrentMatch(TextIn(session, "Id"), std::move(config));
      state->onGameSessionStart(*request);
    }
  }
}

}  // namespace

Friend Friend::Parse(const JsonObject& jObject) {
  return {ParseFilled<AccountInfo>(jObject, "Info"), ParseFilled<QuarnServer::ClanInfo>(jObject, "ClanInfo")};
}

GameRequest GameRequest::Parse(const JsonObject& jObject) {
  return {TextIn(jObject, "RequestId"), TextIn(jObject, "FromAccountId"), TextIn(jObject, "FromNickname"),
          QuarnServer::Lobby::Parse(NeedObject(jObject, "Lobby"))};
}

Result Result::Parse(const JsonObject& jObject) {
  return {static_cast<Status>(NeedInt(jObject, "Status")), TextIn(jObject, "Error"), StateIn(jObject)};
}

SearchResult::Row SearchResult::Row::Parse(const JsonObject& jObject) {
  Row row{Friend::Parse(jObject), StateIn(jObject).value_or(FriendState::NotRelate)};
  Heard(row.Info.AccountId, row.State);
  return row;
}

SearchResult SearchResult::Parse(const JsonObject& jObject) {
  SearchResult result{static_cast<Status>(NeedInt(jObject, "Status"))};
  // A refusal may come without rows.
  if (result.status == Status::Successful || Find(jObject, "Items"))
    result.Items = ParseReadable<Row>(NeedArray(jObject, "Items"));
  return result;
}

const std::vector<Friend>& Members() { return state->members; }
bool IsFriend(std::string_view AccountId) {
  return std::ranges::any_of(state->members,
                             [&](const Friend& member) { return member.Info.AccountId == AccountId; });
}
FriendState StateOf(std::string_view AccountId) {
  auto known = state->relations.find(std::string(AccountId));
  return known == state->relations.end() ? FriendState::NotRelate : known->second;
}
int InBoxFriendRequestCount() { return state->inBoxFriendRequestCount; }
const std::vector<GameRequest>& InboxGameRequests() { return state->inboxGameRequests; }

Event<const Friend&>& OnAddFriend() { return state->onAddFriend; }
Event<const Friend&>& OnRemoveFriend() { return state->onRemoveFriend; }
Event<const Friend&>& OnUpdateFriend() { return state->onUpdateFriend; }
Event<const Friend&>& OnOnlineFriend() { return state->onOnlineFriend; }
Event<const Friend&>& OnOfflineFriend() { return state->onOfflineFriend; }
Event<const Friend&>& OnFriendRequest() { return state->onFriendRequest; }
Event<const GameRequest&>& OnGameRequest() { return state->onGameRequest; }
Event<const GameRequest&>& OnCancellGameRequest() { return state->onCancellGameRequest; }
Event<const GameRequest&, const Friend&>& OnRejectGameRequest() { return state->onRejectGameRequest; }
Event<const GameRequest&>& OnGameSessionStart() { return state->onGameSessionStart; }

void Heard(const std::string& AccountId, FriendState State) {
  auto [known, isNew] = state->relations.try_emplace(AccountId, State);
  if (isNew || std::exchange(known->second, State) != State) Tell(News::Friends);
}

void Search(std::string_view SearchText, Callback<const SearchResult&> OnResult, int Page, int PerPage) {
  Request("Friends.Search", {{"SearchText", SearchText}, {"Page", Page}, {"PerPage", PerPage}},
          DataAnswer(OnResult), kShortPatience);
}
void GetInBoxFriendRequests(Callback<const SearchResult&> OnResult, int Page, int PerPage) {
  Request("Friends.GetInBoxFriendRequests", {{"Page", Page}, {"PerPage", PerPage}}, DataAnswer(OnResult),
          kShortPatience);
}
namespace {
// `after`: how they stand to each other once it is done, unless the server knows better. Who is asked may
// have asked too: then they are friends.
void Ask(const char* method, std::string_view accountId, FriendState after,
         Callback<const Result&> OnResult) {
  Request(method, {{"AccountId", accountId}},
          Bind(waiting,
               [id = std::string(accountId), after, OnResult](const ResponseClass& response) {
                 Result result =
                     response.Success ? Result::Parse(NeedObject(response.result, "Data")) : Result();
                 bool isDone = result.status == Result::Status::Successful,
                      wereBothAsked = after == FriendState::RequestPending && IsFriend(id);
                 if (isDone || result.State)
                   Heard(id, result.State.value_or(wereBothAsked ? FriendState::Accepted : after));
                 Tell(News::FriendRequests);
                 OnResult(result);
               }),
          kShortPatience);
}
}  // namespace

void SendFriendRequest(std::string_view AccountId, Callback<const Result&> OnResult) {
  Ask("Friends.SendFriendRequest", AccountId, FriendState::RequestPending, std::move(OnResult));
}
void CancellFriendRequest(std::string_view AccountId, Callback<const Result&> OnResult) {
  Ask("Friends.CancellFriendRequest", AccountId, FriendState::NotRelate, std::move(OnResult));
}
void AcceptFriendRequest(std::string_view AccountId, Callback<const Result&> OnResult) {
  Ask("Friends.AcceptFriendRequest", AccountId, FriendState::Accepted, std::move(OnResult));
}
void RejectFriendRequest(std::string_view AccountId, Callback<const Result&> OnResult) {
  Ask("Friends.RejectFriendRequest", AccountId, FriendState::NotRelate, std::move(OnResult));
}
void RemoveFriend(std::string_view AccountId, Callback<const Result&> OnResult) {
  Ask("Friends.RemoveFriend", AccountId, FriendState::NotRelate, std::move(OnResult));
}

void CreateGameRequest(const std::vector<std::string>& AccountIds, std::string_view MatchName,
                       const FlexData& InputFlexData, Callback<const Result&> OnResult) {
  Request("Friends.CreateGameRequest",
          {{"Targets", JsonArray(AccountIds.begin(), AccountIds.end())},
           {"MatchName", MatchName},
           {"InputFlexData", InputFlexData.ToJObject()}},
          DataAnswer(OnResult), kShortPatience);
}
void CreateGameRequest(std::string_view AccountId, std::string_view MatchName, const FlexData& InputFlexData,
                       Callback<const Result&> OnResult) {
  CreateGameRequest(std::vector{std::string(AccountId)}, MatchName, InputFlexData, std::move(OnResult));
}
void AcceptGameRequest(std::string_view RequestId, const FlexData& InputFlexData,
                       Callback<const Result&> OnResult) {
  Request("Friends.AcceptGameRequest",
          {{"RequestId", RequestId}, {"InputFlexData", InputFlexData.ToJObject()}}, DataAnswer(OnResult),
          kShortPatience);
}
void CencellGameRequest(std::string_view RequestId, Callback<const Result&> OnResult) {
  Request("Friends.CancellGameRequest", {{"RequestId", RequestId}}, DataAnswer(OnResult), kShortPatience);
  ForgetRequest(std::string(RequestId));
}
void RejectGameRequest(std::string_view RequestId, Callback<const Result&> OnResult) {
  Request("Friends.RejectGameRequest", {{"RequestId", RequestId}}, DataAnswer(OnResult), kShortPatience);
  ForgetRequest(std::string(RequestId));
}

}  // namespace QuarnServer::Friends

void AddFriends(Registry& registry) {
  using namespace QuarnServer::Friends;
  OnOptionalContent(registry, ContentStep::Friends, [](const JsonObject& content) {
    if (Find(content, "FriendMembers")) {
      state->members.clear();  // they may be another account's
      state->members = ParseReadable<Friend>(NeedArray(content, "FriendMembers"));
      using enum QuarnServer::FriendState;
      std::erase_if(state->relations, [](auto& known) { return known.second == Accepted; });
      for (const Friend& member : state->members) state->relations[member.Info.AccountId] = Accepted;
    }
    if (Find(content, "InboxGameRequests"))
      state->inboxGameRequests = ParseReadable<GameRequest>(NeedArray(content, "InboxGameRequests"));
  });
  OnOptionalContent(registry, ContentStep::FriendRequestCount, [](const JsonObject& content) {
    if (Find(content, "InBoxFriendRequestCount"))
      state->inBoxFriendRequestCount = NeedInt(content, "InBoxFriendRequestCount");
  });
  registry.OnOtherAccount([] { state->relations.clear(); });
  registry.OnPush("Friends", [](const JsonObject& message) {
    const JsonObject& packet = NeedObject(message, "Data");
    std::string type = TextIn(packet, "Type");
    OnPacket(type, NeedObject(packet, "Data"));
    Tell(type == "UpdateInboxRequestFriendBage" || type == "OnFriendRequest" ? News::FriendRequests
                                                                             : News::Friends);
  });
}

}  // namespace server_client
