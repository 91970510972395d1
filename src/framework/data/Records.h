// Small records that several services share.
#pragma once

#include <string>
#include <utility>

#include "platform/Json.h"

namespace framework {

// Names an entity of the server under a key of whoever holds it.
struct KeyEntityData {
  std::string Key, EntityGroup, EntityName;

  static KeyEntityData Parse(const JsonObject& data);
};

// How a call of a service ended, for the callback that waits for it.
template <class T>
struct FuncResult {
  T Item{};
  bool Success = false;
  std::string ErrorMessage;

  static FuncResult Successful(T data) { return Make(std::move(data), true, {}); }
  static FuncResult Error(std::string error) { return Make(T{}, false, std::move(error)); }
  static FuncResult Make(T data, bool success, std::string error) {
    return {std::move(data), success, std::move(error)};
  }
};

}  // namespace framework
