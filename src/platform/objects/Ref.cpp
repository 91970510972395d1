#include "platform/objects/Ref.h"

#include <cassert>

#include "platform/MainThread.h"

namespace platform {
namespace {

struct Slots {
  std::vector<uint32_t> generations{1};  // slot 0 stands for "never alive"
  std::vector<uint32_t> free;
  std::unordered_map<uint32_t, detail::Link> watches;  // only of the few objects that somebody watches
};

// Never destroyed, since objects with static lifetime may still ask.
Slots& Shared() {
  assert(MainThread::IsCurrent());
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
  if (auto found = slots.watches.find(life.slot); found != slots.watches.end()) {
    // Each leaves the ring before it hears, since what it does may end others.
    detail::Link& ring = found->second;
    while (!ring.IsAlone()) {
      auto& watch = static_cast<detail::LifeWatch&>(ring.Next());
      watch.Leave();
      watch.OnGone();
    }
    slots.watches.erase(life.slot);
  }
  slots.free.push_back(life.slot);
}

void detail::LifeWatch::Watch(const Lifeline& life) { JoinAtEndOf(Shared().watches[life.slot]); }

}  // namespace platform
