// The small button over every screen, and the panel that it opens.
#include "platform/device/Device.h"
#include "platform/ui/Theme.h"
#include "ui_kit/diagnostics/RuntimeDiagnostics.h"

namespace ui_kit {
namespace {

constexpr int kOnTop = 30000;

Label& Line(Node& parent, std::string_view text, float size = 24) {
  Label& label = Body(parent, text);
  label.style.size = size;
  label.style.align = TextAlign::Left;
  return label;
}

}  // namespace

void RuntimeDiagnostics::BuildButton() {
  node.Stretch();  // so that it hears of another window size
  Node& top = node.AddChild("DiagnosticsOverlay").Stretch();
  top.Add<Canvas>([](Canvas& canvas) { canvas.order = kOnTop; });
  Node& button = top.AddChild("LogsButton").SetAnchor({1, 1}).SetPivot({0, 1});
  button.SetPosition({-100, -5}).SetSize({95, 42});
  Plate(button, Theme::kSurface.WithAlpha(0.7f), 12);
  Label& label = Note(button, "Logs / TXT", "LogsLabel");
  label.style.size = 17;
  label.node.Stretch();
  Listen(Tappable(button).onTap, [this] { TogglePanel(); });
  overlay = top;
  OnResize();
  top.SetActive(true);
}

// Sizes count 720 to the width of the screen, and at least a pixel each. In windows that are narrower than 520
// pixels they shrink with the rest, so that the button doesn't lie over the player's name.
void RuntimeDiagnostics::OnResize() {
  if (!overlay || !Display::IsOpen()) return;
  Vec2 pixels = Display::PixelSize();
  overlay->Get<Canvas>()->referenceSize =
      pixels * (1 / std::max(std::min(1.f, pixels.x / 520), pixels.x / 720));
}

void RuntimeDiagnostics::TogglePanel() {
  if (panel)
    ClosePanel();
  else
    BuildPanel();
}

void RuntimeDiagnostics::ClosePanel() {
  if (panel) panel->Destroy();
}

void RuntimeDiagnostics::BuildPanel() {
  Node& box = overlay->AddChild("LogsPanel").Stretch(10, 15, 10, 55);
  Plate(box, Theme::kBackground, 16);
  ScrollView& list = ScrollList(box, {.gap = 14, .padding = Insets::All(20), .across = Align::Stretch});
  list.node.Stretch();
  Node& rows = *list.content;

  std::string folder = Directory().string();
  Line(rows, "Crash diagnostics (saved automatically)", 28);
  Line(rows, folder.empty() ? status : folder, 20);
  Line(rows, "After a crash, reopen the game and share all TXT files. Previous = last launch.");
  auto button = [&](std::string_view text, const char* name, float height, auto tapped) {
    Button& made = QuietButton(rows, text, name);
    made.node.GetOrAdd<LayoutItem>().height = height;
    if (Label* label = made.node.GetInChildren<Label>()) label->style.size = 24;
    Listen(made.onTap, tapped);
  };
  button("Share TXT files", "ShareFiles", 55, [this] {
    Share();
    ClosePanel();
    BuildPanel();
  });
  button("Copy folder path", "CopyPath", 45, [folder] { Device::I().clipboard->SetText(folder); });
  button("Hide Logs button until next launch", "HideLogs", 45, [this] {
    ClosePanel();
    overlay->SetActive(false);
  });
  if (!folder.empty() && !status.empty()) Line(rows, status).SetTextColor(Theme::kGold);
  std::error_code ignored;
  for (auto& entry : std::filesystem::directory_iterator(folder, ignored))
    if (entry.path().extension() == ".txt") Line(rows, entry.path().filename().string(), 20);
  button("Close", "CloseLogs", 45, [this] { ClosePanel(); });
  panel = box;
  box.SetActive(true);
}

}  // namespace ui_kit
