#include "server_client/services/PhoneNumber.h"

#include "server_client/services/Answer.h"
#include "server_client/services/Services.h"

namespace server_client {
namespace QuarnServer::PhoneNumber {
namespace {

struct State {
  std::string phoneNumber;
  bool isVerified = false;
};
Global<State> state;

// `then` changes the state when the server agrees, before the caller hears of it.
template <class F>
void Ask(std::string_view name, JsonObject input, Callback<const Result&> OnResult, F then) {
  Request(name, std::move(input), Bind(state, [OnResult, then](const ResponseClass& response) {
            Result result =
                response.Success ? Result::Parse(response.result) : Result{.Error = response.Error};
            if (result.status == Status::Successful) then();
            Hand(OnResult, result);
          }));
}

}  // namespace

Result Result::Parse(const JsonObject& jObject) {
  return {NeedBool(jObject, "Success") ? Status::Successful : Status::Error, TextIn(jObject, "Error")};
}

const std::string& phoneNumber() { return state->phoneNumber; }
bool isVerifyPhoneNumber() { return state->isVerified; }

void SetPhoneNumber(std::string_view phoneNumber, Callback<const Result&> OnResult) {
  Ask("PhoneNumber.SetPhoneNumber", {{"phoneNumber", phoneNumber}}, std::move(OnResult),
      [number = std::string(phoneNumber)] {
        *state = {number, false};
      });
}
void RequestVerifyCode(Callback<const Result&> OnResult) {
  Ask("PhoneNumber.VerifyRequestCode", {}, std::move(OnResult), [] {});
}
void SetVerifyCode(std::string_view code, Callback<const Result&> OnResult) {
  Ask("PhoneNumber.SetVerifyCode", {{"code", code}}, std::move(OnResult), [] { state->isVerified = true; });
}
void RemovePhoneNumber(Callback<const Result&> OnResult) {
  Ask("PhoneNumber.RemovePhoneNumber", {}, std::move(OnResult), [] { *state = {}; });
}

}  // namespace QuarnServer::PhoneNumber

void AddPhoneNumber(Registry& registry) {
  using QuarnServer::PhoneNumber::state;
  OnOptionalContent(registry, ContentStep::PhoneNumber, [](const JsonObject& content) {
    *state = {};
    if (Find(content, "phoneNumber"))
      *state = {TextIn(content, "phoneNumber"), NeedBool(content, "isVerifyPhoneNumber")};
  });
}

}  // namespace server_client
