// Keeps a copy of every log line in text files that a player can send after a crash.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "platform/Log.h"
#include "platform/objects/Node.h"

namespace ui_kit {

// The folder "Diagnostics" holds the file of this run, that of the previous run, and up to 8 MiB of older
// lines of each. Every line is on disk before the logging call returns. There must be exactly one for the
// whole run, since each new one renames the files.
class RuntimeDiagnostics : public Component {
 public:
  // Any thread.
  static void Capture(std::string_view message, std::string_view stack, LogType type);
  static void Mark(std::string_view message) { Capture(message, {}, LogType::Log); }
  // Renames `current` to `previous` and replaces that; does nothing without `current`.
  static void Rotate(const std::string& current, const std::string& previous);
  static std::filesystem::path Directory();

  void Share();
  const std::string& Status() const { return status; }

  void OnCreate() override;
  void OnPause(bool paused) override;
  void OnFocus(bool focused) override;
  void OnQuit() override;
  void OnResize() override;
  void OnDestroy() override;

 private:
  void BuildButton();
  void TogglePanel();
  void BuildPanel();
  void ClosePanel();

  std::string status;  // the last failure, shown in the panel
  int listener = 0;
  Ref<Node> overlay, panel;
};

}  // namespace ui_kit
