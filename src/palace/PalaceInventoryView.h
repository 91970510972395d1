// The furniture that the player has won, and the panel in which a piece is upgraded.
#pragma once

#include "palace/PalaceConfig.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace palace {

class PalaceInventoryView : public Component {
 public:
  struct ItemView {
    int itemId = 0;
    Ref<Image> image;
    Ref<Node> badge;
    Ref<Label> levelLabel;
    std::vector<Picture> levels;  // the first for the level that it starts with
    Ref<Node> missing;            // beyond the Part: stands here while the player has none
  };
  std::vector<ItemView> items;

  Ref<Node> page;  // beyond the Part: opens and closes like a popup
  Ref<Button> closeButton;
};

// The page with "ItemInfoAndUpgradePanel" under the same canvas.
PalaceInventoryView& PalaceInventoryLayout(Node& screen);

}  // namespace palace
