// The table on which a mode is played.
#pragma once

#include "platform/ui/Image.h"

namespace table {

// The picture covers the screen, whatever its shape; some of its edges may lie outside.
class TableBackgroundManager : public Component {
 public:
  Ref<Image> tableBackgroundImage;

  void OnStart() override;
  void OnEnable() override { OnResize(); }
  void OnResize() override;
};

}  // namespace table
