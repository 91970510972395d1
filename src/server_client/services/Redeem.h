// Codes that give something.
#pragma once

#include "framework/data/FlexData.h"
#include "platform/objects/Callback.h"

namespace server_client::QuarnServer::Redeem {

enum class Status : int32_t { Success, UnValid, Finished, ExpiredTime, Faild };

struct Result {
  Redeem::Status Status = Status::Faild;
  framework::FlexData FlexData;  // what the code gave

  static Result Parse(const JsonObject& jObject);
};

void Use(std::string_view Code, Callback<const Result&> OnResponse);

}  // namespace server_client::QuarnServer::Redeem
