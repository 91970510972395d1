#include "dev_server/Server.h"

#include <fmt/format.h>

#include "framework/data/BinaryUtil.h"

namespace dev_server {
namespace {

// What this thread has worked, in seconds.
double Worked() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
}

// The number of a request that isn't read any further: it stands near the beginning.
std::string RequestId(std::string_view text) {
  constexpr std::string_view kKey = R"("id":")";
  size_t at = text.substr(0, 300).find(kKey);
  if (at == text.npos) return "";
  text = text.substr(at + kKey.size(), 64);
  return std::string(text.substr(0, text.find('"')));
}

std::string Who(const Connection& connection) {
  return connection.account ? connection.account->id : std::string("someone");
}

// The soak fails on this line: an app has misspelt something.
void TellUnknown(const Connection& from, std::string_view name) {
  Log::Warning(fmt::format("[Server] {} asks for the unknown \"{}\".", Who(from), name));
}

JsonObject AnswerOf(const std::string& id, JsonObject result) {
  return {{"type", "Response"}, {"data", JsonObject{{"id", id}, {"result", std::move(result)}}}};
}
Bytes ResultOf(const std::string& id, const Json& value, const std::string& error) {
  ByteWriter writer;
  writer.Byte(2).ShortText(id).Bool(error.empty()).ShortText(error).Text(TextOf(&value));
  return std::move(writer.data);
}

DateTime MachineTime() {
  return DateTime::FromUnixSeconds(
      std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count());
}

Json AsJson(const Value& value) {
  return std::visit(
      [](const auto& held) -> Json {
        using T = std::decay_t<decltype(held)>;
        if constexpr (std::same_as<T, FlexData>)
          return held.ToJObject();
        else if constexpr (std::same_as<T, char16_t>)
          return Json(static_cast<int64_t>(held));
        else if constexpr (std::is_constructible_v<Json, const T&>)
          return Json(held);
        else
          return nullptr;
      },
      value);
}

}  // namespace

// --- Connection and Answer

void Connection::Post(Letter letter) {
  Server::Round round(server);  // if none stands, it goes out now
  posted.push_back(std::move(letter));
}

void Reply::Send(std::function<void(Connection& to)> send,
                 std::function<void(Connection& to)> afterwards) const {
  auto connection = to.lock();
  if (!connection || fault.drop) return;
  auto deliver = [to = to, times = fault.repeat ? 2 : 1, send = std::move(send),
                  afterwards = std::move(afterwards)] {
    auto connection = to.lock();
    if (!connection || !connection->link) return;
    Server::TellNews(*connection);
    for (int i = 0; i < times; ++i) send(*connection);
    if (afterwards) afterwards(*connection);
  };
  if (fault.delay > 0)
    connection->server.After(fault.delay, deliver);
  else
    deliver();
}

void Answer::operator()(JsonObject result, std::function<void(Connection& to)> afterwards) const {
  Send([message = AnswerOf(id, std::move(result))](Connection& to) { to.Send(message); },
       std::move(afterwards));
}

void Result::Send(const Json& value, const std::string& error) const {
  Reply::Send([frame = ResultOf(id, value, error)](Connection& to) { to.Send(frame); });
}

// --- Life

