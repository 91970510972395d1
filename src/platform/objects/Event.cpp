#include "platform/objects/Event.h"

#include <fmt/format.h>

#include "platform/Log.h"
#include "platform/objects/EventFailures.h"

namespace platform::detail {

void LogFailedSubscriber(const char* what, const std::source_location& where) {
  if (auto* listener = EventFailures::Current()) return listener->OnFailure(what, where);
  std::string_view file = where.file_name();
  if (auto slash = file.rfind('/'); slash != std::string_view::npos) file.remove_prefix(slash + 1);
  Log::Exception(fmt::format("A subscriber added at {}:{} failed: {}", file, where.line(), what));
}

}  // namespace platform::detail
