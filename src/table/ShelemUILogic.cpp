#include "table/ShelemUILogic.h"

#include "platform/motion/Tween.h"
#include "platform/text/TextBlock.h"
#include "ui_kit/CardSpriteData.h"
#include "ui_kit/Softness.h"

namespace table {
namespace {

constexpr Color kSelectedColor{1, 0.85f, 0.35f};
constexpr float kSelectedRise = 22;

}  // namespace

void ShelemKittyUILogic::Initialize() {
  parts.panel->SetActive(false);
  parts.waiting.panel->SetActive(false);
  Listen(session.OnKittyChanged, [this] { Refresh(); });
  Listen(session.OnPhaseChanged, [this](GamePhase) { Refresh(); });
  Listen(session.OnCatchupCompletedEvent, [this] { Refresh(); });
  Listen(session.OnKittyDiscarded, [this](int hakem) { HandleKittyDiscarded(hakem); });
  ListenToTimer(TimerType::ExchangingKitty, parts);
  for (int i = 0; i < static_cast<int>(parts.cards.size()); ++i)
    Listen(parts.cards[static_cast<size_t>(i)]->onTap, [this, i] { HandleCardClicked(i); });
  Listen(parts.confirm->onTap, [this] { HandleConfirmClicked(); });
}

void ShelemKittyUILogic::Refresh() {
  int hakem = session.HakemIndex();
  bool isWaiting =
      session.IsKittyExchangeOpen() && !session.IsCatchingUp() && hakem != session.MyPlayerIndex();
  ShowSoftly(*parts.waiting.panel, isWaiting);
  if (isWaiting)
    parts.waiting.text->SetText(InWords(ui.GetPlayerNickname(hakem)) + " در حال کنار گذاشتن کارت است");
  if (session.IsKittyExchangeOpen() && !session.IsCatchingUp()) ui.ShowActivePlayer(hakem);
  bool isMine = session.IsLocalKittyTurn();
  if (isMine) {
    ui.bidToast.Hide();  // it would lie over the clock
    ShowHand();
  } else {
    selectedCards.clear();
  }
  ShowSoftly(*parts.panel, isMine);
}

void ShelemKittyUILogic::ShowHand() {
  shownCards = session.Players()[static_cast<size_t>(session.MyPlayerIndex())].Hand;
  for (int i = 0; i < static_cast<int>(parts.cards.size()); ++i) {
    Node& button = parts.cards[static_cast<size_t>(i)]->node;
    button.SetActive(i < shownCards.size());
    if (i < shownCards.size())
      button.GetInChildren<Image>()->SetPicture(CardSpriteData::I().Get(shownCards[i]));
  }
  UpdateSelectionVisuals();
}

void ShelemKittyUILogic::UpdateSelectionVisuals() {
  for (int i = 0; i < shownCards.size() && i < static_cast<int>(parts.cards.size()); ++i) {
    Image& picture = *parts.cards[static_cast<size_t>(i)]->node.GetInChildren<Image>();
    bool isSelected = selectedCards.contains(shownCards[i]);
    picture.SetColor(isSelected ? kSelectedColor : Color{1, 1, 1});
    CancelTweens(picture.node);
    Tween(picture.node).Move({0, isSelected ? kSelectedRise : 0}, 0.12f).Ease(Ease::OutQuad);
  }
  parts.confirm->SetInteractable(selectedCards.size() == session.KittySize());
}

void ShelemKittyUILogic::HandleCardClicked(int index) {
  if (!session.IsLocalKittyTurn() || index >= shownCards.size()) return;
  Card card = shownCards[index];
  if (selectedCards.contains(card)) {
    CardList others;
    for (Card other : selectedCards)
      if (other != card) others.push_back(other);
    selectedCards = others;
  } else if (selectedCards.size() < session.KittySize()) {
    selectedCards.push_back(card);
  }
  UpdateSelectionVisuals();
}

void ShelemKittyUILogic::HandleConfirmClicked() {
  if (selectedCards.size() != session.KittySize()) return;
  CardList discards;
  for (Card card : shownCards)
    if (selectedCards.contains(card)) discards.push_back(card);
  session.RequestDiscardKitty(discards);
}

void ShelemKittyUILogic::HandleKittyDiscarded(int hakem) {
  ui.dealAnimator->ReorderHand(hakem, session.Players()[static_cast<size_t>(hakem)].Hand,
                               session.IsCatchingUp());
  Refresh();
}

}  // namespace table
