#include "profile/FreeCompetitionConfig.h"

#include "platform/Json.h"
#include "platform/Log.h"
#include "platform/objects/Global.h"
#include "platform/text/Utf.h"
#include "server_client/core/Entity.h"

namespace profile {
namespace {

struct State {
  std::optional<FreeCompetitionConfig> cached;
  std::vector<Callback<const FreeCompetitionConfig*>> waiting;
  bool isLoading = false;
};
Global<State> state;

// "#12345" and "12345", in letters of any case.
std::string NormalizeId(std::string_view id) {
  id = Trim(id);
  id.remove_prefix(std::min(id.find_first_not_of('#'), id.size()));
  return LowerAscii(Trim(id));
}

std::set<std::string> ReadUsers(std::string text) {
  for (size_t at; (at = text.find("،")) != std::string::npos;)
    text.replace(at, std::string_view("،").size(), ",");
  std::set<std::string> users;
  for (size_t begin = 0; begin < text.size();) {
    size_t end = std::min(text.find_first_of(", \n\r", begin), text.size());
    if (std::string id = NormalizeId(text.substr(begin, end - begin)); !id.empty()) users.insert(id);
    begin = end + 1;
  }
  return users;
}

// Plain, or {"Fa": "..."}.
void ReadText(const Entity& entity, const char* name, std::string& text) {
  const std::string& value = entity[name].AsString();
  if (IsBlank(value)) return;
  if (!Trim(value).starts_with('{')) {
    text = value;
    return;
  }
  auto texts = ParseJson(value);
  if (!texts) Log::Error(std::string("[FreeCompetitionConfig] Invalid LString in ") + name + ": no JSON");
  text = texts ? TextOf(Find(*texts, "Fa")) : "";
}

FreeCompetitionConfig Read(const Entity& entity) {
  FreeCompetitionConfig config;
  config.isActive = entity["isActive"].AsBoolDef(config.isActive);
  config.requiredLevel = entity["requiredLevel"].AsIntDef(config.requiredLevel);
  ReadText(entity, "lockedTitle", config.lockedTitle);
  ReadText(entity, "lockedMessage", config.lockedMessage);
  ReadText(entity, "disabledTitle", config.disabledTitle);
  ReadText(entity, "disabledMessage", config.disabledMessage);
  config.allowedUsers = ReadUsers(entity["allowedUsers"].AsString());
  return config;
}

void Complete() {
  state->isLoading = false;
  for (auto& callback : std::exchange(state->waiting, {}))
    callback(state->cached ? &*state->cached : nullptr);
}

}  // namespace

bool FreeCompetitionConfig::IsAllowedUser(std::string_view uniqueId) const {
  return allowedUsers.contains(NormalizeId(uniqueId));
}

const std::optional<FreeCompetitionConfig>& FreeCompetitionConfig::Cached() { return state->cached; }

void FreeCompetitionConfig::Fetch(Callback<const FreeCompetitionConfig*> onLoaded) {
  if (onLoaded) state->waiting.push_back(std::move(onLoaded));
  if (std::exchange(state->isLoading, true)) return;
  EntityRef entity = QuarnServer::EntityManager::GetEntity("FreeCompetition", "Manager");
  if (!entity) return Complete();
  entity->Update(Bind(state, [entity] {
    state->cached = Read(*entity);
    Complete();
  }));
}

}  // namespace profile
