// The phone number and the store account of a player. No message is ever sent to a phone: the code is always
// 1234.
#include "dev_server/services/Services.h"

namespace dev_server {

const Service service([](Server& server) {
  auto answer = [](const char* error) -> JsonObject { return {{"Success", !*error}, {"Error", error}}; };

  server.OnRequest("PhoneNumber.SetPhoneNumber", [=](Account& me, const JsonObject& input) -> JsonObject {
    std::string number = Text(input, "phoneNumber");
    if (number.size() != 11 || !number.starts_with("09") ||
        number.find_first_not_of("0123456789") != std::string::npos)
      return answer("BadNumber");
    me.phone = number;
    me.phoneVerified = false;
    return answer("");
  });
  server.OnRequest("PhoneNumber.VerifyRequestCode", [=](Account& me, const JsonObject&) -> JsonObject {
    return answer(me.phone.empty() ? "NoNumber" : "");
  });
  server.OnRequest("PhoneNumber.SetVerifyCode", [=](Account& me, const JsonObject& input) -> JsonObject {
    if (me.phone.empty() || Text(input, "code") != "1234") return answer("WrongCode");
    me.phoneVerified = true;
    return answer("");
  });
  server.OnRequest("PhoneNumber.RemovePhoneNumber", [=](Account& me, const JsonObject&) -> JsonObject {
    me.phone.clear();
    me.phoneVerified = false;
    return answer("");
  });

  server.OnRequest("GooglePlay.SignIn", [](Account& me, const JsonObject& input) -> JsonObject {
    if (Text(input, "Email").empty() || Text(input, "UserId").empty()) return {{"Success", false}};
    me.googleEmail = Text(input, "Email");
    me.googleId = Text(input, "UserId");
    return {{"Success", true}};
  });
  server.OnRequest("GooglePlay.SignOut", [](Account& me, const JsonObject&) -> JsonObject {
    me.googleEmail = me.googleId = "";
    return {{"Success", true}};
  });
  // An address and an id are no proof: nobody gets another player's token for them.
  server.OnGreeting("GooglePlay.FindAccount", [](Connection&, const JsonObject&, Answer answer) {
    answer({{"Exist", false}});
  });

  server.OnContent([](Account& me, JsonObject& content) {
    if (!me.phone.empty()) {
      content["phoneNumber"] = me.phone;
      content["isVerifyPhoneNumber"] = me.phoneVerified;
    }
    content["GooglePlay"] =
        me.googleId.empty() ? JsonObject{{"Exist", false}}
                            : JsonObject{{"Exist", true}, {"Email", me.googleEmail}, {"UserId", me.googleId}};
  });
});

}  // namespace dev_server
