// Settings that are applied once when the program starts.
#pragma once

#include <memory>

#include "platform/draw/FrameRate.h"
#include "platform/objects/Node.h"

namespace ui_kit {

// 60 frames a second, whatever the display's rate.
class GameOptimizer : public Component {
 public:
  void OnCreate() override { Display::SetFrameRate(60); }
};

// Starts the analytics service, in a build that has one.
class AnalyticsService {
 public:
  virtual ~AnalyticsService() = default;
  virtual void Initialize() = 0;
};

class AnalyticsManager : public Component {
 public:
  static inline std::unique_ptr<AnalyticsService> Service;
  void OnStart() override {
    if (Service) Service->Initialize();
  }
};

}  // namespace ui_kit
