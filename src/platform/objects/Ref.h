// References that read as none once their object is destroyed.
#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "platform/Namespaces.h"

namespace platform {

namespace detail {
class LifeWatch;
}

// Remembers an object without keeping it: a slot and the slot's generation. Main thread only.
class Lifeline {
 public:
  Lifeline() = default;
  bool IsAlive() const;
  bool operator==(const Lifeline&) const = default;

 private:
  friend class Tracked;
  friend class detail::LifeWatch;
  uint32_t slot = 0;
  uint32_t generation = 0;
};

// What a Ref can point at, and what can own a callback or a routine: nodes, components, and any plain object
// that derives from it. Made, used and destroyed on the main thread.
class Tracked {
 public:
  Tracked();
  Tracked(const Tracked&) : Tracked() {}
  Tracked& operator=(const Tracked&) { return *this; }
  virtual ~Tracked();

  const Lifeline& Life() const { return life; }
  bool IsAlive() const { return life.IsAlive(); }

 protected:
  // From here on every Ref reads as none, though the memory may stay a little longer.
  void Expire();

 private:
  Lifeline life;
};

namespace detail {

// An element of a linked ring of listeners. Its destructor takes it out.
class Link {
 public:
  Link() = default;
  Link(const Link&) = delete;
  ~Link() { Leave(); }

  bool IsAlone() const { return next == this; }
  Link& Next() const { return *next; }
  void JoinAtEndOf(Link& ring) {
    Leave();
    previous = ring.previous;
    next = &ring;
    previous->next = ring.previous = this;
  }
  void Leave() {
    previous->next = next;
    next->previous = previous;
    previous = next = this;
  }

 private:
  Link* previous = this;
  Link* next = this;
};

// Is called once when an object is destroyed: every Ref to it reads as none by then.
class LifeWatch : public Link {
 public:
  void Watch(const Lifeline& life);  // of an object that is alive
  virtual void OnGone() = 0;

 protected:
  ~LifeWatch() = default;
};

}  // namespace detail

template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* object) : object(object) {
    if (object) life = static_cast<const Tracked*>(object)->Life();
  }
  Ref(T& object) : Ref(&object) {}
  template <class U>
  requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>) Ref(const Ref<U>& other)
      : Ref(other.Get()) {}

  // None once the object is destroyed.
  T* Get() const { return life.IsAlive() ? object : nullptr; }
  operator T*() const { return Get(); }
  T* operator->() const { return Get(); }
  T& operator*() const { return *Get(); }

 private:
  T* object = nullptr;
  Lifeline life;
};

}  // namespace platform
