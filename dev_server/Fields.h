// Saves records as JSON and loads them again. A record lists its members in one function:
//
//   struct Ban {
//     std::string reason;
//     DateTime until;
//     void Fields(auto&& field) { field("Reason", reason), field("Until", until); }
//   };
//   Json json = Save(ban);
//   Load(json, ban);        // what the file lacks keeps its value
#pragma once

#include <map>
#include <set>
#include <vector>

#include "dev_server/Common.h"

namespace dev_server {

template <class T>
concept Record = requires(T& record) {
  record.Fields([](const char*, auto&) {});
};
template <class T>
concept MapByText = requires {
  typename T::mapped_type;
};
template <class T>
concept SetOfTexts = std::same_as<T, std::set<std::string>>;

template <class T>
Json Save(const T& value) {
  if constexpr (Record<T>) {
    JsonObject object;
    // Only reads: Fields can't be const, since loading uses it too.
    const_cast<T&>(value).Fields([&](const char* key, auto& member) { object[key] = Save(member); });
    return object;
  } else if constexpr (std::same_as<T, DateTime>) {
    return Json(value.Iso());
  } else if constexpr (std::is_constructible_v<Json, const T&>) {
    return Json(value);
  } else if constexpr (MapByText<T>) {
    JsonObject object;
    for (auto& [key, item] : value) object[key] = Save(item);
    return object;
  } else {
    JsonArray array;
    for (auto& item : value) array.push_back(Save(item));
    return array;
  }
}

template <class T>
void Load(const Json& json, T& value) {
  if constexpr (Record<T>) {
    value.Fields([&](const char* key, auto& member) {
      if (const Json* found = Find(json, key)) Load(*found, member);
    });
  } else if constexpr (std::same_as<T, DateTime>) {
    value = DateTime::Parse(TextOf(&json)).value_or(value);
  } else if constexpr (std::same_as<T, bool>) {
    value = BoolOf(&json, value);
  } else if constexpr (std::integral<T>) {
    value = static_cast<T>(IntOf(&json, value));
  } else if constexpr (std::floating_point<T>) {
    value = static_cast<T>(NumberOf(&json, value));
  } else if constexpr (std::same_as<T, std::string>) {
    value = TextOf(&json);
  } else if constexpr (std::same_as<T, JsonObject>) {
    value = json.is_object() ? json.get_object() : JsonObject();
  } else if constexpr (MapByText<T>) {
    if (json.is_object())
      for (auto& item : json.get_object()) Load(item.value(), value[std::string(item.key())]);
  } else if constexpr (SetOfTexts<T>) {
    if (json.is_array())
      for (auto& item : json.get_array()) value.insert(TextOf(&item));
  } else {
    if (json.is_array())
      for (auto& item : json.get_array()) Load(item, value.emplace_back());
  }
}

}  // namespace dev_server
