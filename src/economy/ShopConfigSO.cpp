#include "economy/ShopConfigSO.h"

namespace economy {

const ProductVisualData* ShopConfigSO::GetVisualData(std::string_view productId) const {
  for (auto& product : products)
    if (product.productId == productId) return &product;
  return nullptr;
}

const ShopConfigSO& ShopConfigSO::Ours() {
  static const ShopConfigSO config = [] {
    struct Entry {
      const char *id, *name, *picture;
    };
    constexpr Entry kEntries[] = {{"gem1", "۶۰", "Cash1"},
                                  {"gem2", "۱۵۰", "Cash2"},
                                  {"gem3", "۱٬۲۰۰", "Cash5"},
                                  {"gem4", "۳۰۰", "Cash3"},
                                  {"gem5", "۶۰۰", "Cash4"},
                                  {"gem6", "۲٬۵۰۰", "Cash6"},
                                  {"bundle1", "بستهٔ مهمانی", "Bundle2"},
                                  {"bundle2", "بستهٔ شاهانه", "Bundle3"},
                                  {"bundle3", "بستهٔ جیبی", "Bundle1"},
                                  {"booster_bronze", "برنزی", "BoosterBronze"},
                                  {"booster_silver", "نقره‌ای", "BoosterSilver"},
                                  {"booster_gold", "طلایی", "BoosterGold"}};
    ShopConfigSO made;
    for (auto& entry : kEntries)
      made.products.push_back(
          {entry.id, entry.name, Picture::Load(std::string("Pictures/Shop/") + entry.picture), {}});
    return made;
  }();
  return config;
}

}  // namespace economy
