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
  ui.shelemKittyPanel->SetActive(false);
  ui.shelemKittyWaitingPanel->SetActive(false);
  Listen(session.OnKittyChanged, [this] { Refresh(); });
  Listen(session.OnPhaseChanged, [this](GamePhase) { Refresh(); });
  Listen(session.OnCatchupCompletedEvent, [this] { Refresh(); });
  Listen(session.OnKittyDiscarded, [this](int hakem) { HandleKittyDiscarded(hakem); });
  ListenToTimer(TimerType::ExchangingKitty, ui.shelemKittyTimerFillImage, ui.shelemKittyTimerText);
  for (int i = 0; i < static_cast<int>(ui.shelemKittyCardButtons.size()); ++i)
    Listen(ui.shelemKittyCardButtons[static_cast<size_t>(i)]->onTap, [this, i] { HandleCardClicked(i); });
  Listen(ui.btnShelemKittyConfirm->onTap, [this] { HandleConfirmClicked(); });
}

void ShelemKittyUILogic::Refresh() {
  int hakem = session.HakemIndex();
  bool isWaiting =
      session.IsKittyExchangeOpen() && !session.IsCatchingUp() && hakem != session.MyPlayerIndex();
  ShowSoftly(*ui.shelemKittyWaitingPanel, isWaiting);
  if (isWaiting)
    ui.shelemKittyWaitingText->SetText(IsolateName(ui.GetPlayerNickname(hakem)) +
                                       " در حال کنار گذاشتن کارت است");
  if (session.IsKittyExchangeOpen() && !session.IsCatchingUp()) ui.ShowActivePlayer(hakem);
  bool isMine = session.IsLocalKittyTurn();
  if (isMine) {
    ui.bidToast.Hide();  // the panel would cut its words in two
    ShowHand();
    ui.shelemKittyPanel->BringToFront();
  } else {
    selectedCards.clear();
  }
  ShowSoftly(*ui.shelemKittyPanel, isMine);
}

void ShelemKittyUILogic::ShowHand() {
  shownCards = session.Players()[static_cast<size_t>(session.MyPlayerIndex())].Hand;
  for (int i = 0; i < static_cast<int>(ui.shelemKittyCardButtons.size()); ++i) {
    Node& button = ui.shelemKittyCardButtons[static_cast<size_t>(i)]->node;
    button.SetActive(i < shownCards.size());
    if (i < shownCards.size())
      button.GetInChildren<Image>()->SetPicture(CardSpriteData::I().Get(shownCards[i]));
  }
  UpdateSelectionVisuals();
}

void ShelemKittyUILogic::UpdateSelectionVisuals() {
  for (int i = 0; i < shownCards.size() && i < static_cast<int>(ui.shelemKittyCardButtons.size()); ++i) {
    Image& picture = *ui.shelemKittyCardButtons[static_cast<size_t>(i)]->node.GetInChildren<Image>();
    bool isSelected = selectedCards.contains(shownCards[i]);
    picture.SetColor(isSelected ? kSelectedColor : Color{1, 1, 1});
    CancelTweens(picture.node);
    Tween(picture.node).Move({0, isSelected ? kSelectedRise : 0}, 0.12f).Ease(Ease::OutQuad);
  }
  ui.btnShelemKittyConfirm->SetInteractable(selectedCards.size() == session.KittySize());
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
