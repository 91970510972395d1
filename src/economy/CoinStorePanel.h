// Three packages of coins, sold for cash in the shop.
#pragma once

#include <array>

#include "platform/ui/Controls.h"

namespace economy {

class CoinStorePanel : public Component {
 public:
  struct Package {
    int coins, cash;
  };
  static constexpr std::array<Package, 3> kPackages{{{2800, 5}, {15000, 25}, {50000, 80}}};

  void OnBuyPackageClicked(int number);  // from 1

  std::array<Ref<Button>, 3> packageButtons;
  std::array<Ref<Node>, 3> packageTransforms;  // where their coins fly from

  void OnStart() override;

 private:
  void Buy(int number);
};

}  // namespace economy
