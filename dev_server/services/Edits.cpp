// What players change by themselves: their data trees and the numbers that clients may count.
#include <set>

#include "dev_server/DataTrees.h"
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

bool IsCountedByServer(const std::string& resource) {
  static const std::set<std::string> names = {"Trophy", "WeeklyWins"};
  return names.contains(resource);
}

}  // namespace

void AddEdits(Server& server) {
  server.OnRequest("FlexData.Update", [&](Account& me, const JsonObject& input) -> JsonObject {
    std::string domain = Text(input, "DomainName");
    if (domain == "Client" || domain == "Profile")
      server.Get<DataTrees>().TakeEdits(me, domain == "Client" ? Tree::Client : Tree::Profile,
                                        Part(input, "Diff"));
    return {};  // the server's own changes go out just before this
  });

  auto change = [&](Account& me, const JsonObject& data, bool add) {
    std::string name = Text(data, "ResourceName");
    double amount = NumberOf(Find(data, "Value"));
    if (name.empty() || !std::isfinite(amount)) return;
    Resource& resource = me.resources[name];
    if (!IsCountedByServer(name)) {
      resource.value = add ? resource.value + amount : amount;
      return;
    }
    server.Tell(me.id, {{"type", "Resource.Set"},
                        {"ResourceName", name},
                        {"BeforValue", Number(add ? resource.value + amount : amount)},
                        {"AfterValue", Number(resource.value)}});
  };
  server.OnMessage("Resource.Set",
                   [=](Account& me, const JsonObject& message) { change(me, Part(message, "Data"), false); });
  server.OnMessage("Resource.Earn",
                   [=](Account& me, const JsonObject& message) { change(me, Part(message, "Data"), true); });

  // Heard and not needed here.
  for (auto type : {"Advertisement.SetId", "Analytics.AddEvent", "Firebase.SetToken"})
    server.OnMessage(type, [](Account&, const JsonObject&) {});
  // Answers to what the control made the server ask.
  server.OnMessage("Response", [&](Account&, const JsonObject& message) {
    ++server.counts["answers"];
    server.lastAnswer = Part(message, "Data");
  });
}

}  // namespace dev_server
