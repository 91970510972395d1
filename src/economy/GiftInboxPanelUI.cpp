#include "economy/GiftInboxPanelUI.h"

#include "economy/DonationManager.h"
#include "platform/Log.h"
#include "platform/input/Input.h"
#include "server_client/core/News.h"
#include "server_client/core/QuarnServer.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/CurrencyVFXManager.h"
#include "ui_kit/Doors.h"
#include "ui_kit/Players.h"

namespace economy {
namespace {

struct Gift {
  std::string id, senderId, senderName, senderAvatar;
  int32_t amount = 0;
};

FlexData Inbox() { return QuarnServer::ClientFlexData()["Donation"]["Inbox"]; }

// A claimed gift may stay in the tree with an amount of 0.
std::vector<Gift> WaitingGifts() {
  std::vector<Gift> gifts;
  for (auto& [id, value] : Inbox().ToJObject()) {
    auto amount = Int32Of(Find(value, "Amount"));
    if (amount > 0)
      gifts.push_back({std::string(id), TextOf(Find(value, "SenderId")), TextOf(Find(value, "SenderName")),
                       TextOf(Find(value, "SenderAvatar")), amount});
  }
  return gifts;
}

}  // namespace

void GiftRowUI::Setup(const std::string& id, const std::string& sId, int32_t amount, Collect onCollect) {
  amountText->SetText(Amount(amount));
  btnOpenProfile->SetTap(Bind(this, [sId] {
    if (auto* profile = Scenes::Find<ProfileOpener>()) profile->OpenProfileFromNetwork(sId);
  }));
  btnCollect->SetTap(Bind(this, [this, id, onCollect] {
    btnCollect->SetInteractable(false);
    onCollect(*this, id);
  }));
}

void GiftRowUI::ShowSender(const QuarnServer::Person& sender) {
  senderNameText->SetText(sender.Nickname);
  avatarImage->SetPicture(AvatarOf(sender));
}

void GiftInboxPanelUI::OnCreate() {
  Instance = *this;
  Listen(btnClose->onTap, [this] { ClosePanel(); });
  Follow(*this, News::Own | News::People, [this] {
    if (panel->IsVisible()) BuildList();
  });
}

void GiftInboxPanelUI::OpenPanel() {
  AutoPanelAnimator::OpenPopup(panel);
  BuildList();
}

void GiftInboxPanelUI::ClosePanel() { AutoPanelAnimator::ClosePopup(panel); }

// Keeps the rows of gifts that are still there, so that a touch on one of them goes on.
void GiftInboxPanelUI::BuildList() {
  int64_t total = 0;
  std::map<std::string, Ref<GiftRowUI>> old;
  std::swap(old, rows);
  for (auto& gift : WaitingGifts()) {
    total += gift.amount;
    auto known = old.extract(gift.id);
    GiftRowUI& row = known ? *known.mapped() : rowTemplate(*contentContainer);
    if (!known)
      row.Setup(gift.id, gift.senderId, gift.amount,
                Bind(this, [this](GiftRowUI& from, const std::string& id) { Claim(from, id); }));
    row.ShowSender(
        QuarnServer::People::Now(gift.senderId, QuarnServer::Person(gift.senderName, gift.senderAvatar)));
    row.node.SetActive(true);
    rows[gift.id] = row;
  }
  for (auto& [id, row] : old) {
    Input::WelcomeNextTap(row->node);
    row->node.Destroy();
  }
  totalGiftsAmountText->SetText(Amount(total));
  emptyHint->SetActive(total == 0);
}

void GiftInboxPanelUI::Claim(GiftRowUI& row, const std::string& giftId) {
  Vec2 place = row.btnCollect->node.WorldPosition();
  DonationManager::ClaimGift(giftId,
                             Bind(this,
                                  [this, place](int32_t amount) {
                                    if (auto& effect = CurrencyVFXManager::Instance)
                                      effect->PlayCurrencyVFX(place, amount,
                                                              CurrencyVFXManager::CurrencyType::Coin,
                                                              CurrencyVFXManager::AnimStyle::Burst);
                                    BuildList();
                                  }),
                             Bind(this, [this, from = Ref(row)](const std::string& error) {
                               Log::Error("Gift: " + error);
                               BuildList();  // as it is now, and it can be tried again
                               if (from) from->btnCollect->SetInteractable(true);
                             }));
}

// --- The badge

void GiftBadgeUI::OnCreate() {
  Instance = *this;
  Follow(*this, News::Own, [this] { RefreshBadge(); });
}

void GiftBadgeUI::RefreshBadge() {
  size_t count = WaitingGifts().size();
  badgeObject->SetActive(count > 0);
  if (countText) countText->SetText(std::to_string(count));
}

}  // namespace economy
