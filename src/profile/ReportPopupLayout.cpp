#include "platform/ui/WayBack.h"
#include "profile/ReportReasonPopup.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace profile {

ReportReasonPopup& ReportPopupLayout(Node& screen) {
  Node& root = screen.AddChild("ReportReasonPopup").Stretch();
  root.Add<Canvas>([](Canvas& canvas) { canvas.order = 600; });
  return root.Add<ReportReasonPopup>([&](ReportReasonPopup& popup) {
    Node& behind = root.AddChild("Background").Stretch();
    behind.Add<Surface>([](Surface& dim) { dim.look = {.color = {0, 0, 0, 0.65f}}; });
    popup.BackgroundButton = Tappable(behind);
    popup.BackgroundButton->showsState = false;
    behind.SetActive(false);

    Node& window = MakePopup(
        root, "Window", {.title = "گزارش تخلف", .crown = "Icons/Report", .tone = Tones::kRed, .gap = 26});
    window.Remove(*window.Get<Veil>());
    window.Get<AutoPanelAnimator>()->suspendMobileInputs = true;
    popup.Window = window;
    popup.TitleText = *window.NeedChild("Title").Get<Label>();
    Note(window, "دلیل گزارش را انتخاب کنید یا بنویسید:");
    Node& reasons = Grid(window, {.columns = 2, .cell = {0, 104}, .gap = 18, .name = "PresetReasons"});
    for (const char* reason : {"فحاشی و توهین", "محتوای نامناسب", "تبلیغات و اسپم", "تقلب در بازی"}) {
      Node& preset = reasons.AddChild("Preset");
      Lit(preset, Tones::kSlate, 36).shadow = 8;
      Sized(Large(preset, reason, "Label"), 36).node.Stretch(12, 4, 12, 4);
      popup.PresetReasonButtons.push_back(Tappable(Springy(preset)));
    }
    TextField& field =
        Field(window, "دلیل گزارش را این‌جا بنویسید…", "ReasonInput");
    field.node.SetSize({620, 210});
    field.SetMultiLine(true);
    popup.ReasonInput = field;
    popup.StatusText = Sized(Note(window, "", "Status"), 33);
    popup.StatusText->style.color = {1, 0.82f, 0.45f};
    popup.StatusText->node.SetActive(false);
    Node& line = FillAcross(Row(window, {.gap = 20, .name = "Actions"}));
    popup.SubmitButton = ActionButton(line, "ارسال گزارش", "Submit", Tones::kRed);
    popup.CancelButton = LeadsBack(ActionButton(line, "انصراف", "Cancel", Tones::kSlate));
  });
}

}  // namespace profile
