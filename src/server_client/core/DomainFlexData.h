// The player's data, one tree for the app and the server alike.
#pragma once

#include <deque>
#include <string>

#include "framework/data/FlexData.h"

namespace server_client::QuarnServer {

// A tree whose local changes go to the server and whose changes on the server come here. Changes are values,
// not increments, so a repeat does no harm; each is kept until the server has answered it, in the save too.
//
// The server doesn't take everything: balances, progress and what was bought are its own. Of such a key it
// sends the true value back before it answers. Which keys these are stands in dev_server/DataTrees.cpp.
class DomainFlexData : public Tracked {
 public:
  const std::string DomainName;  // "Client" or "Profile"
  framework::FlexData FlexData;

  DomainFlexData(std::string name, const JsonObject& data);

  bool HasChanges() const;
  // Sends the local changes, or gathers them while offline. `action` runs when the answer is here: by then
  // the server has pushed what it changed itself. Without an answer it runs in the end, too; offline never.
  void Update(Callback<> action = {});

  // --- For the login road and the save
  // What the server may not know yet, as one diff.
  JsonObject LocalChanges() const;
  // Changes of an earlier run that were not handed over.
  void SetLocalChanges(JsonObject diff) { LocalSyncDiffData = std::move(diff); }
  // Everything local goes into the offline diff; from here on, what changes is also kept apart.
  void BeginLogin();
  // Another player logs in: what this one changed is not theirs.
  void ForgetChanges();
  // The server has taken what BeginLogin gathered.
  void LoginTaken();
  // Nothing that was sent will be answered any more.
  void ConnectionLost();
  // What changed since BeginLogin, to be made again in the tree that the login brings.
  JsonObject ChangedSinceLogin();

 private:
  JsonObject TakePending();
  void Taken(int number);

  framework::FlexData ServerSyncDiffData;  // what changed since the last sending
  int64_t sentChangeId = 0;
  JsonObject LocalSyncDiffData;  // gathered offline
  std::deque<std::pair<int, JsonObject>> unanswered;
  int lastSent = 0;
  mutable bool inSave = false;  // the last save holds something unanswered
  bool loginOpen = false;
  JsonObject sinceLogin;
};

}  // namespace server_client::QuarnServer
