// In which a player says what is wrong with another, a message or a clan. It knows nothing of what is
// reported: whoever opens it sends the reason, and tells how that went.
#pragma once

#include <vector>

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextField.h"

namespace profile {

class ReportReasonPopup : public Component {
 public:
  // The reason, and whom to tell whether it was taken.
  using SendReport = Callback<const std::string&, Callback<bool>>;

  // Over whatever is open. An empty title, hint or placeholder means the popup's own.
  static void Show(std::string_view title, SendReport send, std::string_view hint = {},
                   std::string_view placeholder = {});

  Ref<Node> Window;
  Ref<TextField> ReasonInput;
  Ref<Button> SubmitButton, CancelButton, BackgroundButton;
  Ref<Label> TitleText, StatusText;
  std::vector<Ref<Button>> PresetReasonButtons;

  void OnCreate() override;
  void OnFrame() override;
  void Close();

 private:
  void Open(std::string_view title, SendReport newSend, std::string_view hint, std::string_view placeholder);
  void Submit();
  void Finish(int version, bool ok);
  Routine GiveUp(int version, double seconds);
  Routine CloseSoon(int version);
  void SetStatus(std::string_view text);  // none: the hint
  void EnableControls(bool on);

  SendReport send;
  int requestVersion = 0;  // late answers belong to older ones
  bool sending = false;
  std::string defaultStatus, panelPlaceholder;
};

ReportReasonPopup& ReportPopupLayout(Node& screen);

}  // namespace profile
