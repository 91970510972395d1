// The groups in which this player takes part in tests of the game.
#pragma once

#include <string>
#include <vector>

#include "platform/Json.h"

namespace server_client::QuarnServer::ABTesting {

enum class GroupType : int32_t { A, B, C, D, None };

struct Item {
  std::string Name;
  GroupType Group = GroupType::None;
  std::string Dimension;

  static Item Parse(const JsonObject& jObject);
};

bool Exist(std::string_view Name);
bool Exist(std::string_view Name, GroupType groupType);
std::vector<Item> GetItems();

}  // namespace server_client::QuarnServer::ABTesting
