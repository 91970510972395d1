/*
 * Plays a person against a server in the same process, with no app between them. Calls go in
 * through server.Receive, and what the server sends comes back through Ear, which stores it in its
 * owner. Ask and Call return what is stored as soon as Receive is through, so only an answer given
 * during that call counts. Come must have opened a connection before.
 */
#include "tools/soak/Neighbour.h"

#include "dev_server/services/Matches.h"
#include "framework/data/BinaryUtil.h"
#include "framework/util/Util.h"
#include "sessions/SessionFrames.h"

namespace soak {

using namespace dev_server;

struct Neighbour::Ear : Link {
  explicit Ear(Neighbour& owner) : owner(owner) {}
  void Send(std::string text) override {
    JsonObject message = ParseJsonObject(text);
    if (Text(message, "type") == "Response") owner.answer = Part(Part(message, "data"), "result");
  }
  void Send(Bytes bytes) override {
    ByteReader reader(bytes);
    if (reader.Byte() != 2) return;
    reader.ShortText();
    bool isDone = reader.Bool();
    std::string error = reader.ShortText(), value = reader.Text();
    // Text that isn't JSON is kept as a string, and a call that failed gives null.
    owner.result = isDone ? ParseJson(value).value_or(Json(value)) : Json(nullptr);
  }
  void End() override {}
  void Cut() override {}
  Neighbour& owner;
};

Neighbour::Neighbour(Server& server, std::string key, const std::string& name)
    : server(server), key(std::move(key)) {
  dev_server::Account& account = server.world.NewAccount(server.settings.sample, server.Utc());
  id = account.id;
  token = account.token;
  account.nickname = name;
  Come();
}

void Neighbour::Come() {
  if (connection) return;
  connection = server.Connect(std::make_unique<Ear>(*this));
  Ask("Login", {{"LoginToken", token}, {"Device", JsonObject{{"DeviceId", id}}}, {"Version", 1.0}});
  Ask("Content");
}

void Neighbour::Leave() {
  // Ear refers to this object, so the connection must end before the object does.
  if (connection) server.Disconnect(*connection);
  connection = nullptr;
}

JsonObject Neighbour::Ask(const std::string& request, const JsonObject& input) {
  // Cleared first, or a request without an answer would return the one before.
  answer.clear();
  Say({{"type", "Request"},
       {"data", JsonObject{{"name", request}, {"id", std::to_string(++asked)}, {"input", input}}}});
  return answer;
}

Json Neighbour::Call(const std::string& procedure, const Json& argument) {
  result = nullptr;
  // In "Manager>Donation>SendCoin" entity is 8 and name is 17, so the parts are 0 to 6, 8 to 15
  // and from 17 on.
  size_t entity = procedure.find('>') + 1, name = procedure.rfind('>') + 1;
  ByteWriter writer;
  writer.Byte(1)
      .ShortText(procedure.substr(0, entity - 1))
      .ShortText(procedure.substr(entity, name - entity - 1))
      .ShortText(std::to_string(++asked))
      .ShortText(procedure.substr(name));
  if (argument.is_object()) writer.Byte(9).Text(WriteJson(argument));
  if (argument.is_string()) writer.Byte(4).Text(TextOf(&argument));
  server.Receive(*connection, ByteView(writer.Byte(0).data));
  return result;
}

void Neighbour::CallTable(std::string_view method, const framework::Arguments& arguments) {
  Match* match = server.Get<Matches>().Of(Account());
  // Does nothing for a player who is away or in no match.
  if (!connection || !match) return;
  ByteWriter call;
  call.Byte(1).Int32(framework::Util::CalculateHash(method));
  framework::BinaryUtil::WriteParams(call, arguments);
  server.Receive(*connection, ByteView(sessions::SessionFrames::Call(match->idHash, 1, 0, call.data)));
}

void Neighbour::Say(const JsonObject& message) {
  if (connection) server.Receive(*connection, WriteJson(message));
}

}  // namespace soak
