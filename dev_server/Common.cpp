#include "dev_server/Common.h"

#include "platform/text/TextBlock.h"

namespace dev_server {
namespace {

constexpr int kDeepest = 32;

bool IsDeeper(const Json& value, int levels) {
  if (!value.is_structured()) return false;
  if (levels == 0) return true;
  if (value.is_array())
    return std::ranges::any_of(value.get_array(), [=](auto& item) { return IsDeeper(item, levels - 1); });
  return std::ranges::any_of(value.get_object(),
                             [=](auto& member) { return IsDeeper(member.value(), levels - 1); });
}

}  // namespace

Json Number(double value) {
  if (value == std::floor(value) && std::abs(value) < 1e15) return static_cast<int64_t>(value);
  return value;
}

const JsonObject& Part(const JsonObject& from, std::string_view key) {
  static const JsonObject none;
  const Json* found = Find(from, key);
  return found && found->is_object() ? found->get_object() : none;
}

const JsonArray& List(const JsonObject& from, std::string_view key) {
  static const JsonArray none;
  const Json* found = Find(from, key);
  return found && found->is_array() ? found->get_array() : none;
}

JsonObject ParseSent(std::string_view text) {
  JsonObject object = ParseJsonObject(text);
  return IsDeeper(object, kDeepest) ? JsonObject() : object;
}

std::string NameIn(std::string_view text, size_t most) {
  std::string isolated = IsolateName(Trim(text));  // between two marks of three bytes
  std::string name(Trim(std::string_view(isolated).substr(3, isolated.size() - 6)));
  return Utf16Length(name) > most ? "" : name;
}

bool IsSayable(std::string_view text) {
  constexpr size_t kLongest = 1000;
  size_t length = Utf16Length(text);
  for (size_t at = 0; at < text.size();) {
    char32_t c = NextCodePoint(text, at);
    if ((c >= 0x0a && c <= 0x0d) || c == 0x85 || c == 0x2028 || c == 0x2029) length += 39;
  }
  return !IsBlank(text) && length <= kLongest;
}

}  // namespace dev_server
