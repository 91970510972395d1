#include "dev_server/Control.h"

#include <fmt/format.h>

#include "dev_server/DataTrees.h"
#include "dev_server/VoiceRelay.h"
#include "dev_server/services/Entities.h"
#include "dev_server/services/Matches.h"
#include "dev_server/services/Periods.h"
#include "dev_server/services/PhoneProofs.h"
#include "dev_server/services/Services.h"
#include "dev_server/services/Upkeep.h"
#include "framework/util/Numbers.h"
#include "platform/device/Files.h"

namespace dev_server {

// What is left of a line.
struct Control::Words {
  std::string_view rest;

  std::string Next() {
    rest = Trim(rest);
    size_t end = std::min(rest.find(' '), rest.size());
    std::string word(rest.substr(0, end));
    rest = Trim(rest.substr(end));
    return word;
  }
  double Number(double fallback) { return ParseDouble(Next()).value_or(fallback); }
  int32_t Whole(int32_t fallback) { return ParseInt(Next()).value_or(fallback); }
};

struct Control::Command {
  const char *name, *use, *does;
  void (Control::*run)(Words& words);
};

// WHO is an account's id, the short id that players see, or "all".
const std::vector<Control::Command>& Control::Commands() {
  static const std::vector<Command> commands = {
      {"network", "network ok|refuse|silence|close|no-listener", "what happens to every connection",
       &Control::Network},
      {"cut", "cut WHO", "breaks the link without a word; the client may resume", &Control::Connections},
      {"end", "end WHO", "ends the session", &Control::Connections},
      {"answer", "answer REQUEST|* late SECONDS|twice|never|refused|JSON [TIMES]",
       "spoils the answers of a request or a call, such as Manager>Booster>GetBoosterConfig",
       &Control::Answers},
      {"answers", "answers ok", "no answer is spoilt any more", &Control::Answers},
      {"login", "login STATUS|JSON|ok", "what every login gets, such as ServerError or a whole reply",
       &Control::Login},
      {"maintenance", "maintenance SECONDS|off", "announces it and refuses logins", &Control::Maintenance},
      {"version", "version HIGHEST [LOWEST]", "newer than the app's: offered; a lowest above it: demanded",
       &Control::Version},
      {"ban", "ban WHO 3D|5H|20M|off [REASON]", "limits an account for days, hours or minutes",
       &Control::Ban},
      {"shadow", "shadow WHO HOURS|off", "what an account writes in chats reaches nobody", &Control::Shadow},
      {"sms", "sms NUMBER [CODE]",
       "a phone's message arrives and proves its number; the newest code without one", &Control::Sms},
      {"voice", "voice ok|refuse|drop", "what happens to the links of the voice rooms", &Control::Voice},
      {"time", "time hold|go", "the clocks of all matches", &Control::Time},
      {"speed", "speed N", "the server's clock runs N times as fast", &Control::Speed},
      {"forward", "forward 3D|5H|20M|day|week|month",
       "the server's clock jumps: so far, or to the next day, week or month", &Control::Forward},
      {"lose", "lose METHOD [TIMES]", "a relayed call gets lost, such as Net_PlayCard", &Control::Lose},
      {"drop", "drop WHO", "the others at the table hear that the player has left", &Control::Drop},
      {"push", "push WHO JSON", "sends any message", &Control::Push},
      {"get", "get WHO URL", "lets the client fetch an address", &Control::Get},
      {"give", "give WHO COINS [CASH] [XP] [TROPHIES]", "below 0 takes away", &Control::Give},
      {"win", "win WHO [HANDS] [CUPS]", "a chest, and so many won hands (7) and cups for the boards (0)",
       &Control::Win},
      {"entity", "entity GROUP NAME [PROPERTY TYPE DATA]", "sets a property; without one removes the entity",
       &Control::Entity},
      {"save", "save FILE", "writes all that the server remembers as one JSON text", &Control::Save},
      {"quit", "quit", "saves and ends", &Control::Quit},
  };
  return commands;
}

std::string Control::Help() {
  std::string help =
      fmt::format("  {:<52} {}\n", "status", "matches, players, and rounds that went out of step");
  for (auto& command : Commands()) help += fmt::format("  {:<52} {}\n", command.use, command.does);
  return help;
}

JsonObject Control::Run(std::string_view line) {
  Words words{line};
  std::string name = words.Next();
  if (name == "status") return Status();
  for (auto& command : Commands()) {
    if (command.name != name) continue;
    // The commands that share a function want to know their name.
    if (name == "cut" || name == "end") words.rest = Trim(line);
    Server::Round round(server);
    answer = {{"Done", true}};
    try {
      (this->*command.run)(words);
    } catch (const Refusal& refusal) {
      return {{"Error", refusal.error}, {"Use", command.use}};
    }
    Log::Info(fmt::format("[Control] {}", name == "sms" ? name : line));  // numbers and codes are nobody's
    return answer;
  }
  return {{"Error", "There is no command \"" + name + "\"."}};
}

// "3D", "5H" or "20M".
double Control::SecondsOf(const std::string& time) {
  static const std::map<char, double> units = {{'D', 86400}, {'H', 3600}, {'M', 60}};
  auto unit = units.find(time.empty() ? ' ' : static_cast<char>(std::toupper(time.back())));
  auto count = ParseDouble(time.substr(0, time.size() - (time.empty() ? 0 : 1)));
  if (unit == units.end() || !count || *count < 0) throw Refusal{"How long?"};
  return *count * unit->second;
}

std::vector<Account*> Control::People(const std::string& who) {
  std::vector<Account*> people;
  if (who == "all") {
    for (auto& connection : server.Connections())
      if (connection->account) people.push_back(server.world.accounts.Edit(connection->account->id));
    return people;
  }
  const Account* account = server.world.FindAccount(who);
  if (!account) account = server.world.FindByUniqueId(who);
  if (!account) throw Refusal{"Nobody is called \"" + who + "\"."};
  return {server.world.accounts.Edit(account->id)};
}

JsonObject Control::Status() {
  JsonArray players;
  for (auto& connection : server.Connections())
    if (connection->account)
      players.push_back(JsonObject{{"AccountId", connection->account->id},
                                   {"UniqueId", connection->account->uniqueId},
                                   {"Nickname", connection->account->nickname},
                                   {"Online", connection->online},
                                   {"Away", connection->away}});
  JsonObject counts;
  for (auto& [name, count] : server.counts) counts[name] = count;
  return {{"Connections", static_cast<int64_t>(server.Connections().size())},
          {"Players", players},
          {"RunningMatches", static_cast<int64_t>(server.Get<Matches>().Running())},
          {"Mismatches", server.mismatches},
          {"Counts", counts},
          {"LastAnswer", server.lastAnswer}};
}

// --- The commands

void Control::Network(Words& words) {
  using Fault = SessionServer::Fault;
  static const std::map<std::string, Fault> faults = {{"ok", Fault::None},
                                                      {"refuse", Fault::Refuse},
                                                      {"silence", Fault::Silence},
                                                      {"close", Fault::Close},
                                                      {"no-listener", Fault::NoListener}};
  auto fault = faults.find(words.Next());
  if (fault == faults.end()) throw Refusal{"Unknown."};
  if (gate) gate->sessions.SetFault(fault->second);
}

void Control::Connections(Words& words) {
  bool end = words.Next() == "end";
  std::string who = words.Next();
  auto people = People(who);
  auto connections = server.Connections();
  for (auto& connection : connections)
    if (who == "all" || std::ranges::find(people, connection->account) != people.end()) {
      if (end)
        connection->link->End();
      else
        connection->link->Cut();
    }
}

void Control::Answers(Words& words) {
  AnswerFault fault{words.Next()};
  if (fault.request == "ok") return server.faults.answers.clear();
  if (words.rest.starts_with('{')) {
    size_t end = words.rest.rfind('}') + 1;
    fault.instead = ParseJsonObject(words.rest.substr(0, end));
    if (fault.instead->empty() && words.rest.substr(0, end) != "{}") throw Refusal{"That is no JSON object."};
    words.rest = Trim(words.rest.substr(end));
    fault.times = words.Whole(-1);
    return server.faults.answers.push_back(fault);
  }
  std::string how = words.Next();
  if (how == "late")
    fault.delay = words.Number(1);
  else if (how == "twice")
    fault.repeat = true;
  else if (how == "never")
    fault.drop = true;
  else if (how == "refused")
    fault.refuse = true;
  else
    throw Refusal{"Late, twice, never or refused?"};
  fault.times = words.Whole(-1);
  server.faults.answers.push_back(fault);
}

void Control::Login(Words& words) {
  if (words.rest.starts_with('{') && ParseJsonObject(words.rest).empty())
    throw Refusal{"That is no JSON object."};
  server.faults.loginStatus = words.rest == "ok" ? "" : words.rest;
}

void Control::Maintenance(Words& words) {
  if (words.rest == "off") return server.Get<Upkeep>().StopMaintenance();
  server.Get<Upkeep>().StartMaintenance(words.Number(600));
}

void Control::Version(Words& words) {
  server.settings.highestVersion = words.Number(1);
  server.settings.lowestVersion = words.Number(0);
}

void Control::Ban(Words& words) {
  auto people = People(words.Next());
  std::string time = words.Next();
  dev_server::Ban ban;
  if (time != "off") {
    ban = {std::string(words.rest.empty() ? "SwearWord" : words.rest), time,
           server.Utc() + TimeSpan::FromSeconds(SecondsOf(time))};
  }
  for (Account* account : people) account->ban = ban;
}

void Control::Shadow(Words& words) {
  auto people = People(words.Next());
  double hours = words.Number(0);
  for (Account* account : people) {
    account->shadowUntil = server.Utc() + TimeSpan::FromSeconds(hours * 3600);
    if (hours > 0) continue;  // the device hears of it when the player says something
    server.Get<DataTrees>().Set(*account, Tree::Client, {"limitation", "shadowUntil"}, Json(""));
  }
}

void Control::Sms(Words& words) {
  std::string number = words.Next();
  if (!server.Get<PhoneProofs>().Arrive(number, words.Next())) throw Refusal{"Nobody waits for this code."};
}

void Control::Voice(Words& words) {
  using Fault = VoiceRelay::Fault;
  std::string how = words.Next();
  server.Get<VoiceRelay>().SetFault(how == "refuse" ? Fault::Refuse
                                    : how == "drop" ? Fault::Drop
                                                    : Fault::None);
}

void Control::Save(Words& words) {
  if (!Files::Replace(words.rest, WriteJson(dev_server::Save(server.world))))
    throw Refusal{"It cannot be written."};
}

void Control::Time(Words& words) { server.faults.holdTime = words.Next() == "hold"; }

void Control::Forward(Words& words) {
  static const std::map<std::string, Span> spans = {
      {"day", Span::Day}, {"week", Span::Week}, {"month", Span::Month}};
  auto& periods = server.Get<Periods>();
  std::string time = words.Next();
  if (auto span = spans.find(time); span != spans.end())
    periods.Forward((Periods::EndOf(span->second, periods.Now(span->second)) - server.Utc()).Seconds() + 1);
  else
    periods.Forward(SecondsOf(time));
  answer["ServerTime_utc"] = server.Utc().Iso();
}

void Control::Speed(Words& words) { server.settings.speed = std::max(words.Number(1), 0.01); }

void Control::Lose(Words& words) {
  server.faults.lostCall = words.Next();
  server.faults.lostCalls = words.Whole(1);
}

void Control::Drop(Words& words) {
  for (Account* account : People(words.Next()))
    if (Match* match = server.Get<Matches>().Of(*account)) match->Leave(*match->MemberOf(*account));
}

void Control::Push(Words& words) {
  auto people = People(words.Next());
  JsonObject message = ParseJsonObject(words.rest);
  if (message.empty()) throw Refusal{"That is no JSON object."};
  for (Account* account : people) server.Tell(account->id, message);
}

void Control::Get(Words& words) {
  for (Account* account : People(words.Next()))
    server.Tell(account->id, {{"type", "Request"},
                              {"Name", "WebRequest:GET"},
                              {"Id", server.world.NewId("get")},
                              {"Input", JsonObject{{"Url", words.rest}}}});
}

void Control::Win(Words& words) {
  auto people = People(words.Next());
  int hands = words.Whole(7), cups = words.Whole(0);
  for (Account* account : people) {
    GiveChest(*account);
    CountWonHands(server, *account, hands);
    CountCups(server, *account, cups);
  }
}

void Control::Give(Words& words) {
  auto people = People(words.Next());
  int64_t coins = words.Whole(0), cash = words.Whole(0), xp = words.Whole(0), trophies = words.Whole(0);
  for (Account* account : people) {
    server.Get<DataTrees>().Earn(*account, {coins, cash});
    server.Get<DataTrees>().AddProgress(*account, xp, trophies);
  }
}

void Control::Entity(Words& words) {
  std::string group = words.Next(), name = words.Next(), property = words.Next(), type = words.Next();
  if (name.empty()) throw Refusal{"Which one?"};
  if (property.empty())
    server.Get<Entities>().Remove(group, name);
  else
    server.Get<Entities>().SetProperty(group, name, property, type, std::string(words.rest));
}

}  // namespace dev_server
