// What players change by themselves: their data trees and the numbers that clients may count.
#include "dev_server/DataTrees.h"
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

void ChangeResource(Server& server, Account& account, const std::string& name, double value) {
  constexpr size_t kMost = 50, kLongest = 50;  // everybody who sees the player gets them too
  if (name.empty() || name.size() > kLongest || !std::isfinite(value)) return;
  if (account.resources.size() >= kMost && !account.resources.contains(name)) return;
  Resource& resource = account.resources[name];
  bool isCountedHere = name == "Trophy" || name == "WeeklyWins";
  if (!isCountedHere) return (void)(resource.value = value);
  server.Tell(account.id, {{"type", "Resource.Set"},
                           {"ResourceName", name},
                           {"BeforValue", Number(value)},
                           {"AfterValue", Number(resource.value)}});
}

}  // namespace

void EarnResource(Server& server, Account& account, const std::string& name, double amount) {
  auto known = account.resources.find(name);
  ChangeResource(server, account, name,
                 (known == account.resources.end() ? 0 : known->second.value) + amount);
}

const Service service([](Server& server) {
  server.OnRequest("FlexData.Update", [&](Account& me, const JsonObject& input) -> JsonObject {
    std::string domain = Text(input, "DomainName");
    if (domain == "Client" || domain == "Profile")
      server.Get<DataTrees>().TakeEdits(me, domain == "Client" ? Tree::Client : Tree::Profile,
                                        Part(input, "Diff"));
    return {};  // the server's own changes go out just before this
  });

  server.OnMessage("Resource.Set", [&](Account& me, const JsonObject& message) {
    const JsonObject& data = Part(message, "Data");
    ChangeResource(server, me, Text(data, "ResourceName"), NumberOf(Find(data, "Value")));
  });
  server.OnMessage("Resource.Earn", [&](Account& me, const JsonObject& message) {
    const JsonObject& data = Part(message, "Data");
    EarnResource(server, me, Text(data, "ResourceName"), NumberOf(Find(data, "Value")));
  });

  // Heard and not needed here.
  for (auto type : {"Advertisement.SetId", "Analytics.AddEvent", "Firebase.SetToken"})
    server.OnMessage(type, [](Account&, const JsonObject&) {});
  // Answers to what the control made the server ask.
  server.OnMessage("Response", [&](Account&, const JsonObject& message) {
    ++server.counts["answers"];
    server.lastAnswer = Part(message, "Data");
  });
});

}  // namespace dev_server