Server::Server(Settings given) : settings(std::move(given)), start(settings.begin.value_or(MachineTime())) {
  if (!settings.data.empty()) {
    store = std::make_unique<Store>(settings.data);
    store->Read(world);
  }
  // While it is ahead of the machine's clock it goes on by what that has gained; by a day at most, since that
  // may just have been corrected.
  if (start < world.clock)
    start = std::clamp(start + TimeSpan::FromSeconds(world.ahead), world.clock,
                       world.clock + TimeSpan::FromSeconds(86'400));
  if (world.accounts.empty()) world.Settle(settings.sample, Utc());
  AddServices(*this);
}

Server::~Server() { Save(); }

bool Server::Save() {
  if ((Utc() - world.clock).Seconds() > 60)  // once a minute
    world.clock = Utc(), world.ahead = std::max(0.0, (Utc() - MachineTime()).Seconds());
  bool failed = store && !store->Write(world);
  if (failed && !savesInVain)
    Log::Error("[Server] The world cannot be written to " + settings.data.string() + ".");
  savesInVain = failed;
  return !failed;
}

void Server::EndRound() {
  if (rounds == 1) {
    for (auto& connection : connections) TellNews(*connection);
    if (Save())  // else it waits: the next round tries again
      for (auto& connection : connections)
        for (auto& letter : std::exchange(connection->posted, {}))
          std::visit([&](auto& message) { connection->link->Send(std::move(message)); }, letter);
  }
  --rounds;
}

// --- Registration

void Server::OnGreeting(const std::string& name, Greeting handler) { requests[name] = std::move(handler); }

void Server::OnRequest(const std::string& name, LateRequest handler) {
  requests[name] = [handler = std::move(handler)](Connection& from, const JsonObject& input, Answer answer) {
    if (from.account)
      handler(*from.account, input, answer);
    else
      answer({{"Error", "NotLoggedIn"}});
  };
}

void Server::OnRequest(const std::string& name, Request handler) {
  OnRequest(name, [handler = std::move(handler)](Account& me, const JsonObject& input, Answer answer) {
    answer(handler(me, input));
  });
}

void Server::OnMessage(const std::string& type, Message handler) { messages[type] = std::move(handler); }
void Server::OnCall(const std::string& procedure, LateCall handler) { calls[procedure] = std::move(handler); }
void Server::OnCall(const std::string& procedure, Call handler) {
  OnCall(procedure, [handler = std::move(handler)](Account& me, const JsonArray& arguments, Result result) {
    result(handler(me, arguments));
  });
}
void Server::OnFrame(uint8_t kind, Frame handler) { frames[kind] = std::move(handler); }
void Server::OnPage(const std::string& path, Page handler) { pages[path] = std::move(handler); }
void Server::OnContent(Content handler) { contents.push_back(std::move(handler)); }
void Server::OnArrival(Change handler) { arrivals.push_back(std::move(handler)); }
void Server::OnDeparture(Change handler) { departures.push_back(std::move(handler)); }
void Server::OnAway(Change handler) { aways.push_back(std::move(handler)); }
void Server::OnNewLook(Change handler) { newLooks.push_back(std::move(handler)); }

std::vector<std::string> Server::Procedures() const {
  std::vector<std::string> names;
  for (auto& [name, handler] : requests) names.push_back(name);
  for (auto& [name, handler] : calls) names.push_back(name);
  for (auto& [type, handler] : messages) names.push_back("message:" + type);
  for (auto& [kind, handler] : frames) names.push_back("frame:" + std::to_string(kind));
  for (auto& [path, handler] : pages) names.push_back(path);
  return names;
}

// --- Players

Connection* Server::Find(std::string_view accountId) {
  auto found = online.find(accountId);
  return found == online.end() ? nullptr : found->second;
}

bool Server::IsOnline(const Account& account) {
  return account.resident ? account.residentOnline : Find(account.id) != nullptr;
}

void Server::Tell(std::string_view accountId, const JsonObject& push) {
  if (Connection* connection = Find(accountId)) connection->Send(push);
}

void Server::TakeOver(Connection& connection, Account& account) {
  auto others = connections;
  for (auto& other : others)
    if (other.get() != &connection && other->account == &account) {
      other->link->End();
      Disconnect(*other);
    }
  if (connection.account != &account) Depart(connection);  // one client may change accounts
  connection.account = &account;
}

void Server::Depart(Connection& connection) {
  if (!connection.account) return;
  if (std::exchange(connection.online, false)) {
    online.erase(connection.account->id);
    Log::Info(fmt::format("[Server] {} has left.", Who(connection)));
  }
  world.Edit(*connection.account);
  for (auto& handler : departures) handler(*connection.account);
}

JsonObject Server::ContentOf(Account& account) {
  JsonObject content;
  for (auto& fill : contents) fill(account, content);
  return content;
}

void Server::Arrive(Connection& connection) {
  if (!connection.account) return;  // another session has taken it over meanwhile
  bool again = std::exchange(connection.online, true);
  online[connection.account->id] = &connection;
  if (!again) Log::Info(fmt::format("[Server] {} is online.", Who(connection)));
  for (auto& handler : arrivals) handler(*connection.account);
}

void Server::LooksNew(Account& account) {
  for (auto& handler : newLooks) handler(account);
}

void Server::TellNews(Connection& connection) {
  auto tell = [&](const char* domain, JsonObject& news) {
    if (news.empty() || !connection.online) return;
    connection.Send({{"type", "FlexData.Update"}, {"DomainName", domain}, {"Diff", std::exchange(news, {})}});
  };
  tell("Client", connection.clientNews);
  tell("Profile", connection.profileNews);
}

// --- Time

void Server::After(double seconds, std::function<void()> work) {
  due.emplace(now + std::max(seconds, 0.0), std::move(work));
}

void Server::Advance(double seconds) {
  Round round(*this);
  double until = now + seconds;
  while (!due.empty() && due.begin()->first <= until) {
    auto node = due.extract(due.begin());
    now = std::max(now, node.key());
    try {
      node.mapped()();
    } catch (const std::exception& error) {
      Log::Exception(fmt::format("[Server] Timed work failed: {}", error.what()));
    }
  }
  now = std::max(now, until);
}

double Server::UntilNext() const { return due.empty() ? 1.0 : std::max(due.begin()->first - now, 0.0); }

// --- The wire

std::shared_ptr<Connection> Server::Connect(std::unique_ptr<Link> link) {
  connections.push_back(std::make_shared<Connection>(*this, std::move(link)));
  return connections.back();
}

void Server::SetAway(Connection& connection, bool away) {
  if (!connection.link || connection.away == away) return;
  Round round(*this);
  connection.away = away;
  if (connection.online)
    for (auto& handler : aways) handler(*connection.account);
}

void Server::Disconnect(Connection& connection) {
  auto held = connection.shared_from_this();
  if (std::erase(connections, held) == 0) return;
  Round round(*this);
  Depart(connection);
  connection.account = nullptr;
  connection.link = nullptr;
}

// Counts what a message costs until it has been dealt with.
struct Server::Bill {
  Bill(Connection& from, size_t size) : from(from), size(static_cast<double>(size)) {}
  ~Bill() { from.server.WorkOf(from).left -= Limits::kEachMessage + size + 1e6 * (Worked() - begin); }
  Connection& from;
  double size, begin = Worked();
};

// Guests have a little of their own, and when that is used up one allowance between them.
Allowance& Server::WorkOf(Connection& from) {
  return from.account ? from.account->work : from.work.left > 0 ? from.work : guests;
}

bool Server::HasRoom() const { return !savesInVain && (!store || store->HasRoom()); }

const char* Server::WhyNot(Connection& from, size_t size) {
  if (savesInVain) return "NoRoom";
  const char* why = size > Limits::kLongest ? "TooLong" : WorkOf(from).Has(now) ? nullptr : "TooMuch";
  if (why && ++counts["refused"] % 1000 == 1)
    Log::Warning(fmt::format("[Server] {} sends too much: {} bytes now.", Who(from), size));
  return why;
}

void Server::Receive(Connection& from, std::string_view text) {
  if (!from.link) return;
  auto held = from.shared_from_this();
  if (const char* why = WhyNot(from, text.size())) {
    if (std::string id = RequestId(text); !id.empty())
      from.link->Send(WriteJson(AnswerOf(id, {{"Error", why}})));  // at once: nothing has changed
    return;
  }
  Bill bill(from, text.size());
  const JsonObject object = ParseSent(text);
  if (object.empty())
    return Log::Warning(
        fmt::format("[Server] {} sent {} bytes that are no message.", Who(from), text.size()));
  std::string type = Text(object, "type");
  Round round(*this);
  if (from.account) world.Edit(*from.account);
  try {
    if (type == "Request") {
      const JsonObject& data = Part(object, "data");
      std::string name = Text(data, "name");
      if (text.size() > Limits::kLongestUsual && name != "Login" && name != "FlexData.Update")
        return Answer{{held, Text(data, "id")}}({{"Error", "TooLong"}});
      Answered(from, name, data);
    } else if (auto handler = messages.find(type); handler != messages.end()) {
      if (from.account && text.size() <= Limits::kLongestUsual) handler->second(*from.account, object);
    } else {
      TellUnknown(from, type);
    }
  } catch (const std::exception& error) {
    Log::Exception(fmt::format("[Server] \"{}\" from {} failed: {}", type, Who(from), error.what()));
  }
}

void Server::Answered(Connection& from, const std::string& name, const JsonObject& data) {
  Answer answer{{from.weak_from_this(), Text(data, "id"), faults.Take(name)}};
  if (answer.fault.refuse) return answer({{"Error", "Refused"}});
  if (auto& instead = answer.fault.instead) return answer(*instead);
  auto handler = requests.find(name);
  if (handler == requests.end()) {
    TellUnknown(from, name);
    return answer({{"Error", "NotFoundRequestName"}});
  }
  // Whoever comes back to a match may do so: there is room for that.
  if (!HasRoom() && name != "Login" && name != "Content") return answer({{"Error", "NoRoom"}});
  if (settings.verbose) Log::Info(fmt::format("[Server] {} asks {}", Who(from), name));
  ++counts["requests"];
  handling = name;
  try {
    handler->second(from, Part(data, "input"), answer);
  } catch (const std::exception& error) {
    Log::Exception(fmt::format("[Server] {} for {} failed: {}", name, Who(from), error.what()));
    answer({{"Error", "ServerError"}});
  }
  handling.clear();
}

void Server::Browse(const WebRequest& request) {
  std::string path = request.target.substr(0, request.target.find('?'));
  AnswerFault fault = faults.Take(path);
  if (fault.drop) return;
  if (fault.refuse || fault.instead) return request.answer(404, "text/plain", "");
  After(fault.delay, [this, request, path] {
    auto page = std::ranges::find_if(pages, [&](auto& page) { return path.starts_with(page.first); });
    if (page == pages.end()) return request.answer(404, "text/plain", "");
    if (!readers.Has(now)) return request.answer(429, "text/plain", "");
    double begin = Worked();
    page->second(request);
    readers.left -= Limits::kEachMessage + 1e6 * (Worked() - begin);
  });
}

void Server::Receive(Connection& from, ByteView bytes) {
  if (!from.account) return;
  auto held = from.shared_from_this();
  ByteReader reader(bytes);
  uint8_t kind = reader.Byte();
  if (const char* why = WhyNot(from, bytes.size())) {
    reader.ShortText(), reader.ShortText();
    if (std::string id = reader.ShortText(); kind == 1 && !reader.Failed())
      from.link->Send(ResultOf(id, "", why));
    return;
  }
  Bill bill(from, bytes.size());
  Round round(*this);
  try {
    if (kind == 1)
      EntityCall(from, reader);
    else if (auto handler = frames.find(kind); handler != frames.end())
      handler->second(*from.account, reader);
  } catch (const std::exception& error) {
    Log::Exception(fmt::format("[Server] A frame from {} failed: {}", Who(from), error.what()));
  }
}

void Server::EntityCall(Connection& from, ByteReader& reader) {
  std::string group = reader.ShortText(), entity = reader.ShortText(), id = reader.ShortText(),
              procedure = reader.ShortText();
  auto values = BinaryUtil::ReadParams(reader);
  if (reader.Failed() || !values)
    return Log::Warning(fmt::format("[Server] {} sent a damaged call.", Who(from)));

  std::string name = group + ">" + entity + ">" + procedure;
  if (settings.verbose) Log::Info(fmt::format("[Server] {} calls {}", Who(from), name));
  ++counts["calls"];
  Result result{{from.weak_from_this(), id, faults.Take(name)}};
  if (result.fault.refuse) return result.Refuse("Refused");
  if (auto& instead = result.fault.instead) return result(Json(*instead));
  auto call = calls.find(name);
  if (call == calls.end()) {
    TellUnknown(from, name);
    return result.Refuse("NotAvailable");
  }
  if (!HasRoom()) return result.Refuse("NoRoom");

  JsonArray arguments;
  for (const Value& value : *values) arguments.push_back(AsJson(value));
  world.Edit(*from.account);
  handling = name;
  try {
    call->second(*from.account, arguments, result);
  } catch (const Refusal& refusal) {
    result.Refuse(refusal.error);
  } catch (const std::exception& failure) {
    Log::Exception(fmt::format("[Server] {} for {} failed: {}", name, Who(from), failure.what()));
    result.Refuse("ServerError");
  }
  handling.clear();
}

}  // namespace dev_server
