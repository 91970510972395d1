#include "platform/objects/Ref.h"

namespace platform {
namespace {

struct Slots {
  std::vector<uint32_t> generations{1};  // slot 0 stands for "never alive"
  std::vector<uint32_t> free;
};

// Never destroyed, since objects with static lifetime may still ask.
Slots& Shared() {
  static Slots& slots = *new Slots;
  return slots;
}

}  // namespace

bool Lifeline::IsAlive() const { return slot != 0 && Shared().generations[slot] == generation; }

Tracked::Tracked() {
  Slots& slots = Shared();
  if (slots.free.empty()) {
    life.slot = static_cast<uint32_t>(slots.generations.size());
    slots.generations.push_back(1);
  } else {
    life.slot = slots.free.back();
    slots.free.pop_back();
  }
  life.generation = slots.generations[life.slot];
}

Tracked::~Tracked() { Expire(); }

void Tracked::Expire() {
  if (!life.IsAlive()) return;
  Slots& slots = Shared();
  ++slots.generations[life.slot];
  slots.free.push_back(life.slot);
}

}  // namespace platform
