// The popup in which a player writes the reason of a report. The caller sends the report and tells the popup
// whether it succeeded.
#pragma once

#include <vector>

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextField.h"

namespace profile {

class ReportReasonPopup : public Component {
 public:
  // Gets the reason, and a callback to call with whether the report was sent.
  using SendReport = Callback<const std::string&, Callback<bool>>;

  // Opens above everything else. An empty title, hint or placeholder shows the default text.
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
  void SetStatus(std::string_view text);  // empty: shows the hint
  void EnableControls(bool on);

  SendReport send;
  int requestVersion = 0;  // grows with each opening: late answers are dropped
  bool sending = false;
  std::string defaultStatus, panelPlaceholder;
};

ReportReasonPopup& ReportPopupLayout(Node& screen);

}  // namespace profile
