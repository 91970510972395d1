#include "server_client/services/Redeem.h"

#include "server_client/services/Answer.h"

namespace server_client::QuarnServer::Redeem {

Result Result::Parse(const JsonObject& jObject) {
  static constexpr std::array<std::string_view, 5> kNames = {"Success", "UnValid", "Finished", "ExpiredTime",
                                                             "Faild"};
  if (TextIn(jObject, "Status") == "Success")
    return {Status::Success, framework::FlexData::Parse(NeedObject(jObject, "FlexData"))};
  return {MemberNamed<Redeem::Status>(TextIn(jObject, "Error"), kNames).value_or(Status::Faild)};
}

void Use(std::string_view Code, Callback<const Result&> OnResponse) {
  Request("Redeem.Use", {{"Code", Code}}, Answer(std::move(OnResponse)));
}

}  // namespace server_client::QuarnServer::Redeem
