// What players say at the table, and giving up.
#pragma once

#include "table/TableLogic.h"

namespace table {

class SystemAndChatUILogic : public LogicWith<GiveUpParts> {
 public:
  using LogicWith::LogicWith;
  void Initialize() override;

 private:
  void HandleQuickChatReceived(int sender, int messageId);
  void HandleMatchBrokenOff();
  void OnGiveUp();
  void OnGiveUpConfirmed();
};

}  // namespace table
