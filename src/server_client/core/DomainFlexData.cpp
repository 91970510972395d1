#include "server_client/core/DomainFlexData.h"

#include "framework/util/Util.h"
#include "server_client/core/Client.h"

namespace server_client::QuarnServer {

DomainFlexData::DomainFlexData(std::string name, const JsonObject& data) : DomainName(std::move(name)) {
  FlexData = framework::FlexData::Pars(data, ServerSyncDiffData);
}

bool DomainFlexData::HasChanges() const { return ServerSyncDiffData.ChangeId() != sentChangeId; }

JsonObject DomainFlexData::TakePending() {
  JsonObject diff = ServerSyncDiffData.ToJObject();
  ServerSyncDiffData.Clear();
  sentChangeId = ServerSyncDiffData.ChangeId();
  if (loginOpen) Util::CombineJson(sinceLogin, diff);
  return diff;
}

void DomainFlexData::Update(Callback<> action) {
  JsonObject diff = TakePending();
  if (!diff.empty()) MarkForSave();
  if (!IsOnline()) {
    Util::CombineJson(LocalSyncDiffData, diff);
    return;
  }
  int number = ++lastSent;
  JsonObject input{{"DomainName", DomainName}, {"Diff", diff}};
  if (!diff.empty()) unanswered.emplace_back(number, std::move(diff));
  Callback<const ResponseClass&> taken = Bind(this, [this, number](const ResponseClass& response) {
    if (response.Success) Taken(number);
  });
  // The next login brings another domain: whoever waits for this one then reads that.
  auto answered = [taken, action](const ResponseClass& response) {
    taken(response);
    action();
  };
  Request("FlexData.Update", std::move(input), Bind(state, answered), kShortPatience, taken);
}

// The server has taken what came before it, too: an older change whose answer got lost must not overwrite
// this one. Nor may a save that still holds them bring them back one day.
void DomainFlexData::Taken(int number) {
  if (std::erase_if(unanswered, [&](auto& sent) { return sent.first <= number; }) && inSave) MarkForSave();
}

JsonObject DomainFlexData::LocalChanges() const {
  JsonObject all = LocalSyncDiffData;
  for (auto& [number, diff] : unanswered) Util::CombineJson(all, diff);
  inSave = !unanswered.empty();
  return Util::CombineJson(all, ServerSyncDiffData.ToJObject());
}

void DomainFlexData::BeginLogin() {
  JsonObject diff = TakePending();
  Util::CombineJson(LocalSyncDiffData, diff);
  sinceLogin.clear();  // of a login that never ended
  loginOpen = true;
}

void DomainFlexData::ForgetChanges() {
  TakePending();
  unanswered.clear();
  LocalSyncDiffData.clear();
  sinceLogin.clear();
}

void DomainFlexData::LoginTaken() { LocalSyncDiffData = sinceLogin; }

void DomainFlexData::ConnectionLost() {
  for (auto& [number, diff] : unanswered) Util::CombineJson(LocalSyncDiffData, diff);
  unanswered.clear();
}

JsonObject DomainFlexData::ChangedSinceLogin() {
  TakePending();
  return sinceLogin;
}

}  // namespace server_client::QuarnServer
