// The table on which a mode is played.
#pragma once

#include "platform/ui/Image.h"

namespace table {

// The picture covers the screen, whatever its shape; some of its edges may lie outside.
class TableBackgroundManager : public Component {
 public:
  Ref<Image> tableBackgroundImage;

  // Of the next match, or of the one that is being played.
  static std::string ChosenMode();
  static Picture Of(std::string_view mode);

  void OnCreate() override { tableBackgroundImage->SetPicture(Of(ChosenMode())); }
  void OnEnable() override { OnResize(); }
  void OnResize() override;
};

}  // namespace table
