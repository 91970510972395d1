// The whole app of a player who has accepted the terms and chosen a first portrait.
#pragma once

#include <cstdlib>
#include <filesystem>

#include "app/Start.h"
#include "framework/data/QuarnConfig.h"
#include "platform/MainThread.h"
#include "platform/Memory.h"
#include "platform/device/Folders.h"
#include "platform/device/Preferences.h"
#include "platform/draw/Graphic.h"

namespace bench {

// In a window that nobody sees: everything runs as it does in a real one. False where there is none.
inline bool OpenNewcomersApp(const std::filesystem::path& data, int port) {
  using namespace platform;
  Memory::Prepare();
  MainThread::Reset();
  Folders::SetData(data);
  Preferences::SetInt("TermsAccepted", 1);
  Preferences::SetInt("HasShownFirstAvatar_Simple", 1);
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  using framework::QuarnConfig;
  QuarnConfig::Use(
      QuarnConfig{.ServerAddress = "ws://127.0.0.1", .ServiceName = "Dovi", .Port = port, .Version = 1});
  if (!Display::Open({})) return false;
  app::RegisterScenes();
  return true;
}

}  // namespace bench
