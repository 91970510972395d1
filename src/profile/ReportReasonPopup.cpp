#include "profile/ReportReasonPopup.h"

#include "platform/objects/Frame.h"
#include "profile/ReportService.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace profile {

void ReportReasonPopup::Show(std::string_view title, SendReport send, std::string_view hint,
                             std::string_view placeholder) {
  if (!send) return;
  auto* popup = Scenes::Root().GetInChildren<ReportReasonPopup>();
  if (!popup) {
    popup = &ReportPopupLayout(Scenes::Root());
    popup->node.SetActive(true);
  }
  popup->Open(title, std::move(send), hint, placeholder);
}

void ReportReasonPopup::OnCreate() {
  panelPlaceholder = ReasonInput->placeholder;
  Listen(SubmitButton->onTap, [this] { Submit(); });
  Listen(CancelButton->onTap, [this] { Close(); });
  Listen(BackgroundButton->onTap, [this] { Close(); });
  for (auto& preset : PresetReasonButtons)
    Listen(preset->onTap, [this, label = Ref(preset->node.GetInChildren<Label>())] {
      if (!sending) ReasonInput->SetText(label->Text());
    });
}

// When the menu closes all popups, this one's dark background must go too.
void ReportReasonPopup::OnFrame() {
  if (BackgroundButton->node.IsActive() && !Window->IsActive()) Close();
}

void ReportReasonPopup::Open(std::string_view title, SendReport newSend, std::string_view hint,
                             std::string_view placeholder) {
  StopAllRoutines();
  send = std::move(newSend);
  sending = false;
  ++requestVersion;
  TitleText->SetText(title.empty() ? "گزارش تخلف" : title);
  defaultStatus = hint;
  ReasonInput->placeholder = placeholder.empty() ? panelPlaceholder : std::string(placeholder);
  ReasonInput->SetText("");
  SetStatus("");
  EnableControls(true);
  BackgroundButton->node.SetActive(true);
  AutoPanelAnimator::OpenPopup(Window);
}

void ReportReasonPopup::Close() {
  StopAllRoutines();
  sending = false;
  ++requestVersion;
  send = nullptr;
  BackgroundButton->node.SetActive(false);
  AutoPanelAnimator::ClosePopup(Window);
}

void ReportReasonPopup::Submit() {
  constexpr double kPatience = 10;
  if (sending || !send) return;
  std::string reason = ReportService::Clip(ReasonInput->Text());
  if (reason.empty()) reason = "بدون توضیح";
  sending = true;
  EnableControls(false);
  SetStatus("در حال ارسال…");
  int version = ++requestVersion;
  Run(GiveUp(version, kPatience));
  send(reason, Bind(this, [this, version](bool ok) { Finish(version, ok); }));
}

Routine ReportReasonPopup::GiveUp(int version, double seconds) {
  co_await RealSeconds(seconds);
  Finish(version, false);
}

void ReportReasonPopup::Finish(int version, bool ok) {
  if (version != requestVersion || !sending) return;
  StopAllRoutines();
  sending = false;
  SetStatus(ok ? "گزارش شما ثبت شد. ممنون!" : "ارسال گزارش انجام نشد. دوباره تلاش کنید.");
  if (ok)
    Run(CloseSoon(version));
  else
    EnableControls(true);
}

Routine ReportReasonPopup::CloseSoon(int version) {
  co_await RealSeconds(1.2);
  if (version == requestVersion) Close();
}

void ReportReasonPopup::SetStatus(std::string_view text) {
  StatusText->SetText(text.empty() ? defaultStatus : text);
  StatusText->node.SetActive(!StatusText->Text().empty());
}

void ReportReasonPopup::EnableControls(bool on) {
  SubmitButton->SetInteractable(on);
  ReasonInput->SetInteractable(on);
  for (auto& preset : PresetReasonButtons) preset->SetInteractable(on);
}

}  // namespace profile
