// Two whole numbers of the player that stand under one node of a data tree and that only the server changes:
// coins and cash, experience and trophies.
#pragma once

#include <array>
#include <optional>

#include "framework/data/FlexData.h"

namespace economy {

// A value that is missing, no number or below 0 is ignored: the last valid one stays.
class PlayerNumbers : public Tracked {
 public:
  using Tree = FlexData (*)();
  PlayerNumbers(Tree tree, const char* node, const char* first, const char* second)
      : tree(tree), nodeName(node), keys{first, second} {}

  std::array<Event<int32_t>, 2> onChange;  // with the new value

  int32_t Read(size_t which);
  void Tell();    // raises both events, also if nothing has changed
  void Follow();  // call after each login, which brings new trees; for another account both begin at 0

 private:
  std::optional<int32_t> Present(size_t which) const;
  void Heard(const std::string& key);

  Tree tree;
  const char* nodeName;
  std::array<const char*, 2> keys;
  std::array<int32_t, 2> last{};
  std::string account;
  std::optional<FlexData> observed;
  Subscription subscription;
};

}  // namespace economy
