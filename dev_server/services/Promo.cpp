// Codes that give something, once to each player.
#include "dev_server/services/Calls.h"
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

// What the code gives, or why it gives nothing.
JsonObject Redeem(Server& server, Account& me, const std::string& code) {
  const JsonObject& gift = Part(Part(server.settings.sample, "RedeemCodes"), code);
  if (gift.empty()) return {{"Status", "Error"}, {"Error", "UnValid"}};
  if (!me.redeemed.insert(code).second) return {{"Status", "Error"}, {"Error", "Finished"}};
  server.Get<DataTrees>().Earn(me, {Int(gift, "Coin"), Int(gift, "Cash")});
  return {{"Status", "Success"}, {"FlexData", gift}};
}

}  // namespace

const Service service([](Server& server) {
  server.OnRequest("Redeem.Use", [&](Account& me, const JsonObject& input) -> JsonObject {
    return Redeem(server, me, Text(input, "Code"));
  });

  server.OnCall("Manager>Promo>RedeemPromoCode", [&](Account& me, const JsonArray& arguments) -> Json {
    JsonObject result = Redeem(server, me, Text(TreeIn(arguments), "Code"));
    if (Text(result, "Error") == "Finished")
      return Refused("این کد را پیش‌تر استفاده کرده‌اید.");
    if (result.contains("Error")) return Refused("این کد درست نیست.");
    const JsonObject& gift = Part(result, "FlexData");
    return Done({{"CoinsAdded", Int(gift, "Coin")}, {"CashAdded", Int(gift, "Cash")}});
  });
});

}  // namespace dev_server
