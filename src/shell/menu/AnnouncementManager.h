// Loads the announcement of the game's makers: at most one for each run of the app, with a downloaded
// picture.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/draw/Picture.h"
#include "platform/objects/Callback.h"
#include "platform/time/DateTime.h"
#include "server_client/core/Entity.h"

namespace shell {

struct AnnouncementData {
  bool isActive = false;
  std::string title, subtitle, message;
  std::string imageUrl;
  bool isButtonActive = false;
  std::string buttonText, buttonUrl;
  std::string buttonColor;  // "#33AA33" or a colour's name
};

// One entry of the server's catalogue, which is shown between its start and end time.
struct AnnouncementV2Item {
  std::string Name;
  bool IsActive = false;
  int Priority = 0;
  std::string StartTime, EndTime;
  AnnouncementData Data;

  bool IsLive(DateTime nowUtc, std::string& reason) const;  // sets the reason where it isn't
};

namespace AnnouncementV2Catalog {

constexpr size_t MaxItems = 32;
std::vector<std::string> ParseNames(std::string_view raw);
std::optional<AnnouncementV2Item> ReadItem(const server_client::Entity& entity);
// The live one with the highest priority; the first of equals. `report` gets the reason for each other one.
const AnnouncementV2Item* Select(const std::vector<std::optional<AnnouncementV2Item>>& items, DateTime nowUtc,
                                 const std::function<void(const std::string&)>& report = {});

}  // namespace AnnouncementV2Catalog

namespace AnnouncementManager {

// Loads it once. `onComplete` is always called, also after a failure; calls during a load share it.
void PreloadAnnouncement(Callback<> onComplete = {});
bool IsPreloaded();
const std::optional<AnnouncementData>& CachedData();
const Picture& CachedSprite();

}  // namespace AnnouncementManager
}  // namespace shell
