#include "clans/ClanAccessClient.h"
#include "clans/ClanMenuView.h"
#include "economy/CurrencyManager.h"
#include "platform/objects/Global.h"
#include "platform/text/Utf.h"
#include "platform/time/Clock.h"
#include "profile/ChatPhoneAccess.h"
#include "social/MessageContextMenuUI.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/CurrencyVFXManager.h"
#include "ui_kit/Doors.h"
#include "ui_kit/Goods.h"

namespace clans {
namespace {

using social::ChatMessageUI;

enum RowKind { kMessage, kGift };

// The room's code if the message is an invitation to a friendly room, else "".
std::string InvitedTo(std::string_view body) {
  if (!body.starts_with(ChatMessageUI::kInvite)) return {};
  std::string code(Trim(body.substr(ChatMessageUI::kInvite.size())));
  bool isCode = code.size() <= 32 && std::ranges::all_of(code, [](char c) {
                  return std::isalnum(static_cast<unsigned char>(c)) || c == '-';
                });
  return isCode ? code : "";
}

void Notify(const std::string& text) {
  if (auto* rooms = Scenes::Find<FriendlyRooms>()) rooms->ShowChatActionNotice(text);
}

// Identifies the row: stays the same when the server sends an own message back.
const std::string& RowOf(const ClanMessage& message) {
  return message.ClientId.empty() ? message.Id : message.ClientId;
}

// The text in the input field. Kept here because a lost session destroys the menu's scene.
struct Draft {
  std::string account, clan, text;
};
Global<Draft> draft;

int StateOf(const ClanMessage& gift) {
  return ClanAccessClient::IsGiftClaimed(gift.GiftId) | ClanAccessClient::IsGiftClaiming(gift.GiftId) << 1 |
         ClanAccessClient::IsGiftExpired(gift.GiftId) << 2;
}

}  // namespace

void ClanMenuView::WireChat() {
  Listen(chat.Composer->Send->onTap, [this] { Send(); });
  Listen(chat.Composer->Input->onSubmit, [this](auto&) { Send(); });
  Listen(chat.Composer->Input->onChange, [this](const std::string& text) {
    *draft = {boundAccount, boundClan, text};
    if (service && !IsBlank(text) && chat.Composer->Input->IsFocused()) service->SendTyping();
  });
  chat.Composer->BindSticker(Bind(
      this, [this](const std::string& body, const Callback<bool>& completed) { completed(SendBody(body)); }));
  chat.Composer->BindScroll([this] { return ChatVisible() && !chat.Messages->list->IsAtEnd(); },
                            Bind(this, [this] { chat.Messages->ShowEnd(); }));
  chat.Composer->BindFriendlyMatch([this] { return PrepareInvitation(); });
  Listen(chat.CancelMembershipRequest->onTap, [this] { CancelRequest(); });
}

// Puts the kept text back into the field if it belongs to this clan, else clears the field.
void ClanMenuView::RestoreDraft() {
  bool isSame = !boundClan.empty() && draft->clan == boundClan && draft->account == boundAccount;
  chat.Composer->Input->SetText(isSame ? std::string(draft->text) : "");
}

bool ClanMenuView::ChatVisible() const {
  auto isOpen = [](const Ref<Node>& window) { return window->IsActive(); };
  return allowed && page == kChat && chat.Panel->IsVisible() && !isOpen(details.Panel) &&
         !isOpen(settingsForm.Panel) && !isOpen(confirmation.Panel) && !isOpen(requests.Panel);
}

// --- Writing

void ClanMenuView::Send() {
  if (!service) return;
  if (!profile::ChatPhoneAccess::RequestSendPermission())
    chat.Composer->Input->Unfocus();
  else if (SendBody(chat.Composer->Input->Text()))
    chat.Composer->Input->SetText("");
}

// After an own message the list scrolls to the end.
bool ClanMenuView::SendBody(const std::string& body) {
  followsOwnMessage = true;
  bool isSent = service && service->Send(body);
  followsOwnMessage = false;
  return isSent;
}

// Returns what sends the invitation once the room exists, if the player is still in this clan then.
Callback<const std::string&> ClanMenuView::PrepareInvitation() {
  if (!service || !service->CanChat() || !profile::ChatPhoneAccess::RequestSendPermission()) return {};
  return Bind(this, [this, account = service->AccountId(), clan = boundClan](const std::string& code) {
    if (!service || service->AccountId() != account || boundClan != clan || !service->CanChat())
      Notify("میز ساخته شد، اما عضویت اتحاد تغییر کرده است؛ دعوت ارسال نشد.");
    else if (!SendBody(std::string(ChatMessageUI::kInvite) + code))
      Notify("میز ساخته شد، اما دعوت ارسال نشد. کد میز: " + code);
  });
}

// --- Reading

void ClanMenuView::RenderChat() {
  bool isPending = service->Role() == ClanRole::Pending, isMember = ClanPermissions::CanChat(service->Role());
  for (Node* part : {&chat.Messages->node, &chat.Composer->node, &chat.TypingLabel->node})
    part->SetActive(isMember);
  chat.PendingMembershipText->node.SetActive(isPending);
  chat.PendingMembershipText->SetText(
      "درخواست عضویت شما فرستاده شد.\nمدیران اتحاد به‌زودی پاسخ می‌دهند.");
  chat.CancelMembershipRequest->SetInteractable(IsReady());
  std::string typing = service->TypingText();
  chat.TypingLabel->SetText(typing.empty() ? "" : typing + " در حال نوشتن ...");
  if (isMember) RenderMessages();
}

void ClanMenuView::RenderMessages() {
  ShownMessages now{service->Messages(), {}, service->Role(), service->Online(), service->CanChat()};
  now.messages.insert(now.messages.end(), service->Outgoing().begin(), service->Outgoing().end());
  for (const ClanMessage& message : now.messages)
    if (message.HasGoldenPassGift()) now.gifts.push_back(StateOf(message));
  chat.EmptyLabel->node.SetActive(now.messages.empty());
  if (now == shownMessages) return;
  bool isFirst = shownMessages.messages.empty();
  unseen.clear();
  if (!isFirst)
    for (const ClanMessage& message : now.messages) unseen.insert(RowOf(message));
  for (const ClanMessage& message : shownMessages.messages) unseen.erase(RowOf(message));
  shownMessages = std::move(now);
  std::vector<ClanRows::Entry> rows;
  for (const ClanMessage& message : shownMessages.messages)
    rows.push_back({RowOf(message), message.HasGoldenPassGift() ? kGift : kMessage,
                    Bind(this, [this, message](Node& node) {
                      auto& row = *node.Get<ClanListItemView>();
                      FillMessage(row, message);
                      if (unseen.erase(RowOf(message)) && row.ChatStyle)
                        row.ChatStyle->PlayAppleStyleAnimation();
                    })});
  chat.Messages->Show(std::move(rows));
  if (isFirst || followsOwnMessage) chat.Messages->ShowEnd();
}

void ClanMenuView::FillMessage(ClanListItemView& row, const ClanMessage& message) {
  bool isMine = message.SenderId == service->AccountId();
  std::string name = !message.SenderName.empty() ? message.SenderName : isMine ? "شما" : "عضو اتحاد";
  row.Set(message.System ? "رویداد اتحاد" : name, message.Body, isMine, message.Type == "golden");
  row.Clicked = Bind(this, [this](ClanListItemView& tapped) { OpenMessageMenu(tapped); });
  row.AddAction(social::MessageContextMenuUI::kShowProfile,
                Bind(this, [this, id = message.SenderId] { ProfileRequested(id); }),
                !message.SenderId.empty());
  if (message.HasGoldenPassGift()) return FillGift(row, message);

  row.ChatStyle->ShowAuthor(message.SenderId, QuarnServer::Person(name, message.Avatar));
  if (message.System) {
    row.ChatStyle->SetupNotice(message.Body);
    return AddMessageActions(row, message);
  }
  row.Timestamp->SetText(message.Delivery == ClanDelivery::Pending ? ChatMessageUI::kWaiting
                         : message.Delivery == ClanDelivery::Unknown
                             ? "وضعیت ارسال نامشخص"
                             : ChatMessageUI::GetRelativeTime(Clock::UtcNow() - message.SentAt));
  if (std::string code = InvitedTo(message.Body); !code.empty())
    row.ChatStyle->SetClanInvite(service->CanChat() && !isMine,
                                 Bind(this, [this, code] { GameInviteRequested(code); }));
  AddMessageActions(row, message);
}

void ClanMenuView::AddMessageActions(ClanListItemView& row, const ClanMessage& message) {
  const std::string& id = message.Id;
  auto dismiss = [this, id] {
    if (service) service->DismissDraft(id);
  };
  if (message.Delivery == ClanDelivery::Unknown) {
    row.AddAction("بازگردانی متن", Bind(this, [this, dismiss, body = message.Body] {
                    std::string written = chat.Composer->Input->Text();
                    if (!social::ChatComposerView::PutBefore(written, body))
                      return ShowNotice("برای هر دو متن جا نیست؛ اول متن داخل کادر را بفرستید.");
                    chat.Composer->Input->SetText(written);
                    dismiss();
                  }));
    row.AddAction("بستن", Bind(this, dismiss));
  }
  if (message.Delivery != ClanDelivery::Confirmed || !service->Online()) return;
  row.AddAction(social::MessageContextMenuUI::kReport,
                Bind(this, [this, id] { RequestReport(ClanOperation::ReportMessage, id); }));
  if (message.SenderId == service->AccountId() || service->CanManage())
    row.AddAction("حذف",
                  Bind(this,
                       [this, id] {
                         Confirm("این پیام حذف شود؟", Bind(this, [this, id] {
                                   Execute({.Operation = ClanOperation::DeleteMessage, .TargetId = id});
                                 }));
                       }),
                  true, true);
}

// The menu that all chats share has buttons only for profile and report. With further actions the clan's own
// menu opens.
void ClanMenuView::OpenMessageMenu(ClanListItemView& row) {
  auto isShared = [](auto& action) {
    return action.Label == social::MessageContextMenuUI::kShowProfile ||
           action.Label == social::MessageContextMenuUI::kReport;
  };
  auto& menu = social::MessageContextMenuUI::Instance;
  if (menu && row.ChatStyle && row.MenuActions.size() > 1 && std::ranges::all_of(row.MenuActions, isShared)) {
    menu->OpenActions(row.HeadingText(), row.MenuActions, *row.ChatStyle->bubbleRect);
  } else {
    chat.Composer->CloseKeyboard();
    ShowContext(row);
  }
}

// --- Gifts

void ClanMenuView::FillGift(ClanListItemView& row, const ClanMessage& message) {
  bool isMine = message.GiftBuyerId == service->AccountId() || message.SenderId == service->AccountId();
  bool isClaimed = ClanAccessClient::IsGiftClaimed(message.GiftId),
       isClaiming = ClanAccessClient::IsGiftClaiming(message.GiftId),
       isExpired = ClanAccessClient::IsGiftExpired(message.GiftId);
  std::string label = isMine       ? "هدیهٔ اشتراک طلایی شما"
                      : isClaimed  ? "دریافت شد"
                      : isClaiming ? "در حال دریافت…"
                      : isExpired  ? "مهلت جایزه تمام شد"
                                   : "دریافت جایزه";  // the amount stands beside the button
  bool canClaim = service->CanChat() && !isMine && !isClaimed && !isClaiming && !isExpired;
  auto& gift = *row.node.Get<ClanGoldenPassGiftMessageView>();
  gift.Show(message.GiftCoins, label, canClaim,
            Bind(this, [this, message, from = Ref(gift.ClaimButton->node)] {
              ClaimGoldenPassGift(message, from);
            }));
}

Task<> ClanMenuView::ClaimGoldenPassGift(ClanMessage message, Ref<Node> from) {
  if (!service || !message.HasGoldenPassGift()) co_return;
  if (!service->CanChat()) {
    ShowNotice("برای دریافت جایزه باید عضو فعال اتحاد و آنلاین باشید.");
    co_return;
  }
  if (ClanAccessClient::IsGiftClaimed(message.GiftId) || ClanAccessClient::IsGiftClaiming(message.GiftId))
    co_return;
  auto claim = ClanAccessClient::ClaimGoldenPassGift(message.GiftId);
  RenderMessages();
  auto result = co_await claim;
  if (!service) co_return;
  economy::CurrencyManager::Refresh();
  if (page == kChat && ClanPermissions::CanChat(service->Role())) RenderMessages();
  if (!foreground) co_return;  // the coin counter shows it
  if (!result.Success) {
    ShowNotice(result.Error);
    co_return;
  }
  int32_t coins = result.Value > 0 ? result.Value : message.GiftCoins;
  if (from) LetFly(*from, coins, Token::Coin);
  ShowNotice("جایزهٔ " + Amount(coins) + " سکه دریافت شد!");
}

// --- A request that waits for its answer

void ClanMenuView::CancelRequest() {
  if (!service || service->Role() != ClanRole::Pending) return;
  Confirm("درخواست عضویت لغو شود؟", Bind(this, [this, clan = boundClan] {
            bool stillWaits = service && service->Role() == ClanRole::Pending && boundClan == clan;
            if (stillWaits) Execute({.Operation = ClanOperation::Leave});
          }));
}

}  // namespace clans
