#include "platform/Json.h"

#include <boost/json/basic_parser_impl.hpp>
#include <charconv>

#include "platform/text/Utf.h"

namespace platform {
namespace {

// indent < 0 writes the compact form.
void Write(std::string& out, const Json& value, int indent) {
  auto newLine = [&out](int depth) {
    if (depth < 0) return;
    out += '\n';
    out.append(static_cast<size_t>(depth) * 2, ' ');
  };
  int inner = indent < 0 ? -1 : indent + 1;
  switch (value.kind()) {
    case boost::json::kind::null: out += "null"; break;
    case boost::json::kind::bool_: out += value.get_bool() ? "true" : "false"; break;
    case boost::json::kind::int64: out += std::to_string(value.get_int64()); break;
    case boost::json::kind::uint64: out += std::to_string(value.get_uint64()); break;
    case boost::json::kind::double_: {
      std::string number = PlainNumber(value.get_double());
      // A fraction stays one when it is read again.
      if (number.find('.') == std::string::npos && number != "null") number += ".0";
      out += number;
      break;
    }
    case boost::json::kind::string: AppendJsonText(out, value.get_string()); break;
    case boost::json::kind::array: {
      auto& array = value.get_array();
      out += '[';
      bool first = true;
      for (auto& item : array) {
        if (!first) out += ',';
        first = false;
        newLine(inner);
        Write(out, item, inner);
      }
      if (!array.empty()) newLine(indent);
      out += ']';
      break;
    }
    case boost::json::kind::object: {
      auto& object = value.get_object();
      out += '{';
      bool first = true;
      for (auto& member : object) {
        if (!first) out += ',';
        first = false;
        newLine(inner);
        AppendJsonText(out, member.key());
        out += indent < 0 ? ":" : ": ";
        Write(out, member.value(), inner);
      }
      if (!object.empty()) newLine(indent);
      out += '}';
      break;
    }
  }
}

// Builds the value like the library's own parser, but for fractions: that one may miss the last bit.
struct Builder {
  static constexpr size_t max_object_size = boost::json::object::max_size();
  static constexpr size_t max_array_size = boost::json::array::max_size();
  static constexpr size_t max_key_size = boost::json::string::max_size();
  static constexpr size_t max_string_size = boost::json::string::max_size();
  using Text = boost::json::string_view;
  using Error = boost::json::error_code;

  boost::json::storage_ptr storage;
  boost::json::value_stack stack;

  bool on_document_begin(Error&) { return stack.reset(storage), true; }
  bool on_document_end(Error&) { return true; }
  bool on_object_begin(Error&) { return true; }
  bool on_object_end(size_t count, Error&) { return stack.push_object(count), true; }
  bool on_array_begin(Error&) { return true; }
  bool on_array_end(size_t count, Error&) { return stack.push_array(count), true; }
  bool on_key_part(Text text, size_t, Error&) { return stack.push_chars(text), true; }
  bool on_key(Text text, size_t, Error&) { return stack.push_key(text), true; }
  bool on_string_part(Text text, size_t, Error&) { return stack.push_chars(text), true; }
  bool on_string(Text text, size_t, Error&) { return stack.push_string(text), true; }
  bool on_number_part(Text, Error&) { return true; }
  bool on_int64(int64_t number, Text, Error&) { return stack.push_int64(number), true; }
  bool on_uint64(uint64_t number, Text, Error&) { return stack.push_uint64(number), true; }
  bool on_double(double number, Text text, Error&) {
    std::from_chars(text.data(), text.data() + text.size(), number);  // out of range, it stays as it was
    return stack.push_double(number), true;
  }
  bool on_bool(bool value, Error&) { return stack.push_bool(value), true; }
  bool on_null(Error&) { return stack.push_null(), true; }
  bool on_comment_part(Text, Error&) { return true; }
  bool on_comment(Text, Error&) { return true; }
};

std::optional<double> ParseNumber(std::string_view text) {
  text = Trim(text);
  if (!text.empty() && text.front() == '+') text.remove_prefix(1);
  double number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(number)) return std::nullopt;
  return number;
}

// Half of a pair, written as an escape, becomes U+FFFD: a name that was cut inside an emoji must not spoil
// the message around it.
std::string ReplaceHalfPairs(std::string_view text) {
  auto unitAt = [&](size_t at) -> unsigned {  // of the escape there; 0 for anything else
    unsigned unit = 0;
    if (at + 6 > text.size() || text[at] != '\\' || text[at + 1] != 'u') return 0;
    auto [end, error] = std::from_chars(&text[at + 2], &text[at + 2] + 4, unit, 16);
    return error == std::errc() && end == &text[at + 2] + 4 ? unit : 0;
  };
  std::string whole;
  for (size_t i = 0; i < text.size();) {
    unsigned unit = unitAt(i);
    bool isHigh = unit >= 0xD800 && unit < 0xDC00, isLow = unit >= 0xDC00 && unit < 0xE000;
    unsigned next = isHigh ? unitAt(i + 6) : 0;
    size_t length = next >= 0xDC00 && next < 0xE000 ? 12 : unit ? 6 : text[i] == '\\' ? 2 : 1;
    if (length == 6 && (isHigh || isLow))
      whole += "\\uFFFD";
    else
      whole += text.substr(i, length);
    i += length;
  }
  return whole;
}

std::optional<Json> ParseOnce(std::string_view text, boost::json::storage_ptr storage) {
  boost::json::parse_options options;
  options.max_depth = 64;
  boost::json::error_code error;
  boost::json::basic_parser<Builder> parser(options);
  parser.handler().storage = std::move(storage);
  size_t read = parser.write_some(false, text.data(), text.size(), error);
  if (error || read != text.size()) return std::nullopt;
  return parser.handler().stack.release();
}

}  // namespace

