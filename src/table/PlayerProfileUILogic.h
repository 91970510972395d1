// The players as people: a tap on a face leads to their profile, to friendship and to what can be thrown at
// them; the plates tell for how long they have played, and who has the golden pass.
#pragma once

#include "table/TableLogic.h"

namespace table {

class PlayerProfileUILogic : public LogicWith<PersonParts> {
 public:
  using LogicWith::LogicWith;
  void Initialize() override;

  static std::string GetFormattedAgeText(int totalDays);

 private:
  Routine SetupSeats();
  void ShowPlayer(int player);
  void FetchAge(int player);
  void HandleSitterChanged(int player);
  Routine TellWhoPlays(int player);
  void OnAvatarClicked(int seat);
  bool IsStranger(int player) const;  // who can be asked to be a friend
  void ExecuteSendFriendRequest();
  void EndFriendRequest(int player, bool succeeded);

  int shown = 0;                      // the player whose panel it is
  std::array<bool, 4> wasAsked{};     // by player
  std::array<bool, 4> wasReplaced{};  // by player, as far as the others know
};

}  // namespace table
