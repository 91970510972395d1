// What the app still knows when it starts without a server: the player's data with every change that the
// server may not have yet, and the entities of the last login.
#include <fmt/format.h>

#include "framework/store/QuarnPrefs.h"
#include "framework/util/Util.h"
#include "platform/Log.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"
#include "platform/time/Clock.h"
#include "server_client/core/Client.h"
#include "server_client/core/Fields.h"

namespace server_client {
namespace {

constexpr const char* kSaveKey = "_____qsd______";
constexpr const char* kInitKey = "_____qid______";

Json TextOrNull(const std::string& text) { return text.empty() ? Json() : Json(text); }

// Turning trees into text and writing files is the writer's work, not the main thread's.
std::function<void()> Write(const char* key, JsonObject object) {
  return [key, object = std::make_shared<const JsonObject>(std::move(object))] {
    QuarnPrefs::SetBytes(key, AsBytes(WriteJson(*object)));
  };
}

std::optional<JsonObject> ReadObject(const std::optional<Bytes>& bytes, const char* what) {
  if (!bytes) return std::nullopt;
  std::optional<Json> json = ParseJson(AsText(*bytes));
  if (json && json->is_object()) return std::move(json->get_object());
  Log::Error(fmt::format("The {} can't be read.", what));
  return std::nullopt;
}

JsonObject ObjectIn(const JsonObject& object, std::string_view key) {
  const JsonObject* member = FilledObject(object, key);
  return member ? *member : JsonObject();
}

}  // namespace

JsonObject Client::MakeSaveData() {
  FDQuarnIdsVersions[identity]["Version"].SetFloat(static_cast<float>(state->version));
  JsonObject save{{"SaveId", Util::NewGuid()},
                  {"DateTime", Clock::UtcNow().General()},
                  {"SaveNumberId", SaveNumberId},
                  {"AccountId", TextOrNull(state->accountId)},
                  {"UniqueId", TextOrNull(state->uniqueId)},
                  {"Nickname", TextOrNull(state->nickname)},
                  {"Avatar", WriteJson(state->avatar.ToJObject())},
                  {"Versions", FDQuarnIdsVersions.ToJObject()},
                  {"FlexData.Profile", state->Profile().FlexData.ToJObject()},
                  {"FlexData.Client", state->Client().FlexData.ToJObject()},
                  {"LocalChangesFlexData.Profile", state->Profile().LocalChanges()},
                  {"LocalChangesFlexData.Client", state->Client().LocalChanges()},
                  {"LastVersionAvailable", state->lastVersionAvailable}};
  for (auto& part : registrations.saved) save[part.key] = part.write();
  return save;
}

void Client::WriteSaveData(JsonObject save) {
  SaveData_needForSave = false;
  writer.TaskQueue(Write(kSaveKey, std::move(save)));
}

void Client::LoadSaveData() {
  std::optional<JsonObject> save = ReadObject(QuarnPrefs::GetBytes(kSaveKey), "saved player data");
  if (!save) return;
  state->accountId = TextIn(*save, "AccountId");
  state->uniqueId = TextIn(*save, "UniqueId");
  state->nickname = TextIn(*save, "Nickname");
  state->avatar = FlexData::Parse(TextIn(*save, "Avatar"));
  SaveNumberId = Int32Of(Find(*save, "SaveNumberId"));
  FDQuarnIdsVersions = FlexData::Parse(Find(*save, "Versions"));
  for (auto& domain : state->domains) {
    JsonObject data = ObjectIn(*save, "FlexData." + domain->DomainName);
    JsonObject changes = ObjectIn(*save, "LocalChangesFlexData." + domain->DomainName);
    domain =
        std::make_unique<QuarnServer::DomainFlexData>(domain->DomainName, Util::CombineJson(data, changes));
    domain->SetLocalChanges(std::move(changes));
  }
  for (auto& part : registrations.saved) {
    const Json* value = Find(*save, part.key);
    part.read(value ? *value : Json());
  }
}

void Client::WriteInitData(JsonArray entities) {
  writer.TaskQueue(Write(kInitKey, {{"AccountId", TextOrNull(state->accountId)},
                                    {"ServerTime", QuarnServer::ServerTime_utc().Iso()},
                                    {"SDKVersion", QuarnServer::SdkVersion},
                                    {"SDKNumber", QuarnServer::SdkNumber},
                                    {"Entities", std::move(entities)}}));
}

void Client::LoadInitData() {
  std::optional<Bytes> bytes = QuarnPrefs::GetBytes(kInitKey);
  if (!bytes) {
    // The packaged data of a first start, in the store's own form.
    if (std::optional<std::string> file = Files::Read(Folders::Assets() / "QuarnOfflineData"))
      bytes = QuarnPrefs::Decode(AsBytes(*file));
  }
  if (std::optional<JsonObject> init = ReadObject(bytes, "saved game data"))
    state->entityes = ParseList<Entity>(NeedArray(*init, "Entities"));
}

}  // namespace server_client
