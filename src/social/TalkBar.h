// While the player talks in a voice room and looks at something else: that they do, the microphone, the way
// back and the way out. It stands at the upper edge of the whole screen, which makes room for it.
#pragma once

#include <functional>

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace social {

class TalkBar : public Component {
 public:
  // What the scene knows of its room.
  struct Room {
    std::function<bool()> isInSight;  // with controls of its own
    std::function<void()> open;
    std::function<std::string()> facts;  // below the title
  };
  Room room;
  Ref<Node> screen, bar;
  Ref<Label> title, facts;
  Ref<Button> back, microphone, leave;

  void OnCreate() override;
  void OnFrame() override;
  void OnDisable() override { Show(false); }

  void Show(bool on);
};

TalkBar& TalkBarLayout(Node& screen, TalkBar::Room room);
// What a microphone's button shows.
const char* MicrophoneSign();

}  // namespace social
