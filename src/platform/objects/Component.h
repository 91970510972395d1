// Behaviour that hangs on a node.
#pragma once

#include "platform/Geometry.h"
#include "platform/objects/Event.h"
#include "platform/time/Routine.h"

namespace platform {

class Node;

// Callbacks, in the order in which one object gets them:
//   OnCreate once, when its node first becomes active; OnEnable; OnStart once, before its first frame
//   callback; OnFrame and OnLateFrame every frame; OnDisable; OnDestroy.
// Waking a tree runs every OnCreate in document order, then every OnEnable. All later callbacks run in the
// order of creation, whatever is moved, hidden or brought to front meanwhile.
class Component : public Tracked {
 public:
  Node& node;

  // The component's own switch. It works only while this is on and its node is visible.
  void SetEnabled(bool on);
  bool IsEnabled() const { return enabled; }
  bool IsActiveAndEnabled() const { return inForce; }

  // The handler is called until the component is destroyed or the subscription is removed.
  template <class... Args, class F>
  Subscription Listen(Event<Args...>& event, F handler,
                      std::source_location where = std::source_location::current()) {
    return event.Add(Bind(this, std::move(handler)), where);
  }

  // Starts a timed routine that ends with this component or when its node is hidden. On a node that is not
  // visible nothing starts.
  RoutineHandle Run(Routine routine);
  void StopAllRoutines();

  virtual void OnCreate() {}
  virtual void OnEnable() {}
  virtual void OnStart() {}
  virtual void OnFrame() {}
  virtual void OnLateFrame() {}
  virtual void OnDisable() {}
  virtual void OnDestroy() {}
  virtual void OnPause(bool) {}  // the app went to the background (true) or came back (false)
  virtual void OnFocus(bool) {}
  virtual void OnQuit() {}
  virtual void OnResize() {}  // the node's rectangle has another size than before

 protected:
  Component();  // only through Node::Add

 private:
  friend class Node;
  friend struct World;
  bool enabled = true;
  bool created = false;
  bool inForce = false;  // enabled and visible, and told so
  bool started = false;
  bool destroyed = false;
  uint8_t frameCallbacks = 0;
  uint64_t order = 0;  // of creation
  Vec2 knownSize;
};

}  // namespace platform
