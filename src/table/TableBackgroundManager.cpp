#include "table/TableBackgroundManager.h"

#include "card_core/rules/DoviMatchConfig.h"
#include "match/Surroundings.h"
#include "match/TableConfig.h"
#include "platform/device/Preferences.h"

namespace table {
namespace {

struct TableVisualMapping {
  std::string_view modeName, picture;
};
constexpr TableVisualMapping kAvailableTableVisuals[] = {
    {"Table_2", "Blue"}, {"Table_2_v2", "Blue"}, {"Table_3", "Ruby"}, {"Table_4", "Night"},
    {"Tarneeb", "Blue"}, {"Shelem", "Carpet"},   {"Coup", "Ruby"},    {"Treasure", "Garden"},
    {"Upside", "Night"}, {"Thunder", "Night"},   {"Zodar", "Ruby"}};
constexpr std::string_view kDefault = "Felt";

}  // namespace

std::string TableBackgroundManager::ChosenMode() {
  if (!Tutorials->PendingMode.empty()) return Tutorials->PendingMode;
  if (IsFriendlyMatch()) return "Friendly";  // whatever each of the friends has played before
  return CurrentTable->CurrentMode ? CurrentTable->CurrentMode->modeName
                                   : Preferences::GetText(DoviMatchConfig::ActiveModePrefKey);
}

Picture TableBackgroundManager::Of(std::string_view mode) {
  if (const auto& table = CurrentTable->CurrentMode;
      table && table->modeName == mode && !table->tableBackgroundSprite.empty())
    return Picture::Load(table->tableBackgroundSprite);
  auto found = std::find_if(std::begin(kAvailableTableVisuals), std::end(kAvailableTableVisuals),
                            [&](auto& visual) { return visual.modeName == mode; });
  std::string_view picture = found == std::end(kAvailableTableVisuals) ? kDefault : found->picture;
  return Picture::Load("Pictures/Table/" + std::string(picture));
}

void TableBackgroundManager::OnResize() {
  constexpr Vec2 kPicture{1080, 1920};
  constexpr Vec2 kRim{36, 24};  // so much lies beside the screen, also while the table shakes
  Vec2 room = node.RectSize() + kRim * 2;
  tableBackgroundImage->node.SetSize(kPicture * std::max(room.x / kPicture.x, room.y / kPicture.y));
}

}  // namespace table
