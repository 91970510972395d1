#include "table/ZodarTableUI.h"

#include <fmt/format.h>

#include "platform/motion/Tween.h"
#include "platform/objects/Frame.h"
#include "social/QuickChatPanelUI.h"
#include "table/DoviAudioManager.h"
#include "table/TableBackgroundManager.h"
#include "table/TableLogic.h"
#include "table/ThrowablePanelUI.h"
#include "ui_kit/UIShakeTest.h"

namespace table {
namespace {

constexpr int kLargestPlay = 3;

void Sound(const AudioClip& clip) {
  if (DoviAudioManager::Instance) DoviAudioManager::Instance->PlaySound(clip);
}

void Pulse(Node& node, float scale, float seconds) {
  float rest = node.Scale().x;
  Tween(node).Scale(rest * scale, seconds).ThereAndBack(1);
}

void PopIn(Node& plate) {
  CancelTweens(plate);
  plate.SetScale(0.6f);
  Tween(plate).Scale(1, 0.3f).Ease(Ease::OutBack);
}

}  // namespace

// --- The cards

const char* ZodarTableUI::TypeName(ZodarCardType type) {
  switch (type) {
    case ZodarCardType::King: return "شاه";
    case ZodarCardType::Queen: return "بی‌بی";
    case ZodarCardType::Ace: return "آس";
    case ZodarCardType::Joker: return "جوکر";
    default: return "شیطان";
  }
}

Picture ZodarTableUI::TypeSprite(ZodarCardType type) {
  constexpr const char* kNames[] = {"King", "Queen", "Ace", "Joker", "Devil"};
  return Picture::Load(std::string("CardsSprites/Zodar/") + kNames[static_cast<size_t>(type)]);
}

CardList ZodarTableUI::HandOf(int player) const {
  CardList hand;
  if (Game().Phase() != ZodarPhase::NotStarted)
    for (int id : Game().GetHand(player)) hand.push_back(Card::FromId(id));
  return hand;
}

// --- Coming and going

void ZodarTableUI::OnStart() {
  DoviGameSession& match = Match();
  // The session learns its game only when it starts.
  if (TableBackgroundManager::ChosenMode() == "Zodar") EnterRoom(true);
  Hear(match.OnPhaseChanged, &ZodarTableUI::HandlePhaseChanged);
  Hear(match.OnTurnChanged, &ZodarTableUI::HandleTurnChanged);
  Hear(match.OnZodarRoundStarted, &ZodarTableUI::HandleRoundStarted);
  Hear(match.OnZodarCardsPlayed, &ZodarTableUI::HandleCardsPlayed);
  Hear(match.OnZodarShowdown, &ZodarTableUI::HandleShowdown);
  Hear(match.OnZodarShot, &ZodarTableUI::HandleShot);
  Hear(match.OnCatchupCompletedEvent, &ZodarTableUI::HandleCatchupCompleted);
  Listen(CardInteraction::Common->onSelected, [this](CardInteraction& card) {
    if (modeApplied) HandleCardSelected(card);
  });
  Listen(CardInteraction::Common->onDeselected, [this](CardInteraction&) {
    if (modeApplied) RefreshButtons();
  });
}

template <class... Args>
void ZodarTableUI::Hear(Event<Args...>& event, void (ZodarTableUI::*handler)(Args...)) {
  Listen(event, [this, handler](Args... args) {
    if (ApplyMode()) (this->*handler)(args...);
  });
}

void ZodarTableUI::EnterRoom(bool isDark) {
  if (!room) room = ZodarRoomLayout(*ui);
  room->SetActive(isDark);
  ui->header->SetActive(!isDark);
  ui->trump.medallion->node.SetActive(!isDark);
  DressPartner(*ui, isDark);
}

bool ZodarTableUI::ApplyMode() {
  if (modeApplied) return true;
  if (!Match().IsZodarMode()) {
    if (room && room->IsActive() && Match().HasSessionStarted()) EnterRoom(false);
    return false;
  }
  modeApplied = true;
  EnterRoom(true);
  ZodarTableLayout(*this);
  Listen(playButton->onTap, [this] { OnPlayClicked(); });
  Listen(liarButton->onTap, [this] { OnLiarClicked(); });
  for (auto& layer : layers) layer->SetActive(true);
  for (size_t seat = 0; seat < 4; ++seat) Cards().tableSlots[seat]->SetPosition(playPlaces[seat]);
  *CardView::FaceSpriteOverride = [settings = Game().Settings()](Card card) {
    if (!card) return Picture::Load("CardsSprites/Zodar/Back");
    bool isKnown = card.Id() < settings.DeckSize;
    return isKnown ? TypeSprite(ZodarGame::GetCardType(card.Id(), settings)) : Picture();
  };
  CardInteraction::Common->multiSelect = true;
  voice = std::make_unique<ZodarVoice>(*ui, seats);
  RefreshInfo();
  return true;
}

void ZodarTableUI::OnFrame() {
  if (!ApplyMode()) return;
  SyncHand(false);
  voice->Tick();
}

void ZodarTableUI::OnDestroy() {
  if (!modeApplied) return;
  *CardView::FaceSpriteOverride = nullptr;
  CardInteraction::Common->multiSelect = false;
  voice->Stop();
}

void ZodarTableUI::HandlePhaseChanged(GamePhase phase) {
  if (phase == GamePhase::MatchOver) {
    voice->Stop();
    StopAllRoutines();
    room->SetActive(false);
    for (auto& layer : layers) layer->SetActive(false);
    Cards().ClearAll();
  }
  SyncHand(false);
}

// --- The own hand

void ZodarTableUI::SyncHand(bool force) {
  DoviGameSession& match = Match();
  int own = match.MyPlayerIndex();
  if (match.IsCatchingUp() || dealing || own < 0) return;
  bool canPlay = match.CanLocalZodarPlay() && !requestPending;
  match.SetCanAllCardsInteract(canPlay);
  if (!force && lastCanPlay == canPlay) return;
  lastCanPlay = canPlay;
  DeselectAll();
  Cards().UpdatePlayableState(own, canPlay ? HandOf(own) : CardList(), canPlay);
  RefreshButtons();
}

// One to three cards, but the Devil goes alone.
void ZodarTableUI::HandleCardSelected(CardInteraction& picked) {
  auto isDevil = [&](const CardInteraction& card) {
    return Game().GetCardType(card.cardView->Card().Id()) == ZodarCardType::Devil;
  };
  std::erase_if(selectionOrder,
                [&](auto& card) { return !card || !card->IsSelected() || card.Get() == &picked; });
  for (auto& other : std::vector(selectionOrder))
    if (isDevil(picked) || isDevil(*other)) other->Deselect();
  selectionOrder.emplace_back(picked);
  std::erase_if(selectionOrder, [](auto& card) { return !card->IsSelected(); });
  if (selectionOrder.size() > kLargestPlay) selectionOrder.front()->Deselect();
  RefreshButtons();
}

std::vector<int> ZodarTableUI::SelectedIds() const {
  std::vector<int> ids;
  for (auto& card : selectionOrder)
    if (card && card->IsSelected()) ids.push_back(card->cardView->Card().Id());
  return ids;
}

void ZodarTableUI::DeselectAll() {
  for (auto& card : std::exchange(selectionOrder, {}))
    if (card) card->Deselect();
}

void ZodarTableUI::RefreshButtons() {
  const DoviGameSession& match = Match();
  std::vector<int> selected = SelectedIds();
  bool canPlay = match.CanLocalZodarPlay(), canCall = match.CanLocalZodarCall();
  playButton->node.SetActive(canPlay && !selected.empty());
  playButton->SetInteractable(!requestPending && canPlay &&
                              Game().IsLegalPlay(match.MyPlayerIndex(), selected));
  liarButton->node.SetActive(canCall);
  liarButton->SetInteractable(!requestPending && canCall);
}

void ZodarTableUI::OnPlayClicked() {
  std::vector<int> cards = SelectedIds();
  DoviGameSession& match = Match();
  if (!requestPending && match.CanLocalZodarPlay() && Game().IsLegalPlay(match.MyPlayerIndex(), cards)) {
    requestPending = true;
    match.SetCanAllCardsInteract(false);
    match.RequestZodarPlay(cards);
  }
  RefreshButtons();
}

void ZodarTableUI::OnLiarClicked() {
  if (requestPending || !Match().CanLocalZodarCall()) return;
  requestPending = true;
  Match().SetCanAllCardsInteract(false);
  Match().RequestZodarCall();
  Pulse(liarButton->node, 1.2f, 0.1f);
  RefreshButtons();
}

void ZodarTableUI::HandleTurnChanged(int) {
  requestPending = false;
  RefreshInfo();
  TellDuty();
  SyncHand(true);
}

// --- What is seen

void ZodarTableUI::RefreshInfo() {
  const ZodarGame& game = Game();
  bool hasBegun = game.Phase() != ZodarPhase::NotStarted;
  targetText->node.Parent()->SetActive(hasBegun);
  targetCardImage->SetPicture(TypeSprite(game.Target()));
  targetText->SetText(std::string("هدف: ") + TypeName(game.Target()));
  // The last play lies apart, on the table.
  int below = game.PileCount() - static_cast<int>(game.LastPlay().size());
  pileImage->node.SetActive(below > 0);
  pileCountText->SetText(game.PileCount() > 0 ? Shown(game.PileCount()) : "");
  // The game knows already whom the revolver will hit: the seats tell it only shot by shot.
  if (!hasBegun || game.Phase() == ZodarPhase::Playing) RefreshSeats();
  RefreshButtons();
}

void ZodarTableUI::RefreshSeats() {
  for (int seat = 0; seat < kSeatCount; ++seat) RefreshSeat(seat);
}

void ZodarTableUI::RefreshSeat(int at) {
  const ZodarGame& game = Game();
  const ZodarSeat& seat = seats[static_cast<size_t>(at)];
  int player = ui->ToPlayerIndex(at);
  bool hasBegun = game.Phase() != ZodarPhase::NotStarted;
  bool isAlive = !hasBegun || game.IsAlive(player);
  seat.deadOverlay->SetActive(!isAlive);
  if (at == 0)  // whoever is out only watches
    for (auto& button : {ui->chatButton, ui->stickerButton}) button->SetInteractable(isAlive);
  seat.gun->SetActive(isAlive);
  seat.chanceText->SetText(
      fmt::format("{}/{}", Shown(game.ShotsTaken(player)), Shown(game.Settings().ChamberCount)));
  seat.cardCount->SetActive(hasBegun && isAlive && at != 0);
  size_t cards = game.GetHand(player).size();
  seat.cardCountText->SetText(cards ? Shown(static_cast<int>(cards)) + " کارت" : "دست خالی");
}

// Towards the face beside it: the picture's barrel points right.
float ZodarTableUI::GunFacing(int seat) const {
  auto at = static_cast<size_t>(seat);
  return seats[at].root->WorldPosition().x < ui->seats[at]->node.WorldPosition().x ? 1.f : -1.f;
}

void ZodarTableUI::Say(Label& label, std::string_view text) {
  label.SetText(text);
  label.node.Parent()->SetActive(!text.empty());
}

void ZodarTableUI::ShowMessage(std::string_view text) {
  Say(*messageText, text);
  PopIn(*messageText->node.Parent());
}

// It stays until the first shot: whoever looked away still learns why.
void ZodarTableUI::TellDuty() {
  const ZodarGame& game = Game();
  if (!game.IsForcedCall()) return;
  int player = game.CurrentTurn();
  bool isOwn = player == Match().MyPlayerIndex();
  std::string who = isOwn ? "شما" : IsolateName(ui->GetPlayerNickname(player));
  const char* what = isOwn ? "«دروغگو!» می‌گویید" : "«دروغگو!» می‌گوید";
  bool hasCards = !game.GetHand(player).empty();
  Say(*dutyText, hasCards ? fmt::format("فقط {} کارت {}\nپس {}", who, isOwn ? "دارید" : "دارد", what)
                          : fmt::format("کارتی نمانده\nپس {} {}", who, what));
  if (!Match().IsCatchingUp()) PopIn(*dutyText->node.Parent());
}

// --- A round

void ZodarTableUI::HandleRoundStarted() {
  StopShow();
  DeselectAll();
  Say(*claimText, "");
  Say(*messageText, "");
  Say(*dutyText, "");
  RefreshInfo();
  if (Match().IsCatchingUp()) return;
  ui->ShowActivePlayer(-1);  // no longer whoever accused
  voice->TryStart();
  Node& target = targetCardImage->node;
  CancelTweens(target);
  target.SetScale(0);
  Tween(target).Scale(1, 0.4f).Ease(Ease::OutBack);
  Run(DealRound());
}

Routine ZodarTableUI::DealRound() {
  if (Match().MyPlayerIndex() < 0) co_return;
  dealing = true;
  if (!lastPlayViews.empty()) {
    Cards().CollectCardsToPoint(pileImage->node.WorldPosition(), {}, 0, false);
    co_await Seconds(0.6);
  }
  ResetTable();
  int starter = std::max(Game().CurrentTurn(), 0);
  bool isFirst = true;
  for (int i = 0; i < kSeatCount; ++i) {
    int player = (starter + i) % kSeatCount;
    CardList hand = HandOf(player);
    if (hand.empty()) continue;
    if (!std::exchange(isFirst, false)) co_await Seconds(0.5);
    co_await Cards().DealCardsToPlayer(player, hand, player == Match().MyPlayerIndex(), false);
  }
  Cards().FinishDeal();
  dealing = false;
  SyncHand(true);
}

void ZodarTableUI::HandleCardsPlayed(int player, int count) {
  Say(*claimText, Shown(count) + " " + TypeName(Game().Target()));
  if (Match().IsCatchingUp()) return RefreshInfo();
  if (dealing) return RebuildTable();
  if (player == Match().MyPlayerIndex()) DeselectAll();
  CollectLastPlayToPile();
  ThrowLastPlay(false);
  RefreshInfo();
  SyncHand(true);
}

void ZodarTableUI::CollectLastPlayToPile() {
  if (std::exchange(lastPlayViews, {}).empty()) return;
  Cards().CollectCardsToPoint(
      pileImage->node.WorldPosition(),
      [this] {
        RefreshInfo();
        Pulse(pileImage->node, 1.12f, 0.12f);
      },
      0, false);
}

void ZodarTableUI::ThrowLastPlay(bool instant) {
  int player = Game().LastPlayer();
  CardList cards;
  for (int id : Game().LastPlay()) cards.push_back(Card::FromId(id));
  if (player < 0) return;
  for (int i = 0; i < cards.size(); ++i) {
    float place = static_cast<float>(i) - static_cast<float>(cards.size() - 1) / 2;
    Cards().PlayCardFaceDown(player, cards[i], {thrownCardSpacing * place, 0}, instant);
    if (CardView* view = Cards().TableCard(cards[i])) lastPlayViews.emplace_back(*view);
    if (!instant && i > 0)  // the first one sounds with the play
      Tween(node).Delay(0.06f * static_cast<float>(i)).Then([] {
        if (DoviAudioManager::Instance) DoviAudioManager::Instance->PlayCardPlay();
      });
  }
}

// --- The truth

void ZodarTableUI::HandleShowdown(const ZodarShowdown& showdown) {
  RefreshButtons();
  bool isCatchingUp = Match().IsCatchingUp();
  RevealLastPlay(isCatchingUp);
  if (isCatchingUp) return;
  Run(TellVerdict(showdown));
}

Routine ZodarTableUI::TellVerdict(ZodarShowdown showdown) {
  ShowMessage(showdown.Forced ? "دوئل!" : "دروغگو!");
  Sound(tableSlamClip);
  co_await Seconds(1.1);
  ShowMessage(showdown.DevilTriggered ? "کارت شیطان!" : showdown.WasLie ? "دروغ بود!" : "راست بود!");
}

void ZodarTableUI::RevealLastPlay(bool instant) {
  float delay = 0.3f;
  for (auto& shown : lastPlayViews) {
    if (!shown) continue;
    CardView& view = *shown;
    if (instant) {
      view.SetFaceUp(true);
      continue;
    }
    Tween(view.node).TurnY(90, 0.1f).Ease(Ease::InQuad).Delay(delay).Then([&view] {
      view.SetFaceUp(true);
      Tween(view.node).TurnY(0, 0.1f).Ease(Ease::OutQuad);
      Pulse(view.node, 1.15f, 0.12f);
    });
    delay += 0.25f;
  }
}

void ZodarTableUI::HandleShot(const ZodarShot& shot) {
  if (Match().IsCatchingUp()) return RefreshSeats();
  Run(ShowShot(shot));
}

void ZodarTableUI::ShowProof() {
  for (size_t i = 0; i < shotCards.size(); ++i) {
    const CardView* card = i < lastPlayViews.size() ? lastPlayViews[i].Get() : nullptr;
    Node& proof = shotCards[i]->node;
    proof.SetActive(card);
    if (!card) continue;
    shotCards[i]->SetPicture(card->cardImage->Shown());
    proof.SetWorldPosition(card->node.WorldPosition());
    proof.SetTurn(card->node.Turn()).SetScale(card->node.Scale());
  }
  claimText->node.Parent()->BringToFront();  // and so does what was said about it
}

Routine ZodarTableUI::ShowShot(ZodarShot shot) {
  int seat = ui->ToSeatIndex(shot.PlayerIndex);
  auto at = static_cast<size_t>(seat);
  float facing = GunFacing(seat);
  Node& gun = *shotGun;
  // The verdict makes room for the revolver, and can be read on beside what was said.
  if (const std::string& verdict = messageText->Text(); !verdict.empty())
    Say(*claimText, claimText->Text() + "؟ " + verdict);
  Say(*messageText, "");
  Say(*dutyText, "");
  CancelTweens(*shotOverlay);
  shotOverlay->SetActive(true);
  shotOverlay->GetOrAdd<FadeGroup>().SetAlpha(0);
  Tween(*shotOverlay).Fade(1, 0.15f);
  shotFlash->node.SetActive(false);
  CancelTweens(*shotDark);
  shotDark->GetOrAdd<FadeGroup>().SetAlpha(1);
  Node& face = *shotFace->node.Parent();
  face.SetActive(true);
  face.SetWorldPosition(ui->seats[at]->node.WorldPosition());
  shotFace->SetPicture(ui->GetPlayerAvatarSprite(shot.PlayerIndex));
  ShowProof();
  Sound(revolverSpinClip);
  for (Node* part : {&gun, shotDrum.Get()}) CancelTweens(*part);
  shotDrum->SetTurn(0);
  float chamber = 360.f / static_cast<float>(Game().Settings().ChamberCount);
  Tween(*shotDrum).Turn(-3 * 360 - chamber, 1.15f).Ease(Ease::OutQuad);
  shotText->SetText("…");
  shotText->node.SetScale(Vec2{facing, 1});  // never in mirror writing
  gun.SetWorldPosition(seats[at].root->WorldPosition());
  gun.SetScale(0).SetTurn(0);
  Tween(gun).Scale(Vec2{facing, 1}, 0.3f).Ease(Ease::OutBack);
  Tween(gun).Turn(15 * facing, 0.12f).Delay(0.4f).ThereAndBack(3);
  co_await Seconds(1.2);

  shotText->SetText(shot.Died ? "بنگ!" : "تق!");
  Sound(shot.Died ? gunshotClip : dryFireClip);
  if (shot.Died) {
    if (UIShakeTest::Instance) UIShakeTest::Instance->PlayShake(1.2f);
    if (shot.PlayerIndex == Match().MyPlayerIndex()) {
      ui->person.panel->ClosePanel();
      if (auto* chat = Scenes::Find<social::QuickChatPanelUI>()) chat->ClosePanel();
      ghostBanner->SetActive(true);
      Tween(*ghostBanner).Delay(3).Then([banner = ghostBanner] { banner->SetActive(false); });
    }
    // The stamp on the face below must be seen.
    shotFace->node.Parent()->SetActive(false);
    Tween(*shotDark).Fade(0.25f, 0.2f);
    Node& flash = shotFlash->node;
    flash.SetActive(true);
    flash.GetOrAdd<FadeGroup>().SetAlpha(0.85f);
    Tween(flash).Fade(0, 0.5f).Then([&flash] { flash.SetActive(false); });
    Tween(*shotGun).Turn(35 * facing, 0.1f).ThereAndBack(1);
    ui->seats[at]->playerCutSmokeEffect->node.SetActive(true);
    ui->seats[at]->playerCutSmokeEffect->PlayFromStart();
  }
  RefreshSeat(seat);
  if (Node& dead = *seats[at].deadOverlay; shot.Died) {
    dead.SetScale(2);
    Tween(dead).Scale(1, 0.35f).Ease(Ease::OutBounce);
  }
  co_await Seconds(0.8);
  Tween(*shotGun).Scale(0, 0.25f);
  Tween(*shotOverlay).Fade(0, 0.25f);
  co_await Seconds(0.25);
  shotOverlay->SetActive(false);
}

// --- From the state alone

void ZodarTableUI::HandleCatchupCompleted() {
  RebuildTable();
  voice->TryStart();
}

void ZodarTableUI::ResetTable() {
  Cards().ClearAll();
  lastPlayViews.clear();
  selectionOrder.clear();
  lastCanPlay.reset();
}

// The match goes on, also where a slow device still shows what came before.
void ZodarTableUI::StopShow() {
  StopAllRoutines();
  dealing = requestPending = false;
  shotOverlay->SetActive(false);
}

void ZodarTableUI::RebuildTable() {
  StopShow();
  ResetTable();
  const ZodarGame& game = Game();
  int own = Match().MyPlayerIndex();
  if (own >= 0 && game.Phase() != ZodarPhase::NotStarted && Match().CurrentPhase() != GamePhase::MatchOver) {
    for (int player = 0; player < kSeatCount; ++player) {
      CardList cards = HandOf(player);
      // What lies on the table is thrown from the hand once more.
      if (player == game.LastPlayer())
        for (int id : game.LastPlay()) cards.push_back(Card::FromId(id));
      Run(Cards().DealCardsToPlayer(player, cards, player == own, true));
    }
    ThrowLastPlay(true);
    if (game.Phase() != ZodarPhase::Playing) RevealLastPlay(true);
    Cards().FinishDeal();
  }
  RefreshInfo();
  RefreshSeats();
  SyncHand(true);
}

}  // namespace table
