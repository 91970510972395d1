// The phone number of the account.
#pragma once

#include <string>

#include "platform/Json.h"
#include "platform/objects/Callback.h"

namespace server_client::QuarnServer::PhoneNumber {

enum class Status : int32_t { Successful, Error };

struct Result {
  PhoneNumber::Status status = Status::Error;
  std::string Error;

  static Result Parse(const JsonObject& jObject);
};

const std::string& phoneNumber();  // empty for none
bool isVerifyPhoneNumber();

void SetPhoneNumber(std::string_view phoneNumber, Callback<const Result&> OnResult = {});
void RequestVerifyCode(Callback<const Result&> OnResult = {});
void SetVerifyCode(std::string_view code, Callback<const Result&> OnResult = {});
void RemovePhoneNumber(Callback<const Result&> OnResult = {});

}  // namespace server_client::QuarnServer::PhoneNumber
