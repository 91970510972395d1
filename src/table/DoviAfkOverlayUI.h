// Covers the table while the player counts as away: how long the seat is still kept, and the way back.
#pragma once

#include "match/DoviGameSession.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace table {

class DoviAfkOverlayUI : public Component {
 public:
  Ref<DoviGameSession> gameSession;
  Ref<Node> overlayPanel;
  Ref<Label> countdownText;
  Ref<Button> returnButton;

  void OnCreate() override;

 private:
  void HandleAfkStateChanged(bool isAway);
  Routine Count();  // the match itself leaves the table at the end
  RoutineHandle countdown;
};

DoviAfkOverlayUI& AfkOverlayLayout(Node& screen, DoviGameSession& session);

}  // namespace table
