#include "platform/objects/Component.h"

#include "platform/Log.h"
#include "platform/objects/World.h"

namespace platform {

Component::Component() : node(*detail::nodeBeingFilled) {}

void Component::SetEnabled(bool on) {
  if (enabled == on) return;
  enabled = on;
  if (on)
    World::Enable(*this);
  else
    World::Disable(*this);
  node.MarkChanged();
}

RoutineHandle Component::Run(Routine routine) {
  if (destroyed || !node.IsVisible()) {
    Log::Warning("A routine was not started: \"" + node.name + "\" is hidden.");
    return {};
  }
  return FrameRoutines().Start(std::move(routine), this);
}

void Component::StopAllRoutines() { FrameRoutines().StopAllOf(*this); }

}  // namespace platform
