// Packaged views, known by path: whoever shows one needs to know neither its class
// nor the folder it stands in.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "platform/objects/Node.h"

namespace platform::Views {

// Builds the view under `parent`, asleep.
using Builder = std::function<Node&(Node& parent)>;
void Register(std::string path, Builder builder);

// None where nothing is known by that path.
Node* Make(std::string_view path, Node& parent);

}  // namespace platform::Views
