// What the game's makers announce: one message a run of the app, with a picture from the web.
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

// One of several that are prepared on the server, each with its own time.
struct AnnouncementV2Item {
  std::string Name;
  bool IsActive = false;
  int Priority = 0;
  std::string StartTime, EndTime;
  AnnouncementData Data;

  bool IsLive(DateTime nowUtc, std::string& reason) const;  // the reason why not
};

namespace AnnouncementV2Catalog {

constexpr size_t MaxItems = 32;
std::vector<std::string> ParseNames(std::string_view raw);
std::optional<AnnouncementV2Item> ReadItem(const server_client::Entity& entity);
// The live one with the highest priority, of equals the first. `report` hears of those that are not live.
const AnnouncementV2Item* Select(const std::vector<std::optional<AnnouncementV2Item>>& items, DateTime nowUtc,
                                 const std::function<void(const std::string&)>& report = {});

}  // namespace AnnouncementV2Catalog

namespace AnnouncementManager {

// Loads it once; everybody who asks meanwhile is called when that has ended, whatever came of it.
void PreloadAnnouncement(Callback<> onComplete = {});
bool IsPreloaded();
const std::optional<AnnouncementData>& CachedData();
const Picture& CachedSprite();

}  // namespace AnnouncementManager
}  // namespace shell
