#include "platform/objects/Views.h"

#include <map>

namespace platform::Views {
namespace {

// Views may be registered while the program loads.
auto& Builders() {
  static auto& builders = *new std::map<std::string, Builder, std::less<>>;
  return builders;
}

}  // namespace

void Register(std::string path, Builder builder) { Builders()[std::move(path)] = std::move(builder); }

Node* Make(std::string_view path, Node& parent) {
  auto found = Builders().find(path);
  return found == Builders().end() ? nullptr : &found->second(parent);
}

}  // namespace platform::Views
