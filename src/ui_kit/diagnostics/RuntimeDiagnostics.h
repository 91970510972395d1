// Keeps a copy of every log line in text files that a player can send after a crash.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "platform/Log.h"
#include "platform/objects/Node.h"

namespace ui_kit {

// The folder "Diagnostics" holds this run's file, the one of the run before, and up to 8 MiB of older lines
// of each. Every line is on disk before the logging call returns. Exactly one lives from the start of the app
// to its end, since each start turns the files over.
class RuntimeDiagnostics : public Component {
 public:
  // Any thread.
  static void Capture(std::string_view message, std::string_view stack, LogType type);
  static void Mark(std::string_view message) { Capture(message, {}, LogType::Log); }
  // Renames a file of the folder over another; without the first nothing changes.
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

  std::string status;  // the last failure
  int listener = 0;
  Ref<Node> overlay, panel;
};

}  // namespace ui_kit
