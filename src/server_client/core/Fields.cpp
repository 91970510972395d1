#include "server_client/core/Fields.h"

#include <fmt/format.h>

#include "platform/Log.h"

namespace server_client {
namespace {

template <class T>
T Need(std::optional<T> value, std::string_view key) {
  if (!value) throw BadField(key);
  return *value;
}

Json NeedJsonText(const JsonObject& object, std::string_view key) {
  const Json* member = Find(object, key);
  if (!member || !member->is_string()) throw BadField(key);
  std::optional<Json> json = ParseJson(member->get_string());
  if (!json) throw BadField(key);
  return std::move(*json);
}

}  // namespace

BadField::BadField(std::string_view key)
    : std::runtime_error(fmt::format("\"{}\" is missing or has another form.", key)) {}

void LogLeftOut(const BadField& reason) {
  Log::Warning(std::string("One of a list is left out: ") + reason.what());
}

int32_t NeedInt(const JsonObject& object, std::string_view key) {
  int64_t value = Need(TryInt(Find(object, key)), key);
  if (value < INT32_MIN || value > INT32_MAX) throw BadField(key);
  return static_cast<int32_t>(value);
}

double NeedNumber(const JsonObject& object, std::string_view key) {
  return Need(TryNumber(Find(object, key)), key);
}
bool NeedBool(const JsonObject& object, std::string_view key) {
  return Need(TryBool(Find(object, key)), key);
}

DateTime NeedDate(const JsonObject& object, std::string_view key) {
  return Need(DateTime::Parse(TextIn(object, key)), key);
}
TimeSpan NeedSpan(const JsonObject& object, std::string_view key) {
  return Need(TimeSpan::Parse(TextIn(object, key)), key);
}

const JsonObject& NeedObject(const JsonObject& object, std::string_view key) {
  const Json* member = Find(object, key);
  if (!member || !member->is_object()) throw BadField(key);
  return member->get_object();
}

const JsonArray& NeedArray(const JsonObject& object, std::string_view key) {
  const Json* member = Find(object, key);
  if (!member || !member->is_array()) throw BadField(key);
  return member->get_array();
}

JsonObject NeedObjectText(const JsonObject& object, std::string_view key) {
  Json json = NeedJsonText(object, key);
  if (!json.is_object()) throw BadField(key);
  return std::move(json.get_object());
}

JsonArray NeedArrayText(const JsonObject& object, std::string_view key) {
  Json json = NeedJsonText(object, key);
  if (!json.is_array()) throw BadField(key);
  return std::move(json.get_array());
}

std::string TextIn(const JsonObject& object, std::string_view key) { return TextOf(Find(object, key)); }

const JsonObject* FilledObject(const JsonObject& object, std::string_view key) {
  const Json* member = Find(object, key);
  return member && member->is_object() && !member->get_object().empty() ? &member->get_object() : nullptr;
}

JsonObject ObjectOrEmpty(const JsonObject& object, std::string_view key) {
  const Json* member = Find(object, key);
  return member && !member->is_null() ? NeedObject(object, key) : JsonObject();
}

}  // namespace server_client
