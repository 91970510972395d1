#include "framework/util/Numbers.h"

#include <charconv>
#include <cmath>

#include "platform/text/Utf.h"

namespace framework {
namespace {

template <class T>
std::optional<T> ParseAll(std::string_view text) {
  text = Trim(text);
  if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
  T value{};
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  return value;
}

template <class T>
std::optional<T> ParseFraction(std::string_view text) {
  std::string plain;
  if (text.find(',') != std::string_view::npos) {
    size_t whole = std::min(text.find('.'), text.size());
    for (size_t i = 0; i < text.size(); ++i)
      if (text[i] != ',' || i > whole || plain.empty()) plain += text[i];
    text = plain;
  }
  auto value = ParseAll<T>(text);
  if (value && !std::isfinite(*value)) return std::nullopt;
  return value;
}

}  // namespace

std::optional<int32_t> ParseInt(std::string_view text) { return ParseAll<int32_t>(text); }
std::optional<int64_t> ParseLong(std::string_view text) { return ParseAll<int64_t>(text); }
std::optional<float> ParseFloat(std::string_view text) { return ParseFraction<float>(text); }
std::optional<double> ParseDouble(std::string_view text) { return ParseFraction<double>(text); }

std::optional<bool> ParseBool(std::string_view text) {
  text = Trim(text);
  if (EqualIgnoringAsciiCase(text, "true")) return true;
  if (EqualIgnoringAsciiCase(text, "false")) return false;
  return std::nullopt;
}

std::string FloatText(float value) {
  if (!std::isfinite(value)) return "0";
  char buffer[64];
  auto [end, error] = std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::fixed);
  return {buffer, end};
}

std::string BoolText(bool value) { return value ? "True" : "False"; }

}  // namespace framework
