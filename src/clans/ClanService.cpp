#include "clans/ClanService.h"

#include <fmt/format.h>
#include <openssl/evp.h>

#include "clans/ClanAccessClient.h"
#include "framework/util/Numbers.h"
#include "framework/util/Util.h"
#include "platform/device/Preferences.h"
#include "platform/objects/Global.h"
#include "platform/text/TextBlock.h"
#include "platform/text/Utf.h"
#include "server_client/core/QuarnServer.h"

namespace clans {

namespace {

// A lost session destroys the menu's scene and this service. The next service takes over messages that were
// still on their way.
struct Drafts {
  std::string account, clan;
  std::vector<ClanMessage> messages;
};
Global<Drafts> leftDrafts;

}  // namespace

ClanService::ClanService(std::unique_ptr<IClanGateway> newGateway,
                         std::unique_ptr<IClanReadStore> newReadStore)
    : gateway(std::move(newGateway)), readStore(std::move(newReadStore)) {
  gateway->StateChanged.Add(Bind(this, [this] { Synchronize(); }));
  gateway->MessageAdded.Add(Bind(this, [this](const ClanMessage& message) { Received(message); }));
  gateway->MessageEdited.Add(Bind(this, [this](const ClanMessage& message) { Edited(message); }));
  gateway->MessageRemoved.Add(Bind(this, [this](const std::string& id) { Removed(id); }));
  gateway->Typing.Add(
      Bind(this, [this](const std::string& id, const std::string& name) { IsTyping(id, name); }));
  Synchronize();
}

ClanService::~ClanService() {
  for (ClanMessage& draft : outgoing) draft.Delivery = ClanDelivery::Unknown;
  *leftDrafts = {accountId, clanId, std::move(outgoing)};
  Expire();
  session.Cancel();
}

ClanRole ClanService::Role() const {
  const ClanMember* me = snapshot.FindMember(accountId);
  return me ? me->Role : ClanRole::Exited;
}

bool ClanService::CanChat() const {
  return ClanAccessClient::Allowed() && online && snapshot.Clan && ClanPermissions::CanChat(Role());
}

int ClanService::UnreadCount() const {
  return static_cast<int>(std::ranges::count_if(messages.Items(), [&](const ClanMessage& message) {
    return message.SenderId != accountId && !message.System && message.ServerTime.ticks > readTicks;
  }));
}

std::string ClanService::TypingText() const {
  std::string names;
  for (auto& [name, until] : typing) names += (names.empty() ? "" : "، ") + IsolateName(name);
  return names;
}

bool ClanService::Fail(std::string text) {
  if (std::exchange(notice, "") == text) Changed();  // so that the same notice is shown again
  notice = std::move(text);
  Changed();
  return false;
}

// --- Reading the server's state

void ClanService::Synchronize() {
  if (gateway->AccountId() != accountId || gateway->Online() != online)
    ChangeAccount(gateway->AccountId(), gateway->Online());
  if (online) {
    ClanSnapshot captured = gateway->Capture();
    std::string id = captured.Clan ? captured.Clan->Id : "";
    if (id != clanId) ChangeClan(id);
    if (captured.Clan && snapshot.Clan && snapshot.Clan->Id == id) {  // known only from the details
      captured.Clan->Capacity = snapshot.Clan->Capacity;
      captured.Blocked = std::move(snapshot.Blocked);
    }
    snapshot = std::move(captured);
    std::set<std::string_view> ids;
    for (const ClanMessage& message : snapshot.Messages) {
      ids.insert(message.Id);
      messages.Upsert(message);
      ResolveDraft(message);
    }
    messages.RemoveIf(
        [&](const ClanMessage& message) { return !message.IsShadow() && !ids.contains(message.Id); });
    RestoreShadows();
    if (visible) MarkRead(false);
  }
  Changed();
}

void ClanService::ChangeAccount(const std::string& newAccount, bool isOnline) {
  ++sessionVersion;  // before Cancel: it resumes the operations of the old session
  busy = false;
  std::exchange(session, Cancellation()).Cancel();
  for (ClanMessage& draft : outgoing) draft.Delivery = ClanDelivery::Unknown;
  if (newAccount != accountId) {
    ChangeClan("");
    snapshot = {};
    searchResults.clear();
    nextSend = nextTyping = {};
  }
  accountId = newAccount;
  online = isOnline;
  notice = online ? "" : "برای انجام عملیات، دوباره به سرور متصل شوید.";
}

void ClanService::ChangeClan(const std::string& newClan) {
  clanId = newClan;
  ++clanVersion;
  messages.Clear();
  outgoing.clear();
  if (!clanId.empty() && leftDrafts->account == accountId && leftDrafts->clan == clanId)
    outgoing = std::exchange(*leftDrafts, {}).messages;
  typing.clear();
  preview.reset();
  readTicks = clanId.empty() ? 0 : readStore->Load(accountId, clanId);
}

void ClanService::MarkRead(bool emit) {
  if (!snapshot.Clan || messages.Items().empty()) return;
  int64_t newest = std::ranges::max_element(messages.Items(), {}, &ClanMessage::ServerTime)->ServerTime.ticks;
  if (readTicks < newest) {
    readTicks = newest;
    readStore->Save(accountId, clanId, newest);
  }
  if (emit) Changed();
}

void ClanService::SetVisible(bool value) {
  if (std::exchange(visible, value) == value) return;
  if (visible) MarkRead(false);
  Changed();
}

void ClanService::Tick(DateTime now) {
  if (auto* feed = dynamic_cast<IClanGiftFeed*>(gateway.get()); feed && now >= nextGiftPoll) {
    nextGiftPoll = now + TimeSpan::FromSeconds(1);
    std::string data = feed->GoldenPassGiftData();
    if (std::exchange(lastGiftData, data) != data) Synchronize();
  }
  bool changed = std::erase_if(typing, [&](auto& entry) { return entry.second <= now; }) > 0;
  if (TendDrafts(now) || changed) Changed();
}

// --- The time of the newest message that was read

namespace {

std::string KeyOf(const std::string& accountId, const std::string& clanId) {
  std::string text = fmt::format("{}:{}{}", Utf16Length(accountId), accountId, clanId);
  Bytes digest(EVP_MAX_MD_SIZE);
  unsigned size = 0;
  EVP_Digest(text.data(), text.size(), digest.data(), &size, EVP_sha256(), nullptr);
  digest.resize(size);
  return "Dovi.Clan.Read." + UpperAscii(Util::BytesToHex(digest));
}

}  // namespace

// Earlier versions kept the phone's time. Where that was ahead, no new message would count.
int64_t PreferenceClanReadStore::Load(const std::string& accountId, const std::string& clanId) const {
  int64_t read = ParseLong(Preferences::GetText(KeyOf(accountId, clanId))).value_or(0);
  return std::min(read, server_client::QuarnServer::ServerTime_utc().ticks);
}

void PreferenceClanReadStore::Save(const std::string& accountId, const std::string& clanId, int64_t ticks) {
  Preferences::SetText(KeyOf(accountId, clanId), std::to_string(ticks));
}

}  // namespace clans
