#include "server_client/services/ABTesting.h"

#include "platform/objects/Global.h"
#include "server_client/core/Fields.h"
#include "server_client/services/Services.h"

namespace server_client {
namespace QuarnServer::ABTesting {
namespace {

Global<std::vector<Item>> abTestingItems;

}  // namespace

Item Item::Parse(const JsonObject& jObject) {
  static constexpr std::array<std::string_view, 5> kGroups = {"A", "B", "C", "D", "None"};
  return {TextIn(jObject, "Name"),
          MemberNamed<GroupType>(TextIn(jObject, "Group"), kGroups).value_or(GroupType::None),
          TextIn(jObject, "Dimension")};
}

bool Exist(std::string_view Name) {
  return std::any_of(abTestingItems->begin(), abTestingItems->end(),
                     [&](const Item& item) { return item.Name == Name; });
}
bool Exist(std::string_view Name, GroupType groupType) {
  return std::any_of(abTestingItems->begin(), abTestingItems->end(),
                     [&](const Item& item) { return item.Name == Name && item.Group == groupType; });
}
std::vector<Item> GetItems() { return *abTestingItems; }

}  // namespace QuarnServer::ABTesting

void AddABTesting(Registry& registry) {
  using namespace QuarnServer::ABTesting;
  registry.OnContent(ContentStep::ABTestings, [](const JsonObject& content) {
    *abTestingItems = ParseReadable<Item>(NeedArray(content, "ABTestings"));
  });
}

}  // namespace server_client
