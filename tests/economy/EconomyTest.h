// The economy's managers and screens against a server in the same program, which answers entity calls as the
// test says.
#pragma once

#include "framework/data/BinaryUtil.h"
#include "tests/server_client/core/ServerStand.h"
#include "tests/support/TestHost.h"
#include "ui_kit/Goods.h"
#include "ui_kit/InMenu.h"

namespace economy {

using namespace platform::Headless;
using server_client::ServerStand;

class EconomyTest : public TestHost {
 protected:
  EconomyTest() {
    Log::SetConsole(false);
    stand.answers["Content"] = [this](auto&) { return content; };
    stand.server.OnSession.Add(Bind(stand, [this](SessionServer::Session& joined) {
      joined.OnBytes.Add(Bind(stand, [this](const Bytes& bytes) { Answer(bytes); }));
    }));
  }
  ~EconomyTest() override {
    Log::SetConsole(true);
    QuarnConfig::Use({});
  }

  // As in the menu, or at the end of a match.
  static Node& ShopIsInReach(Node& screen) {
    Node& exit = ui_kit::ActionButton(screen, "", "WayOut").node;
    exit.Add<ui_kit::MatchExit>();
    return exit;
  }
  void GoOnline() {
    QuarnServer::Connect();
    ASSERT_TRUE(WaitFor([] { return QuarnServer::IsOnline(); }));
    Settle();
    called.clear();
  }
  // The link is lost for good, and the next login comes at once.
  void LogInAgain() {
    stand.session->End();
    ASSERT_TRUE(WaitFor([] { return !QuarnServer::IsOnline(); }));
    QuarnServer::Connect();
    ASSERT_TRUE(WaitFor([] { return QuarnServer::IsOnline(); }));
    Settle();
  }
  // Until all that was sent either way has arrived, and what followed from it.
  void Settle() {
    for (int i = 0; i < 3; ++i) {
      Advance(0.05);
      bool isAnswered = false;
      QuarnServer::Request("Settle", {}, Bind(stand, [&](auto&) { isAnswered = true; }));
      EXPECT_TRUE(WaitFor([&] { return isAnswered; }));
    }
  }

  void PushClient(const std::string& diff) {
    stand.Push(R"({"type":"FlexData.Update","DomainName":"Client","Diff":)" + diff + "}");
  }
  void PushProfile(const std::string& diff) {
    stand.Push(R"({"type":"FlexData.Update","DomainName":"Profile","Diff":)" + diff + "}");
  }
  // A procedure answers with this text from now on; what it changes is pushed before.
  void Gives(const std::string& procedure, const std::string& result, const std::string& clientDiff = "") {
    procedures[procedure] = [=, this]() -> std::optional<std::string> {
      if (!clientDiff.empty()) PushClient(clientDiff);
      return result;
    };
  }
  // What has been called while `isSlow` is answered now.
  void SendLate() {
    isSlow = false;
    for (Bytes& answer : std::exchange(late, {})) stand.session->Send(std::move(answer));
    Settle();
  }
  void IsSilent(const std::string& procedure) {
    procedures[procedure] = [] { return std::nullopt; };
  }

  JsonObject content = server_client::SmallContent();
  ServerStand stand;
  std::map<std::string, std::function<std::optional<std::string>()>> procedures;
  std::vector<std::string> called;  // "ExchangeCashForCoin {"CashToSpend":2}"
  bool isSlow = false;

  void HasEntity(std::string_view name, std::string_view group = "Manager") {
    Json entities = ParseJson(TextOf(Find(content, "Entities"))).value();
    entities.as_array().push_back({{"name", name}, {"group", group}, {"properties", JsonArray()}});
    content["Entities"] = WriteJson(entities);
  }

 private:
  void Answer(const Bytes& bytes) {
    ByteReader reader(bytes);
    if (reader.Byte() != 1) return;
    reader.ShortText(), reader.ShortText();
    std::string id = reader.ShortText(), procedure = reader.ShortText();
    std::string call = procedure;
    auto arguments = BinaryUtil::ReadParams(reader);
    for (const Value& value : arguments.value())
      if (auto* tree = std::get_if<FlexData>(&value))
        call += " " + WriteJson(tree->ToJObject());
      else if (auto* number = std::get_if<int32_t>(&value))
        call += " " + std::to_string(*number);
    called.push_back(call);
    auto found = procedures.find(procedure);
    std::optional<std::string> result = found == procedures.end() ? "" : found->second();
    if (!result) return;
    bool failed = *result == "FAILED";
    ByteWriter writer;
    writer.Byte(2).ShortText(id).Bool(!failed).ShortText(failed ? "ServerError" : "").Text(*result);
    if (isSlow) return late.push_back(std::move(writer.data));
    stand.session->Send(std::move(writer.data));
  }
  std::vector<Bytes> late;
};

}  // namespace economy
