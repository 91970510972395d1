// The inventory of palace items from chests, and the panel in which an item is upgraded.
#pragma once

#include <map>

#include "palace/PalaceConfig.h"
#include "platform/Json.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace palace {

// Items, prices and upgrades are the server's (GachaService); nothing changes here before it has answered.
class PalaceInventoryView : public Component {
 public:
  struct ItemView {
    int itemId = 0;            // in GachaService's data
    Ref<Node> owned, missing;  // one of both is shown
    Ref<Button> button;
    Ref<Image> image;
    Ref<Label> levelLabel;
    std::vector<Picture> levels;  // from its first level on; the last one also for all above
  };
  std::vector<ItemView> items;

  Ref<Node> page;
  Ref<Button> openButton, closeButton;

  struct Level {
    Ref<Image> image;
    Ref<Label> text;
    std::vector<Ref<Node>> stars;
  };
  struct Panel {
    Ref<Node> node;
    Ref<Label> title, rarity, cards, price, upgradeLabel, status;
    std::map<std::string, Ref<Node>, std::less<>> grounds;  // by rarity
    Level current, next;
    Ref<ProgressBar> slider;
    Ref<Node> currency;
    Ref<Button> upgrade, close;
  } panel;

  void OnCreate() override;
  void Open();

 private:
  struct Quote {
    int cards = 0, coins = 0, fromLevel = 0;
  };
  void Changed();
  void Show(int itemId);
  void OpenPanel();
  void RefreshQuote();
  void ShowQuote(const JsonObject& quote, int cards);
  void ShowPrice();
  void ShowMaxLevel(int cards);
  void ShowLevel(const Level& place, int level);
  void Upgrade();
  void HandleShortage(int coins, bool hidesPanel);
  void Fail(const std::string& code);
  void SetBusy(bool on);

  int selected = 0;
  int64_t revision = -1;  // of the state that is shown
  int64_t asked = 0;      // counts the requests for a price: only the latest answer is shown
  std::optional<Quote> quote;
  bool busy = false;
};

// The page with "ItemInfoAndUpgradePanel" under the same canvas.
PalaceInventoryView& PalaceInventoryLayout(Node& screen);

}  // namespace palace
