// The names and pictures of what is sold; the prices are the server's.
#pragma once

#include <string>
#include <vector>

#include "platform/draw/Picture.h"

namespace economy {

struct ProductVisualData {
  std::string productId, displayName;
  Picture productIcon, backgroundSprite;
};

struct ShopConfigSO {
  std::vector<ProductVisualData> products;
  const ProductVisualData* GetVisualData(std::string_view productId) const;
  static const ShopConfigSO& Ours();
};

}  // namespace economy
