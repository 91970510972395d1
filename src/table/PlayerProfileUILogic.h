// The players' levels, and the way from their faces to their profiles.
#pragma once

#include "table/TableLogic.h"

namespace table {

class PlayerProfileUILogic : public TableLogic {
 public:
  using TableLogic::TableLogic;
  void Initialize() override;

 private:
  void OnAvatarClicked(int seatIndex);
};

}  // namespace table
