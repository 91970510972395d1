#include "platform/draw/Drafts.h"

#include "platform/SideThread.h"

namespace platform::Drafts {
namespace {

SideThread& Studio() {
  static auto& studio = *new SideThread("DRAFTS");
  return studio;
}

}  // namespace

std::shared_ptr<Draft> Begin(std::function<Pixels()> draw, bool isUrgent) {
  auto draft = std::make_shared<Draft>();
  Studio().Do(
      [draft, draw = std::move(draw)] {
        // Nobody may want it any more.
        if (draft.use_count() > 1) draft->pixels = draw();
        draft->isDone = true;
      },
      isUrgent);
  return draft;
}

void Stop() { Studio().Stop(); }

}  // namespace platform::Drafts
