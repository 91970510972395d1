#include "economy/GachaService.h"

#include "economy/CurrencyManager.h"
#include "economy/ProgressManager.h"
#include "framework/util/Util.h"
#include "platform/objects/Global.h"
#include "platform/time/Clock.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/QuarnServer.h"

namespace economy::GachaService {
namespace {

constexpr float kPatience = 15;  // seconds until "GachaTimeout"

// The remembered change: the server may or may not have carried it out.
struct Pending {
  std::string id, action, payload, account;
  int64_t revision = 0;
};

// A call that waits for its answer.
struct Waiting {
  bool completed = false;
  Failure error;
  bool Complete() { return !std::exchange(completed, true); }
  void Fail(const char* code) {
    if (Complete()) error(code);
  }
};

struct State {
  Event<> stateChanged, catalogChanged;
  Event<const std::string&> requestFailed;
  Event<const JsonObject&> changeMade;
  Snapshot state, catalog;
  std::optional<Pending> pending;
  bool inFlight = false;
  std::string account;
  int64_t serverTicks = 0;
  double syncTime = 0;
  std::vector<std::shared_ptr<Waiting>> waiting;  // in the order sent
};
Global<State> state;

Failure Reports() {
  return Bind(state, [](const std::string& code) { state->requestFailed(code); });
}

void Send(const char* procedure, const Arguments& arguments, Success success, Failure error,
          float patience = kPatience) {
  if (!QuarnServer::IsOnline()) return error("GachaOffline");
  auto request = std::make_shared<Waiting>();
  request->error = error;
  state->waiting.push_back(request);
  auto answered = [request, success, error](const RPCCallBack& result) {
    if (!request->Complete()) return;  // its connection is gone
    std::erase(state->waiting, request);
    if (result.Error == kNoAnswer) return error("GachaTimeout");
    if (!result.Success) return error(result.Error == kNoEntity ? "GachaUnavailable" : "GachaTransportError");
    ReadAnswer(result.Value, success, error);
  };
  QuarnServer::EntityManager::Call("Manager>GachaInventory", procedure, Bind(state, answered), arguments,
                                   patience);
}

void ReadState(Success success, Failure error, float patience) {
  Send("GetState", {},
       Bind(state,
            [success](const JsonObject& reply) {
              ApplyState(reply);
              success(reply);
            }),
       error, patience);
}

// The remembered change stays: the server may have carried it out.
void DropConnection() {
  for (auto& request : std::exchange(state->waiting, {})) request->Fail("GachaOffline");
  state->state = nullptr;
  state->inFlight = false;
}

void OnLogin() {
  DropConnection();
  if (state->account != QuarnServer::AccountId()) {
    state->pending.reset();
    state->catalog = nullptr;
  }
  state->account = QuarnServer::AccountId();
  state->stateChanged();
  Refresh({}, Reports());
  LoadCatalog({}, Reports());
}

void OnDisconnect(DisconnectReason) {
  DropConnection();
  state->stateChanged();
}

void OnRefused(const std::string& code, const Failure& error) {
  state->inFlight = false;
  bool isAnswered = code != "GachaTimeout" && code != "GachaTransportError" && code != "GachaOffline";
  if (isAnswered) state->pending.reset();
  error(code);
  if (code == "StaleRevision") Refresh({}, Reports());
}

// Both answers together may take as long as one, as a panel waits for them. After a pause in the background
// that is over, and the new state is read all the same.
void OnDone(const JsonObject& receipt, const Success& success, const Failure& error, double sentAt) {
  auto end = [receipt, success] {
    state->pending.reset();
    state->inFlight = false;
    success(receipt);
    state->changeMade(receipt);
  };
  auto read = [end](const JsonObject&) {
    CurrencyManager::Refresh();
    ProgressManager::Refresh();
    end();
  };
  auto failed = [end, error](const std::string& code) {
    state->requestFailed(code);
    // The pages go with the connection, and nobody would see what was won: the next request asks for it.
    if (code == "GachaOffline") return OnRefused(code, error);
    end();
  };
  float left = kPatience - static_cast<float>(Clock::UnscaledTime() - sentAt);
  ReadState(Bind(state, read), Bind(state, failed), std::max(left, 3.f));
}

void Change(const char* action, const JsonObject& payload, Success success, Failure error) {
  if (!state->state) return error("GachaNotReady");
  if (state->pending || state->inFlight) return error("GachaOperationPending");
  std::string id = Util::NewGuid();
  std::erase(id, '-');
  state->pending = {id, action, WriteJson(payload), QuarnServer::AccountId(), Revision()};
  RetryPending(success, error);
}

}  // namespace

void Initialize() {
  QuarnServer::OnLoginToServer().Add(Bind(state, [] { OnLogin(); }));
  QuarnServer::OnDisconnect().Add(Bind(state, [](DisconnectReason reason) { OnDisconnect(reason); }));
}

bool IsReady() { return state->state != nullptr; }
Event<const JsonObject&>& ChangeMade() { return state->changeMade; }
bool HasPendingOperation() { return state->pending.has_value(); }
bool IsBusy() { return state->inFlight; }
Snapshot StateSnapshot() { return state->state; }
Snapshot CatalogSnapshot() { return state->catalog; }
int64_t Revision() { return state->state ? IntOf(Find(*state->state, "Revision")) : -1; }
Event<>& StateChanged() { return state->stateChanged; }
Event<>& CatalogChanged() { return state->catalogChanged; }
Event<const std::string&>& RequestFailed() { return state->requestFailed; }

int64_t EstimatedServerUtcTicks() {
  return state->serverTicks + TimeSpan::FromSeconds(Clock::RealTime() - state->syncTime).ticks;
}

void ApplyState(const JsonObject& reply) {
  // An older answer may come after a newer one.
  if (state->state && IntOf(Find(reply, "Revision")) < Revision()) return;
  state->state = std::make_shared<JsonObject>(reply);
  state->serverTicks = IntOf(Find(reply, "ServerUtcTicks"));
  state->syncTime = Clock::RealTime();
  state->stateChanged();
}

void ApplyCatalog(const JsonObject& catalog) {
  state->catalog = std::make_shared<JsonObject>(catalog);
  state->catalogChanged();
}

void ReadAnswer(const std::string& text, const Success& success, const Failure& error) {
  auto json = ParseJson(text);
  if (!json || !json->is_object()) return error("InvalidGachaResponse");
  if (TextOf(Find(*json, "Status")) != "Success")
    return error(TextOf(Find(*json, "Code"), "GachaRequestFailed"));
  success(json->get_object());
}

void Refresh(Success success, Failure error) { ReadState(success, error, kPatience); }

void LoadCatalog(Success success, Failure error) {
  Send("GetCatalog", {},
       Bind(state,
            [success](const JsonObject& reply) {
              ApplyCatalog(reply);
              success(reply);
            }),
       error);
}

void GetUpgradeQuote(int32_t itemId, Success success, Failure error) {
  Send("GetUpgradeQuote", {itemId}, success, error);
}

void RetryPending(Success success, Failure error) {
  if (state->inFlight) return error("GachaOperationPending");
  if (!state->pending) return error("NoPendingOperation");
  const Pending& pending = *state->pending;
  if (pending.account != QuarnServer::AccountId()) {
    state->pending.reset();
    return error("GachaAccountChanged");
  }
  state->inFlight = true;
  FlexData request = FlexData::Parse(JsonObject{{"RequestId", pending.id},
                                                {"Action", pending.action},
                                                {"Revision", std::to_string(pending.revision)},
                                                {"Payload", pending.payload}});
  Send("Execute", {request},
       Bind(state, [success, error, sentAt = Clock::UnscaledTime()](
                       const JsonObject& receipt) { OnDone(receipt, success, error, sentAt); }),
       Bind(state, [error](const std::string& code) { OnRefused(code, error); }));
}

void StartChest(const std::string& chestId, Success success, Failure error) {
  Change("StartChest", {{"ChestId", chestId}}, success, error);
}
void OpenChest(const std::string& chestId, Success success, Failure error) {
  Change("OpenChest", {{"ChestId", chestId}}, success, error);
}
void SpeedupChest(const std::string& chestId, Success success, Failure error, int32_t maxCashCost) {
  JsonObject payload{{"ChestId", chestId}};
  if (maxCashCost >= 0) payload["MaxCashCost"] = maxCashCost;
  Change("SpeedupChest", payload, success, error);
}
void StartParallelChest(const std::string& chestId, int32_t maxCashCost, Success success, Failure error) {
  Change("StartParallelChest", {{"ChestId", chestId}, {"MaxCashCost", maxCashCost}}, success, error);
}
void UpgradeItem(int32_t itemId, int32_t expectedLevel, Success success, Failure error) {
  Change("UpgradeItem", {{"ItemId", itemId}, {"ExpectedLevel", expectedLevel}}, success, error);
}
void BuyChest(const std::string& offer, Success success, Failure error) {
  Change("BuyChest", {{"Offer", offer}}, success, error);
}
void ClaimRoad(int32_t trophies, Success success, Failure error) {
  Change("ClaimRoad", {{"Trophies", trophies}}, success, error);
}
void ClaimMonthly(Success success, Failure error) { Change("ClaimMonthly", {}, success, error); }
void SelectAppearance(int32_t itemId, int32_t level, Success success, Failure error) {
  Change("SelectAppearance", {{"ItemId", itemId}, {"Level", level}}, success, error);
}

}  // namespace economy::GachaService
