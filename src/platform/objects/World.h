// What nodes, components, scenes and the frame share behind their headers.
#pragma once

#include "platform/objects/Frame.h"

namespace platform {

struct World {
  static World& I();

  // Created components, in order of creation; a destroyed one leaves a gap until the end of the frame.
  std::vector<Component*> created;
  std::vector<Component*> frame, lateFrame, resize;  // those of them that want these callbacks
  std::vector<Component*> starting;                  // in force, OnStart still to come
  std::vector<std::unique_ptr<Node>> deadNodes;
  std::vector<std::unique_ptr<Component>> deadComponents;
  uint64_t lastOrder = 0;
  bool changed = true;
  bool gaps = false;

  std::unique_ptr<Node> scene, kept;
  Vec2 canvas{1080, 1920};

  static std::unique_ptr<Node> MakeRoot(const char* name);
  static void Wake(Node& top);
  static void Sleep(Node& top);
  static void Create(Component& component);
  static void Enable(Component& component);
  static void Disable(Component& component);
  static void End(Component& component);  // OnDisable, OnDestroy; the Refs go afterwards
  static void Destroy(std::unique_ptr<Node> top);
  static void SortByCreation(std::vector<Component*>& components);

  // Without a copy, for drawing, which looks at every node of a frame.
  static const std::vector<std::unique_ptr<Component>>& ComponentsOf(const Node& node) {
    return node.components;
  }

  void RunStarts();
  void RunFrames(const std::vector<Component*>& list, void (Component::*callback)());
  bool RunResizes();  // whether any component was told
  void Free();
  template <class Call>
  void ForEach(Call call) {
    size_t count = created.size();
    for (size_t i = 0; i < count; ++i)
      if (!created[i]->destroyed) call(*created[i]);
  }
};

}  // namespace platform
