// Friends: search, requests and the list. Lists change on both sides by pushes only.
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

constexpr size_t kMostRequests = 200;  // of which the oldest makes room

class Friends {
 public:
  explicit Friends(Server& server);

 private:
  using Ask = void (Friends::*)(Account& me, Account& other);
  void On(const std::string& name, Ask ask);

  void Send(Account& me, Account& other);
  void Cancel(Account& me, Account& other);
  void Accept(Account& me, Account& other);
  void Reject(Account& me, Account& other);
  void Remove(Account& me, Account& other);

  void Push(const Account& to, const char* type, JsonObject data) {
    server.Tell(to.id,
                {{"type", "Friends"}, {"Data", JsonObject{{"Type", type}, {"Data", std::move(data)}}}});
  }
  // How many wait for an answer, and whose request it was that has changed.
  void PushCount(const Account& to, const Account& other) {
    Push(to, "UpdateInboxRequestFriendBage",
         {{"count", static_cast<int64_t>(to.friendRequests.size())},
          {"AccountId", other.id},
          {"State", RelationName(to, other)}});
  }
  void TellFriends(const Account& me) {
    for (auto& id : me.friends)
      if (const Account* other = server.world.FindAccount(id))
        Push(*other, "OnUpdateFriend", Person(server, me));
  }
  JsonObject Rows(const Account& me, const std::vector<const Account*>& people) {
    JsonArray items;
    for (const Account* other : people) {
      JsonObject row{{"State", RelationName(me, *other)}};
      for (auto& member : Person(server, *other)) row[member.key()] = member.value();
      items.push_back(std::move(row));
    }
    return {{"Data", JsonObject{{"Status", 0}, {"Items", std::move(items)}}}};
  }

  Server& server;
};

Friends::Friends(Server& server) : server(server) {
  server.OnRequest("Friends.Search", [this](Account& me, const JsonObject& input) -> JsonObject {
    std::string text = SearchForm(Text(input, "SearchText"));
    std::string id = text.substr(text.starts_with('#'));  // as profiles show and copy it
    std::vector<const Account*> found;
    for (auto& [accountId, account] : this->server.world.accounts)
      if (&account != &me && !text.empty() &&
          (SearchForm(account.uniqueId) == id ||
           SearchForm(account.nickname).find(text) != std::string::npos))
        found.push_back(&account);
    return Rows(me, Page(found, input));
  });

  server.OnRequest("Friends.GetInBoxFriendRequests",
                   [this](Account& me, const JsonObject& input) -> JsonObject {
                     std::vector<const Account*> found;
                     for (auto& id : me.friendRequests)
                       if (const Account* other = this->server.world.FindAccount(id)) found.push_back(other);
                     return Rows(me, Page(found, input));
                   });

  On("Friends.SendFriendRequest", &Friends::Send);
  On("Friends.CancellFriendRequest", &Friends::Cancel);
  On("Friends.AcceptFriendRequest", &Friends::Accept);
  On("Friends.RejectFriendRequest", &Friends::Reject);
  On("Friends.RemoveFriend", &Friends::Remove);

  server.OnContent([this](Account& me, JsonObject& content) {
    JsonArray members;
    for (auto& id : me.friends)
      if (const Account* other = this->server.world.FindAccount(id))
        members.push_back(Person(this->server, *other));
    content["FriendMembers"] = std::move(members);
    content["InBoxFriendRequestCount"] = static_cast<int64_t>(me.friendRequests.size());
  });
  server.OnArrival([this](Account& me) { TellFriends(me); });
  server.OnDeparture([this](Account& me) { TellFriends(me); });
  server.OnNewLook([this](Account& me) { TellFriends(me); });
}

void Friends::On(const std::string& name, Ask ask) {
  server.OnRequest(name, [this, ask](Account& me, const JsonObject& input) -> JsonObject {
    std::string error;
    Account* other = server.world.accounts.Edit(Text(input, "AccountId"));
    if (!other || other == &me)
      error = "NotFoundAccount";
    else
      try {
        (this->*ask)(me, *other);
      } catch (const Refusal& refusal) {
        error = refusal.error;
      }
    JsonObject data{{"Status", error.empty() ? 0 : 1}, {"Error", error}};
    if (other) data["State"] = RelationName(me, *other);  // two who ask each other are friends at once
    return {{"Data", std::move(data)}};
  });
}

void Friends::Send(Account& me, Account& other) {
  if (Contains(me.friends, other.id)) throw Refusal{"AlreadyFriend"};
  if (Contains(me.friendRequests, other.id)) return Accept(me, other);  // both want it
  if (Contains(other.friendRequests, me.id)) throw Refusal{"AlreadyRequested"};
  other.friendRequests.push_back(me.id);
  if (other.friendRequests.size() > kMostRequests) other.friendRequests.erase(other.friendRequests.begin());
  PushCount(other, me);  // which whoever hears of the request reads
  Push(other, "OnFriendRequest", Person(server, me));
  // Those who are always there think it over for a moment and are glad.
  if (other.resident)
    server.After(5, [this, id = me.id, &other] {
      if (Contains(other.friendRequests, id))
        Accept(server.world.Edit(other), *server.world.accounts.Edit(id));
    });
}

void Friends::Cancel(Account& me, Account& other) {
  if (std::erase(other.friendRequests, me.id) == 0) throw Refusal{"NotFoundRequest"};
  PushCount(other, me);
}

void Friends::Accept(Account& me, Account& other) {
  if (std::erase(me.friendRequests, other.id) == 0) throw Refusal{"NotFoundRequest"};
  // Those who are always there are everybody's friends: they'd never come to an end with a list.
  if (!me.resident) me.friends.push_back(other.id);
  if (!other.resident) other.friends.push_back(me.id);
  Push(me, "OnAddFriend", Person(server, other));
  Push(other, "OnAddFriend", Person(server, me));
  PushCount(me, other);
}

void Friends::Reject(Account& me, Account& other) {
  if (std::erase(me.friendRequests, other.id) == 0) throw Refusal{"NotFoundRequest"};
  PushCount(me, other);
  PushCount(other, me);  // who may still have the page open on which it could be taken back
}

void Friends::Remove(Account& me, Account& other) {
  if (std::erase(me.friends, other.id) == 0) throw Refusal{"NotFriend"};
  std::erase(other.friends, me.id);
  Push(me, "OnRemoveFriend", Person(server, other));
  Push(other, "OnRemoveFriend", Person(server, me));
}

}  // namespace

const Service service([](Server& server) { server.Get<Friends>(); });

}  // namespace dev_server
