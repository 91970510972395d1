#include "clans/ClanService.h"
#include "platform/text/Utf.h"
#include "platform/time/Clock.h"
#include "social/ChatShadowBan.h"

namespace clans {
namespace {

constexpr size_t kMostDrafts = 20, kLongest = 200;  // UTF-16 units

std::string ShadowRoom(const std::string& clanId) { return "clan:" + clanId; }

}  // namespace

bool ClanService::Send(std::string_view text) {
  std::string body(Trim(text));
  DateTime now = Clock::UtcNow();
  if (!CanChat()) return Fail("برای ارسال پیام باید عضو فعال اتحاد و متصل به سرور باشید.");
  if (body.empty() || Utf16Length(body) > kLongest) return Fail("پیام باید بین ۱ تا ۲۰۰ کاراکتر باشد.");
  if (now < nextSend || std::ranges::count(outgoing, ClanDelivery::Pending, &ClanMessage::Delivery))
    return Fail("لطفاً کمی برای ارسال پیام قبلی صبر کنید.");
  nextSend = now + TimeSpan::FromSeconds(1);
  std::string clientId = AddDraft(body);
  if (social::ChatShadowBan::IsActive()) {
    TendDrafts(now);
  } else if (!gateway->Send(body, clientId).empty()) {
    std::erase_if(outgoing, [&](auto& other) { return other.ClientId == clientId; });
    return Fail("ارسال پیام ممکن نشد؛ متن حفظ شده است.");
  }
  notice.clear();
  Changed();
  return true;
}

std::string ClanService::AddDraft(const std::string& body) {
  std::string clientId = ClanCommand::NewId();
  ClanMessage draft = OwnMessage("local:" + clientId, body, Clock::UtcNow());
  draft.ClientId = clientId;
  draft.Delivery = ClanDelivery::Pending;
  if (auto* looks = dynamic_cast<IClanLocalMessageAppearance*>(gateway.get()))
    looks->ApplyLocalAppearance(draft);
  outgoing.push_back(std::move(draft));
  if (outgoing.size() > kMostDrafts) outgoing.erase(outgoing.begin());
  return clientId;
}

void ClanService::DismissDraft(const std::string& id) {
  std::erase_if(outgoing, [&](const ClanMessage& draft) {
    return draft.Id == id && draft.Delivery == ClanDelivery::Unknown;
  });
  Changed();
}

ClanMessage ClanService::OwnMessage(std::string id, std::string body, DateTime sentAt) const {
  const ClanMember* me = snapshot.FindMember(accountId);
  return {.Id = std::move(id),
          .SenderId = accountId,
          .SenderName = me ? me->Name : "",
          .Avatar = me ? me->Avatar : "",
          .Body = std::move(body),
          .SentAt = sentAt};
}

// True when something has changed.
bool ClanService::TendDrafts(DateTime now) {
  bool changed = false, isBanned = !outgoing.empty() && social::ChatShadowBan::IsActive();
  for (ClanMessage draft : std::vector(outgoing)) {
    if (draft.Delivery != ClanDelivery::Pending) continue;
    if (isBanned) {
      std::erase_if(outgoing, [&](auto& other) { return other.Id == draft.Id; });
      DraftAccepted(draft.ClientId);
      if (!clanId.empty()) AddShadow(draft.Body, draft.Type);
    } else if ((now - draft.SentAt).Seconds() >= 12) {
      for (ClanMessage& other : outgoing)
        if (other.Id == draft.Id) other.Delivery = ClanDelivery::Unknown;
      notice = "وضعیت ارسال نامشخص است؛ پیش از ارسال دوباره چت را بررسی کنید.";
    } else {
      continue;
    }
    changed = true;
  }
  return changed;
}

void ClanService::ResolveDraft(const ClanMessage& message) {
  if (message.ClientId.empty() || message.SenderId != accountId) return;
  auto draft = std::ranges::find(outgoing, message.ClientId, &ClanMessage::ClientId);
  if (draft == outgoing.end()) return;
  outgoing.erase(draft);
  DraftAccepted(message.ClientId);
}

// --- Events of the gateway

void ClanService::Received(const ClanMessage& message) {
  if (!online || !snapshot.Clan) return;
  bool isNew = messages.Upsert(message);
  ResolveDraft(message);
  if (isNew && visible) MarkRead(false);
  Changed();
}

void ClanService::Edited(const ClanMessage& message) {
  if (!online) return;
  messages.Upsert(message);
  Changed();
}

void ClanService::Removed(const std::string& id) {
  if (messages.Remove(id)) Changed();
}

void ClanService::IsTyping(const std::string& account, const std::string& name) {
  if (account == accountId || !CanChat()) return;
  typing[name.empty() ? "عضو اتحاد" : name] = Clock::UtcNow() + TimeSpan::FromSeconds(4);
  Changed();
}

void ClanService::SendTyping() {
  DateTime now = Clock::UtcNow();
  if (!CanChat() || now < nextTyping) return;
  nextTyping = now + TimeSpan::FromSeconds(3);
  gateway->SendTyping();
}

// --- Shadow ban: messages are kept on this device and shown only to their author

void ClanService::AddShadow(const std::string& body, const std::string& type) {
  social::ChatShadowBan::Remember(ShadowRoom(clanId), type, body);
  RestoreShadows();
  if (visible) MarkRead(false);
}

void ClanService::RestoreShadows() {
  if (clanId.empty()) return;
  for (const auto& entry : social::ChatShadowBan::Get(ShadowRoom(clanId))) {
    ClanMessage message = OwnMessage(entry.Id, entry.Body, entry.SentUtc);
    message.Type = entry.Type;
    messages.Upsert(std::move(message));
  }
}

}  // namespace clans
