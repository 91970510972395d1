// What the palace's screens read; every change of an arrangement goes through here.
#pragma once

#include "palace/PalaceConfig.h"
#include "platform/objects/Node.h"

namespace palace {

class PalaceController : public Component {
 public:
  const PalaceConfig* config = &PalaceConfig::Shipped();
  PalaceLayout Layout;
  bool IsEditMode = false, InputLocked = false;
  std::string SelectedUid;

  Event<> LayoutChanged, SelectionChanged, EditModeChanged, SlotsChanged, InputLockChanged;

  const PalacePlacedItem* Selected() const { return Layout.Find(SelectedUid); }
};

}  // namespace palace
