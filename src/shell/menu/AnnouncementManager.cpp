#include "shell/menu/AnnouncementManager.h"

#include <fmt/format.h>

#include "economy/SpecialOfferManager.h"
#include "platform/Log.h"
#include "platform/motion/Tween.h"
#include "platform/objects/Frame.h"
#include "platform/objects/Global.h"
#include "platform/text/Utf.h"
#include "ui_kit/Links.h"

namespace shell {
namespace {

using economy::SpecialOfferCampaign;
using server_client::Entity;
using server_client::EntityRef;
using server_client::Property;
using server_client::QuarnServer::EntityManager::GetEntity;
using server_client::QuarnServer::EntityManager::RefreshList;

constexpr char kCatalog[] = "AnnouncementsV2";  // its own name, and the group of its items
constexpr float kPatience = 90;

bool Flag(const Entity& entity, const char* name) {
  auto flag = entity[name].TryBool();
  if (!flag) throw std::runtime_error(fmt::format("{} is neither True nor False", name));
  return *flag;
}
bool OptionalFlag(const Entity& entity, const char* name) {
  return entity.HasProperty(name) && Flag(entity, name);
}
int32_t OptionalNumber(const Entity& entity, const char* name) {
  if (IsBlank(entity[name].AsString())) return 0;
  auto number = entity[name].TryInt();
  if (!number) throw std::runtime_error(fmt::format("{} is no number", name));
  return *number;
}

// The Persian one, where there are several. In the catalogue a text that only looks like them stays as it is.
std::string Text(const Entity& entity, const char* name) {
  const std::string& raw = entity[name].AsString();
  if (!Trim(raw).starts_with('{')) return raw;
  auto json = ParseJson(raw);
  if (json && json->is_object()) return TextOf(Find(json->get_object(), "Fa"));
  if (entity.group == kCatalog) return raw;
  Log::Error(fmt::format("[AnnouncementManager] Invalid LString in {}: it is no JSON object", name));
  return "";
}
std::string Trimmed(const Entity& entity, const char* name) {
  return std::string(Trim(entity[name].AsString()));
}

AnnouncementData ReadData(const Entity& entity) {
  return {.isActive = Flag(entity, "isPanelActive"),
          .title = Text(entity, "windowTitle"),
          .subtitle = Text(entity, "Title"),
          .message = Text(entity, "Desc"),
          .imageUrl = Trimmed(entity, "Image"),
          .isButtonActive = OptionalFlag(entity, "isButtonActive"),
          .buttonText = Text(entity, "btnText"),
          .buttonUrl = Trimmed(entity, "btnUrl"),
          .buttonColor = Trimmed(entity, "btnColor")};
}

struct State {
  std::optional<AnnouncementData> data;
  Picture sprite;
  bool isPreloaded = false;
  bool isLoading = false;
  int loadId = 0;  // what belongs to an older load changes nothing
  std::vector<Callback<>> waiting;
};
Global<State> state;

}  // namespace

// --- The catalogue

bool AnnouncementV2Item::IsLive(DateTime nowUtc, std::string& reason) const {
  if (!IsActive) return reason = "isPanelActive is false", false;
  if (IsBlank(Data.imageUrl)) return reason = "Image is empty", false;
  DateTime time;
  if (!IsBlank(StartTime)) {
    if (!SpecialOfferCampaign::TryUtc(StartTime, time))
      return reason = fmt::format("Invalid StartTime: [{}]", StartTime), false;
    if (nowUtc < time) return reason = "Not started; StartTime=" + time.Iso(), false;
  }
  if (IsBlank(EndTime)) return true;
  if (!SpecialOfferCampaign::TryUtc(EndTime, time))
    return reason = fmt::format("Invalid EndTime: [{}]", EndTime), false;
  if (nowUtc >= time) return reason = "EndTime reached: " + time.Iso(), false;
  return true;
}

namespace AnnouncementV2Catalog {

std::vector<std::string> ParseNames(std::string_view raw) {
  std::vector<std::string> names;
  while (!raw.empty() && names.size() < MaxItems) {
    size_t end = std::min(raw.find_first_of(",;\r\n"), raw.size());
    std::string name(Trim(raw.substr(0, end)));
    if (!name.empty() && std::ranges::find(names, name) == names.end()) names.push_back(std::move(name));
    raw.remove_prefix(std::min(end + 1, raw.size()));
  }
  return names;
}

std::optional<AnnouncementV2Item> ReadItem(const Entity& entity) {
  if (!entity.HasProperty("isPanelActive")) return std::nullopt;
  try {
    AnnouncementData data = ReadData(entity);
    return AnnouncementV2Item{.Name = entity.name,
                              .IsActive = data.isActive,
                              .Priority = OptionalNumber(entity, "Priority"),
                              .StartTime = entity["StartTime"].AsString(),
                              .EndTime = entity["EndTime"].AsString(),
                              .Data = data};
  } catch (const std::exception& error) {
    Log::Error(fmt::format("[AnnouncementsV2] Invalid announcement {}: {}", entity.name, error.what()));
    return std::nullopt;
  }
}

const AnnouncementV2Item* Select(const std::vector<std::optional<AnnouncementV2Item>>& items, DateTime nowUtc,
                                 const std::function<void(const std::string&)>& report) {
  const AnnouncementV2Item* best = nullptr;
  for (auto& item : items) {
    if (!item) continue;
    std::string reason;
    if (item->IsLive(nowUtc, reason)) {
      if (!best || item->Priority > best->Priority) best = &*item;
    } else if (report) {
      report(fmt::format("{}: {}; serverUTC={}", item->Name, reason, nowUtc.Iso()));
    }
  }
  return best;
}

}  // namespace AnnouncementV2Catalog

// --- Loading

namespace AnnouncementManager {
namespace {

using Found = std::function<void(std::optional<AnnouncementData>)>;

// Servers without a catalogue have a single announcement.
void FetchLegacy(const Found& found) {
  EntityRef entity = GetEntity("Announcement", "Manager");
  if (!entity) {
    Log::Warning("[AnnouncementManager] Announcement Entity not found.");
    return found(std::nullopt);
  }
  entity->Update(Bind(state, [entity, found] {
    try {
      found(ReadData(*entity));
    } catch (const std::exception& error) {
      Log::Error(std::string("[AnnouncementManager] Error reading Properties: ") + error.what());
      found(std::nullopt);
    }
  }));
}

std::vector<std::string> ListedItems(const Entity& catalog) {
  if (!catalog["isPanelActive"].AsBool()) return {};
  return AnnouncementV2Catalog::ParseNames(catalog["AnnouncementEntities"].AsString());
}

void FetchConfiguration(const Found& found) {
  auto loaded = [found](const Entity& catalog, const std::vector<EntityRef>& entities) {
    // Without an answer for one of them nothing is decided yet: the menu asks again.
    bool isLost = catalog.isUnanswered ||
                  std::ranges::any_of(entities, [](auto& entity) { return entity->isUnanswered; });
    if (!catalog.HasProperty("isPanelActive")) return isLost ? found(std::nullopt) : FetchLegacy(found);
    if (!catalog["isPanelActive"].TryBool())
      Log::Error("[AnnouncementsV2] Invalid catalog: isPanelActive is neither True nor False");
    std::vector<std::optional<AnnouncementV2Item>> items;
    for (auto& entity : entities) items.push_back(AnnouncementV2Catalog::ReadItem(*entity));
    auto* best = AnnouncementV2Catalog::Select(items, economy::SpecialOfferManager::ServerUtcNow());
    if (!best && isLost) return found(std::nullopt);
    found(best ? best->Data : AnnouncementData{});
  };
  RefreshList(kCatalog, "Manager", kCatalog, ListedItems, Bind(state, loaded));
}

bool IsCurrent(int load) { return state->isLoading && load == state->loadId; }

void Complete() {
  state->isLoading = false;
  state->isPreloaded = state->data && (!state->data->isActive || state->sprite);
  for (auto& callback : std::exchange(state->waiting, {})) callback();
}

}  // namespace

bool IsPreloaded() { return state->isPreloaded; }
const std::optional<AnnouncementData>& CachedData() { return state->data; }
const Picture& CachedSprite() { return state->sprite; }

void PreloadAnnouncement(Callback<> onComplete) {
  if (state->isPreloaded) return onComplete();
  state->waiting.push_back(std::move(onComplete));
  if (std::exchange(state->isLoading, true)) return;
  int load = ++state->loadId;
  Tween(Scenes::Kept()).Delay(kPatience).Unscaled().Then([load] {
    if (!IsCurrent(load)) return;
    ++state->loadId;
    Complete();
  });
  FetchConfiguration([load](std::optional<AnnouncementData> data) {
    if (!IsCurrent(load)) return;
    state->data = std::move(data);
    if (!state->data || !state->data->isActive || IsBlank(state->data->imageUrl)) return Complete();
    DownloadPicture(state->data->imageUrl, Bind(state, [load](const Picture& picture) {
                      if (!IsCurrent(load)) return;
                      if (picture) state->sprite = picture;
                      Complete();
                    }));
  });
}

}  // namespace AnnouncementManager
}  // namespace shell
