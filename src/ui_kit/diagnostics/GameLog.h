// Writes lines to the console, optionally with the name of the object that they are about.
#pragma once

#include <string>
#include <string_view>

#include "platform/Log.h"
#include "platform/objects/Node.h"

namespace ui_kit::GameLog {

inline std::string About(std::string_view message, const Node* context) {
  return context ? std::string(message) + " (" + context->name + ")" : std::string(message);
}
inline void Log(std::string_view message, const Node* context = nullptr) {
  platform::Log::Info(About(message, context));
}
inline void LogWarning(std::string_view message, const Node* context = nullptr) {
  platform::Log::Warning(About(message, context));
}

}  // namespace ui_kit::GameLog
