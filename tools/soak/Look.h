// What a screen shows: every text, picture and control, in lines that can be compared with another look.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "platform/draw/Picture.h"
#include "platform/objects/Node.h"

namespace soak {

using namespace platform;

class Look {
 public:
  Look() = default;
  // At everything below it that is visible.
  explicit Look(const Node& root);

  // What only one of the two shows: "- Friends/Friend/Nickname: Roya" for this one's, "+ ..." for the
  // other's. Whatever may differ for a good reason is left out.
  std::vector<std::string> DifferencesTo(const Look& other) const;

  const std::multimap<std::string, std::string>& Texts() const { return texts; }  // by place

 private:
  void Add(const Node& node);
  std::multimap<std::string, std::string> texts, states;
  std::vector<Picture> pictures;  // kept alive, because their addresses are compared
};

// Latin digits without separators: "۱۲٬۰۰۰" and "12000" are one number.
std::string Plain(std::string_view text);

}  // namespace soak