std::optional<Json> ParseJson(std::string_view text, boost::json::storage_ptr storage) {
  auto json = ParseOnce(text, storage);
  if (json || text.find("\\u") == std::string_view::npos) return json;
  return ParseOnce(ReplaceHalfPairs(text), storage);
}

JsonObject ParseJsonObject(std::string_view text) {
  auto value = ParseJson(text);
  return value && value->is_object() ? std::move(value->get_object()) : JsonObject();
}

void AppendJsonText(std::string& out, std::string_view text) {
  static constexpr char kHex[] = "0123456789abcdef";
  out += '"';
  size_t plain = 0;  // from here on nothing needed escaping
  for (size_t i = 0; i < text.size(); ++i) {
    char c = text[i];
    if (static_cast<unsigned char>(c) >= 0x20 && c != '"' && c != '\\') continue;
    out.append(text, plain, i - plain);
    plain = i + 1;
    switch (c) {
      case '"': out += "\\\""; break;
      case '\\': out += "\\\\"; break;
      case '\n': out += "\\n"; break;
      case '\r': out += "\\r"; break;
      case '\t': out += "\\t"; break;
      case '\b': out += "\\b"; break;
      case '\f': out += "\\f"; break;
      default:
        out += "\\u00";
        out += kHex[c >> 4];
        out += kHex[c & 15];
    }
  }
  out.append(text, plain);
  out += '"';
}

std::string WriteJson(const Json& value) {
  std::string out;
  Write(out, value, -1);
  return out;
}

std::string WriteJsonIndented(const Json& value) {
  std::string out;
  Write(out, value, 0);
  return out;
}

const Json* Find(const Json& object, std::string_view key) {
  return object.is_object() ? object.get_object().if_contains(key) : nullptr;
}

const Json* Find(const JsonObject& object, std::string_view key) { return object.if_contains(key); }

std::optional<std::string> TryText(const Json* value) {
  if (!value || value->is_null()) return std::nullopt;
  if (value->is_string()) return std::string(value->get_string());
  if (value->is_bool()) return value->get_bool() ? "True" : "False";
  if (value->is_double()) return PlainNumber(value->get_double());
  return WriteJson(*value);
}

std::optional<double> TryNumber(const Json* value) {
  if (!value) return std::nullopt;
  if (value->is_double()) return value->get_double();
  if (value->is_int64()) return static_cast<double>(value->get_int64());
  if (value->is_uint64()) return static_cast<double>(value->get_uint64());
  if (value->is_bool()) return value->get_bool() ? 1 : 0;
  if (value->is_string()) return ParseNumber(value->get_string());
  return std::nullopt;
}

std::optional<int64_t> TryInt(const Json* value) {
  if (!value) return std::nullopt;
  if (value->is_int64()) return value->get_int64();
  if (value->is_string()) {
    std::string_view text = Trim(value->get_string());
    int64_t whole = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), whole);
    if (error == std::errc() && end == text.data() + text.size()) return whole;
  }
  auto number = TryNumber(value);
  if (!number || !(std::abs(*number) < 9.2e18)) return std::nullopt;
  return static_cast<int64_t>(std::nearbyint(*number));  // half to even
}

std::optional<bool> TryBool(const Json* value) {
  if (!value) return std::nullopt;
  if (value->is_bool()) return value->get_bool();
  if (value->is_string()) {
    std::string text = LowerAscii(Trim(value->get_string()));
    if (text == "true") return true;
    if (text == "false") return false;
    return std::nullopt;
  }
  auto number = TryNumber(value);
  if (!number) return std::nullopt;
  return *number != 0;
}

std::string TextOf(const Json* value, std::string_view fallback) {
  return TryText(value).value_or(std::string(fallback));
}
int64_t IntOf(const Json* value, int64_t fallback) { return TryInt(value).value_or(fallback); }
int32_t Int32Of(const Json* value, int32_t fallback) {
  int64_t whole = IntOf(value, fallback);
  return std::in_range<int32_t>(whole) ? static_cast<int32_t>(whole) : fallback;
}
double NumberOf(const Json* value, double fallback) { return TryNumber(value).value_or(fallback); }
bool BoolOf(const Json* value, bool fallback) { return TryBool(value).value_or(fallback); }

std::string PlainNumber(double value) {
  if (!std::isfinite(value)) return "null";
  char buffer[400];
  auto [end, error] = std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::fixed);
  return error == std::errc() ? std::string(buffer, end) : "0";
}

}  // namespace platform
