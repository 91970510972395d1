#include "clans/ClanAccessClient.h"

#include <charconv>
#include <set>

#include "platform/objects/Global.h"
#include "platform/time/Clock.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/QuarnServer.h"

namespace clans::ClanAccessClient {
namespace {

constexpr float kPatience = 30;                                // seconds
constexpr const char* kLost = "دریافت پاسخ اتحاد انجام نشد.";  // the server may have done it

struct State {
  std::string account;
  bool allowed = false;
  std::string message = "در حال دریافت وضعیت اتحاد…";
  int32_t createCostCoin = 2000, goldenPassClanGiftCoin = 500;
  std::string lastCreateCode;
  std::optional<int32_t> lastCreateCoinBalance, lastCreateCashBalance;
  std::set<std::string, std::less<>> claimedGifts, claimingGifts;
};
Global<State> state;

// A balance or price that the server names.
std::optional<int32_t> Coins(const JsonObject& answer, const char* key) {
  auto value = TryInt(Find(answer, key));
  if (!value) return {};
  return static_cast<int32_t>(std::clamp<int64_t>(*value, 0, INT32_MAX));
}

std::string Code(const JsonObject& answer) { return TextOf(Find(answer, "Code")); }
bool IsSuccess(const JsonObject& answer) { return TextOf(Find(answer, "Status")) == "Success"; }

ClanResult<JsonObject> Read(const RPCCallBack& reply, const std::string& account) {
  using Result = ClanResult<JsonObject>;
  if (QuarnServer::AccountId() != account) return Result::Fail("حساب کاربری تغییر کرده است.");
  if (!reply.Success)
    return Result::Fail(reply.Error == server_client::kNoAnswer ? kLost : "اجرای سرویس اتحاد انجام نشد.");
  auto json = ParseJson(reply.Value);
  if (!json || !json->is_object()) return Result::Fail("پاسخ سرویس اتحاد نامعتبر است.");
  return Result::Ok(std::move(json->get_object()));
}

}  // namespace

bool Allowed() { return state->allowed; }
const std::string& Message() { return state->message; }
int32_t CreateCostCoin() { return state->createCostCoin; }
int32_t GoldenPassClanGiftCoin() { return state->goldenPassClanGiftCoin; }
const std::string& LastCreateCode() { return state->lastCreateCode; }
std::optional<int32_t> LastCreateCoinBalance() { return state->lastCreateCoinBalance; }
std::optional<int32_t> LastCreateCashBalance() { return state->lastCreateCashBalance; }

void ForgetLastCreate() {
  state->lastCreateCode.clear();
  state->lastCreateCoinBalance = state->lastCreateCashBalance = {};
}

void Reset() {
  *state = State{.account = QuarnServer::AccountId(),
                 .createCostCoin = state->createCostCoin,
                 .goldenPassClanGiftCoin = state->goldenPassClanGiftCoin};
}

Task<ClanResult<JsonObject>> Call(std::string method, Cancellation stop, Arguments arguments) {
  using Result = ClanResult<JsonObject>;
  if (!QuarnServer::IsOnline()) co_return Result::Fail("اتصال به سرور برقرار نیست.");
  EntityRef entity = QuarnServer::EntityManager::GetEntity("ClanAccess", "Manager");
  if (!entity) co_return Result::Fail("سرویس اتحاد در سرور نصب نشده است.");
  Completion<Result> completion(stop);
  entity->RPC(method,
              Bind(state, [completion, account = QuarnServer::AccountId()](
                              const RPCCallBack& reply) { completion.Set(Read(reply, account)); }),
              arguments, kPatience);
  auto outcome = co_await completion.Settled();
  co_return outcome ? *outcome : Result::Fail(kLost);
}

Task<> Refresh(Cancellation stop) {
  if (state->account != QuarnServer::AccountId()) Reset();
  std::string account = state->account;
  auto result = co_await Call("GetStatus", stop);
  if (QuarnServer::AccountId() != account) co_return;
  if (result.Success) {
    TakeStatus(result.Value);
  } else if (!state->allowed || result.Error != kLost) {  // a lost answer closes nothing
    state->allowed = false;
    state->message = result.Error;
  }
}

void TakeStatus(const JsonObject& answer) {
  state->allowed = IsSuccess(answer) && BoolOf(Find(answer, "Allowed"));
  if (!IsSuccess(answer)) {
    state->message = ErrorText(Code(answer));
    return;
  }
  state->createCostCoin = Coins(answer, "CreateCostCoin").value_or(2000);
  state->goldenPassClanGiftCoin = Coins(answer, "GoldenPassClanGiftCoin").value_or(500);
  if (const Json* gifts = Find(answer, "ClaimedGifts"); gifts && gifts->is_array())
    for (const Json& gift : gifts->get_array())
      if (gift.is_string() && !gift.get_string().empty()) state->claimedGifts.emplace(gift.get_string());
  if (Code(answer) == "LevelRequired")
    state->message = "بخش اتحاد از سطح " + std::to_string(IntOf(Find(answer, "MinLevel"), 2)) +
                     " در دسترس قرار می‌گیرد.";
  else
    state->message = TextOf(Find(answer, "ClosedMessage"),
                            "بخش اتحاد به‌زودی در دسترس قرار می‌گیرد.");
}

Task<ClanResult<bool>> Create(ClanCommand command, Cancellation stop) {
  using Result = ClanResult<bool>;
  ForgetLastCreate();
  JsonObject wish{
      {"RequestId", command.RequestId},       {"Name", command.Name},
      {"Description", command.Description},   {"Visibility", static_cast<int32_t>(command.Visibility)},
      {"MinimumScore", command.MinimumScore}, {"EmblemIndex", command.EmblemIndex.value_or(0)},
      {"QuotedCost", command.QuotedCost}};
  auto result = co_await Call("Create", stop, {FlexData::Parse(wish)});
  if (!result.Success) co_return Result::Fail(result.Error);
  state->lastCreateCode = Code(result.Value);
  state->lastCreateCoinBalance = Coins(result.Value, "CurrentCoin");
  state->lastCreateCashBalance = Coins(result.Value, "CurrentCash");
  co_return IsSuccess(result.Value) ? Result::Ok(true) : Result::Fail(ErrorText(state->lastCreateCode));
}

// --- Gifts. An id has fields separated by "|". If there are six, the fifth is the time of expiry in ticks.
// The last field is the key under which the server lists claimed gifts.

Task<ClanResult<int32_t>> ClaimGoldenPassGift(std::string giftId, Cancellation stop) {
  using Result = ClanResult<int32_t>;
  if (giftId.empty()) co_return Result::Fail("شناسهٔ جایزه نامعتبر است.");
  if (IsGiftClaimed(giftId)) co_return Result::Fail("این جایزه قبلاً دریافت شده است.");
  if (!state->claimingGifts.insert(giftId).second)
    co_return Result::Fail("درخواست دریافت جایزه در حال انجام است.");
  auto result = co_await Call("ClaimGoldenPassGift", stop, {FlexData::Parse(JsonObject{{"GiftId", giftId}})});
  state->claimingGifts.erase(giftId);
  if (!result.Success) co_return Result::Fail(result.Error);
  bool isSuccess = IsSuccess(result.Value);
  std::string code = Code(result.Value);
  if (isSuccess || code == "AlreadyClaimed") state->claimedGifts.insert(giftId);
  if (!isSuccess) co_return Result::Fail(ErrorText(code));
  co_return Result::Ok(Coins(result.Value, "RewardCoin").value_or(state->goldenPassClanGiftCoin));
}

bool IsGiftClaimed(std::string_view giftId) {
  if (giftId.empty()) return false;
  if (state->claimedGifts.contains(giftId)) return true;
  std::string_view key = giftId.substr(giftId.rfind('|') + 1);
  std::string claimed = QuarnServer::ClientFlexData()["ClanGifts"]["Claimed"].asString();
  return claimed.find("," + std::string(key) + ",") != std::string::npos;
}

bool IsGiftExpired(std::string_view giftId) {
  if (std::ranges::count(giftId, '|') != 5) return false;
  std::string_view rest = giftId.substr(0, giftId.rfind('|'));
  std::string_view field = rest.substr(rest.rfind('|') + 1);
  int64_t ticks = 0;
  auto [end, error] = std::from_chars(field.data(), field.data() + field.size(), ticks);
  return error == std::errc() && end == field.data() + field.size() &&
         QuarnServer::ServerTime_utc().ticks >= ticks;
}

bool IsGiftClaiming(std::string_view giftId) { return state->claimingGifts.contains(giftId); }

std::string ErrorText(std::string_view code) {
  static const std::map<std::string_view, const char*> kTexts{
      {"NotInClan", "برای دریافت این هدیه باید عضو فعال اتحاد باشید."},
      {"CreatePending", "نتیجهٔ درخواست ساخت در حال بررسی است؛ درخواست دوباره ارسال نشود."},
      {"LevelRequired", "سطح لازم برای استفاده از بخش اتحاد کسب نشده است."},
      {"AllianceDisabled", "بخش اتحاد موقتاً در دسترس نیست."},
      {"GiftExpired", "مهلت دریافت این هدیه تمام شده است."},
      {"GiftNotFound", "این هدیه دیگر معتبر نیست."},
      {"PriceChanged", "هزینهٔ ساخت تغییر کرده است؛ دوباره بررسی شود."},
      {"CreateFailed", "اتحاد ساخته نشد و هزینه بازگردانده شد."},
      {"GiftLimitReached",
       "فعلاً نمی‌توانید هدیهٔ بیشتری دریافت کنید؛ بعداً دوباره تلاش کنید."},
      {"AlreadyClaimed", "این جایزه را قبلاً دریافت کرده‌اید."},
      {"AlreadyInAlliance", "ابتدا از اتحاد فعلی خارج شوید."},
      {"InsufficientCoin", "سکهٔ کافی برای ساخت اتحاد موجود نیست."},
      {"CannotClaimOwnGift",
       "خریدار اشتراک نمی‌تواند هدیهٔ خودش را دریافت کند."}};
  auto text = kTexts.find(code);
  return text != kTexts.end() ? text->second : "درخواست اتحاد انجام نشد. اتصال و تنظیمات سرور بررسی شود.";
}

}  // namespace clans::ClanAccessClient
