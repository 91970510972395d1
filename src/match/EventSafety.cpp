#include "match/EventSafety.h"

#include <fmt/format.h>

#include "platform/Log.h"

namespace match {
namespace {

// "void table::TrumpUILogic::Initialize(int)" -> "table::TrumpUILogic.Initialize"
std::string SubscriberName(std::string_view function) {
  function = function.substr(0, function.find('('));
  if (auto space = function.rfind(' '); space != std::string_view::npos) function.remove_prefix(space + 1);
  auto colons = function.rfind("::");
  if (colons == std::string_view::npos) return fmt::format("UnknownType.{}", function);
  return fmt::format("{}.{}", function.substr(0, colons), function.substr(colons + 2));
}

}  // namespace

void SubscriberGuard::OnFailure(const char* what, const std::source_location& addedAt) {
  Log::Error(fmt::format("[DOVI-001][{}:{}] Subscriber {} failed. {}", kind, eventName,
                         SubscriberName(addedAt.function_name()), State()));
  Log::Exception(what);
}

}  // namespace match
