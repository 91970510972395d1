#include "social/ChatShadowBan.h"

#include <charconv>

#include "framework/util/Util.h"
#include "platform/device/Preferences.h"
#include "platform/objects/Global.h"
#include "platform/text/Utf.h"
#include "platform/time/Clock.h"
#include "server_client/core/QuarnServer.h"

namespace social::ChatShadowBan {
namespace {

constexpr const char* kStore = "Chat_ShadowMessages_v1";
constexpr size_t kMost = 40;
constexpr int64_t kKeepFor = 24 * 60 * 60 * 1000;  // milliseconds

Global<std::optional<JsonObject>> store;

int64_t Now() { return static_cast<int64_t>(Clock::UtcNow().UnixSeconds() * 1000); }

int64_t SentAt(const Json& entry) { return static_cast<int64_t>(NumberOf(Find(entry, "t"))); }

void Prune(JsonObject& rooms) {
  JsonObject kept;
  for (auto& [key, room] : rooms) {
    JsonArray entries;
    if (room.is_array())
      for (const Json& entry : room.get_array())
        if (SentAt(entry) >= Now() - kKeepFor) entries.push_back(entry);
    if (!entries.empty()) kept[key] = std::move(entries);
  }
  rooms = std::move(kept);
}

JsonObject& Rooms() {
  if (!*store) {
    *store = ParseJsonObject(Preferences::GetText(kStore, "{}"));
    Prune(**store);
  }
  return **store;
}

void Store() {
  Prune(Rooms());
  Preferences::SetText(kStore, WriteJson(Rooms()));
  Preferences::Save();
}

std::string KeyOf(std::string_view roomKey) { return QuarnServer::AccountId() + "|" + std::string(roomKey); }

}  // namespace

bool IsActive() {
  std::string text = QuarnServer::ClientFlexData()["limitation"]["shadowUntil"].asString();
  int64_t until = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), until);
  if (error != std::errc() || end != text.data() + text.size()) return false;
  DateTime now = QuarnServer::ServerTime_utc();
  if (now < DateTime::Of(2000, 1, 1)) now = Clock::UtcNow();
  return until > 0 && now.UnixSeconds() < static_cast<double>(until);
}

Entry Remember(std::string_view roomKey, std::string_view type, std::string_view body) {
  std::string id = LowerAscii(Util::NewGuid());
  std::erase(id, '-');
  Entry entry{"shadow_" + id, std::string(type), std::string(body), Clock::UtcNow()};
  if (roomKey.empty()) return entry;
  Json& room = Rooms()[KeyOf(roomKey)];
  if (!room.is_array()) room = JsonArray();
  JsonArray& entries = room.get_array();
  entries.push_back({{"id", entry.Id}, {"type", type}, {"body", body}, {"t", Now()}});
  while (entries.size() > kMost) entries.erase(entries.begin());
  Store();
  return entry;
}

std::vector<Entry> Get(std::string_view roomKey) {
  std::vector<Entry> entries;
  const Json* room = roomKey.empty() ? nullptr : Find(Rooms(), KeyOf(roomKey));
  if (!room || !room->is_array()) return entries;
  for (const Json& entry : room->get_array())
    entries.push_back({TextOf(Find(entry, "id")), TextOf(Find(entry, "type")), TextOf(Find(entry, "body")),
                       DateTime::FromUnixSeconds(static_cast<double>(SentAt(entry)) / 1000)});
  return entries;
}

void Forget(std::string_view roomKey, std::string_view id) {
  Json& room = Rooms()[KeyOf(roomKey)];
  if (!room.is_array()) return;
  JsonArray& entries = room.get_array();
  auto entry =
      std::ranges::find_if(entries, [&](const Json& other) { return TextOf(Find(other, "id")) == id; });
  if (entry != entries.end()) entries.erase(entry);
  Store();
}

Routine WaitForActivation(double timeout, Callback<bool> done) {
  for (double end = Clock::UnscaledTime() + timeout; !IsActive() && Clock::UnscaledTime() < end;)
    co_await RealSeconds(0.1);
  done(IsActive());
}

}  // namespace social::ChatShadowBan
