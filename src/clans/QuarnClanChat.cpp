// The gateway's chat functions. Each message carries a data tree with the client id, style and text, written
// by the sender, and with the fields of a gift, written by the server.
#include <set>

#include "clans/QuarnClanGateway.h"
#include "platform/time/Clock.h"
#include "profile/ChatPhoneAccess.h"
#include "social/ChatStickerCatalog.h"

namespace clans {

using namespace QuarnServer;

namespace {

constexpr std::string_view kGift = "goldenpass:";  // prefix of the ids of messages made from the gift list

const char* LocalMessageStyle() {
  return ProfileFlexData()["ZiviveRaru"]["IsPremium"].asInt() == 1 ? "golden" : "normal";
}

}  // namespace

ClanMessage QuarnClanGateway::MapMessage(const Clan::MessageInClan& message) {
  const FlexData& tree = message.FlexData;
  auto in = [&](const char* key, const std::string& fallback = {}) {
    return tree.Exist(key) ? tree[key].asString() : fallback;
  };
  bool isChat = message.SysMessageType == Clan::SysMessageType::Chat;
  ClanMessage mapped{.Id = message.Id,
                     .SenderId = message.FromAccountId,
                     .SenderName = message.Nickname,
                     .Avatar = WriteJson(message.Avatar().ToJObject()),
                     .Body = isChat ? in("DoviMessageBody", message.Message) : message.Message,
                     .Type = in("DoviMessageStyle", message.Type),
                     .ClientId = in("DoviClientMessageId"),
                     .GiftId = in("DoviGiftId"),
                     .GiftBuyerId = in("DoviGiftBuyerId", message.FromAccountId),
                     .SentAt = LocalTime(message.Id, message.DateTime),
                     .ServerTime = message.DateTime,
                     .System = !isChat};
  if (!mapped.GiftId.empty()) mapped.GiftCoins = tree["DoviGiftCoins"].asInt();
  return mapped;
}

DateTime QuarnClanGateway::LocalTime(const std::string& id, DateTime sent) {
  auto [known, isNew] = sentTimes.try_emplace(id);
  if (isNew) known->second = Clock::UtcNow() - std::max(TimeSpan(), ServerTime_utc() - sent);
  return known->second;
}

// Removes duplicates and the oldest messages from the client's list, and listens for removals of the others.
void QuarnClanGateway::RebindMessages() {
  auto& list = Clan::Messages();
  std::set<std::string> ids;
  std::vector<MessageRef> kept;
  for (auto message = list.rbegin(); message != list.rend() && kept.size() < RetainedMessages; ++message)
    if (*message && !(*message)->Id.empty() && ids.insert((*message)->Id).second) kept.push_back(*message);
  if (kept.size() != list.size()) list.assign(kept.rbegin(), kept.rend());

  std::set<MessageRef> current(kept.begin(), kept.end());
  std::erase_if(observed, [&](auto& entry) {
    auto& [message, subscription] = entry;
    if (current.contains(message)) return false;
    message->OnRemove.Remove(subscription);
    return true;
  });
  for (auto& message : current)
    if (!observed.contains(message))
      observed[message] = message->OnRemove.Add(Bind(this, [this](Clan::MessageInClan& gone) {
        std::string id = gone.Id;
        std::erase_if(observed, [&](auto& entry) { return entry.first.get() == &gone; });
        MessageRemoved(id);
      }));
  std::erase_if(sentTimes,
                [&](auto& entry) { return !ids.contains(entry.first) && !entry.first.starts_with(kGift); });
}

// --- Sending

std::string QuarnClanGateway::Send(const std::string& text, const std::string& clientId) {
  if (text.starts_with("[STICKER]:") && !social::ChatStickerCatalog::CanSend(text))
    return "بستهٔ استیکر خریداری نشده یا اعتبار آن تمام شده است.";
  if (!profile::ChatPhoneAccess::RequestSendPermission()) return profile::ChatPhoneAccess::BlockReason();
  FlexData tree = FlexData::Parse(JsonObject{{"DoviClientMessageId", clientId},
                                             {"DoviMessageStyle", LocalMessageStyle()},
                                             {"DoviMessageBody", text}});
  Clan::SendClanMessage("text", text, tree);
  return "";
}

void QuarnClanGateway::SendTyping() {
  if (profile::ChatPhoneAccess::CanSend()) Clan::SendIsTyping();
}

void QuarnClanGateway::ApplyLocalAppearance(ClanMessage& message) const {
  message.Type = LocalMessageStyle();
}

// --- Gifts of members who bought the golden pass

std::string QuarnClanGateway::GoldenPassGiftData() const {
  return Clan::ClientFlexData()["GoldenPassGifts"]["Items"].asString();
}

std::vector<ClanMessage> QuarnClanGateway::ReadGoldenPassGifts() {
  std::vector<ClanMessage> gifts;
  auto list = ParseJson(GoldenPassGiftData());
  if (!list || !list->is_array()) return gifts;
  for (const Json& item : list->get_array()) {
    if (!item.is_object()) continue;
    for (auto key : {"Coins", "SentTicks"})
      if (const Json* value = Find(item, key); value && !TryInt(value)) return {};  // damaged: as if empty
    if (auto gift = MapGoldenPassGift(item)) gifts.push_back(std::move(*gift));
  }
  return gifts;
}

std::optional<ClanMessage> QuarnClanGateway::MapGoldenPassGift(const Json& item) {
  static const int64_t kLastTick = DateTime::Of(9999, 12, 31, 23, 59, 59).ticks + 9'999'999;
  std::string id = TextOf(Find(item, "GiftId"));
  int64_t coins = IntOf(Find(item, "Coins")), ticks = IntOf(Find(item, "SentTicks"));
  if (id.empty() || coins < 1 || coins > INT32_MAX || ticks < 1 || ticks > kLastTick) return {};
  std::string lineId = std::string(kGift) + id, buyer = TextOf(Find(item, "BuyerId"));
  return ClanMessage{.Id = lineId,
                     .SenderId = buyer,
                     .SenderName = TextOf(Find(item, "BuyerName")),
                     .Body = "اشتراک طلایی گرفت!",
                     .Type = "golden",
                     .GiftId = id,
                     .GiftBuyerId = buyer,
                     .GiftCoins = static_cast<int32_t>(coins),
                     .SentAt = LocalTime(lineId, DateTime{ticks}),
                     .ServerTime = DateTime{ticks}};
}

}  // namespace clans
