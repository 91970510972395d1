// In which a player says what is wrong with another, a message or a clan.
#pragma once

#include <vector>

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextField.h"

namespace social {

class ReportReasonPopup : public Component {
 public:
  Ref<Node> Window;
  Ref<TextField> ReasonInput;
  Ref<Button> SubmitButton, CancelButton, BackgroundButton;
  Ref<Label> TitleText, StatusText;
  std::vector<Ref<Button>> PresetReasonButtons;
};

ReportReasonPopup& ReportPopupLayout(Node& screen);

}  // namespace social
