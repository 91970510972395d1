#include "social/Invitations.h"

#include <set>

#include "platform/objects/Global.h"
#include "ui_kit/Doors.h"
#include "ui_kit/InMenu.h"

namespace social::Invitations {
namespace {

struct State {
  std::set<std::string> over;
  Event<> onOver;
};
Global<State> state;

}  // namespace

void Accept(const std::string& code) {
  InMenu([code] {
    if (auto* rooms = Scenes::Find<FriendlyRooms>()) rooms->JoinFromInvite(code);
  });
}

bool IsOver(const std::string& code) { return state->over.contains(code); }

void TellOver(const std::string& code) {
  if (!code.empty() && state->over.insert(code).second) state->onOver();
}

Event<>& OnOver() { return state->onOver; }

}  // namespace social::Invitations
