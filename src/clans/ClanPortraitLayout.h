// Shows a page that was made for one width in a place of any width, as a whole larger or smaller.
#pragma once

#include "platform/objects/Node.h"

namespace clans {

// Sits on the place.
class ClanPortraitLayout : public Component {
 public:
  Ref<Node> DesignRoot;  // a child: the page
  float ReferenceWidth = 1080;

  void Refresh() {
    Vec2 room = node.RectSize();
    if (!DesignRoot || room.x <= 0 || room.y <= 0) return;
    float scale = room.x / ReferenceWidth;
    DesignRoot->SetAnchor({0.5f, 0.5f}).SetPivot({0.5f, 0.5f}).SetPosition({0, 0});
    DesignRoot->SetScale(scale).SetSize({ReferenceWidth, room.y / scale});
  }
  void OnEnable() override { Refresh(); }
  void OnResize() override { Refresh(); }
};

}  // namespace clans
