// The bluffing game's own table.
#pragma once

#include "platform/sound/Audio.h"
#include "table/DoviUIManager.h"
#include "table/ZodarVoice.h"

namespace table {

// Takes the place of the table of the trick-taking games as soon as the session turns out to play Zodar;
// until then at most its room is seen, where that game was chosen. It keeps no state of the game: it reads
// the session's on each event, and acts only through its requests. The cards move through the table's own
// animator; each is carried by the standard card of the same number, and drawn as what it is here.
class ZodarTableUI : public Component {
 public:
  Ref<DoviUIManager> ui;

  // --- Set by the layout
  std::vector<Ref<Node>> layers;   // all that only this game shows
  std::array<Vec2, 4> playPlaces;  // where each seat's cards fall, in place of the trick's
  float thrownCardSpacing = 45;

  Ref<Image> targetCardImage, pileImage;
  Ref<Label> targetText, pileCountText;
  Ref<Label> claimText, messageText, dutyText;  // each on a plate, which hides with its words
  Ref<Node> ghostBanner;
  Ref<Button> playButton, liarButton;
  std::array<ZodarSeat, 4> seats;  // from the own one

  Ref<Node> shotOverlay, shotDark, shotGun, shotDrum;
  Ref<Image> shotFace;  // of whoever it aims at, in the dark
  std::array<Ref<Image>, 3> shotCards;
  Ref<Label> shotText;
  Ref<Surface> shotFlash;
  AudioClip tableSlamClip, revolverSpinClip, dryFireClip, gunshotClip;

  static Picture TypeSprite(ZodarCardType type);
  static const char* TypeName(ZodarCardType type);

  void OnStart() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  DoviGameSession& Match() const { return *ui->session; }
  const ZodarGame& Game() const { return *Match().Zodar(); }
  CardDealAnimator& Cards() const { return *ui->dealAnimator; }
  CardList HandOf(int player) const;
  void EnterRoom(bool isDark);
  bool ApplyMode();  // whether this is the table in force

  // --- What the match tells
  template <class... Args>
  void Hear(Event<Args...>& event, void (ZodarTableUI::*handler)(Args...));
  void HandlePhaseChanged(GamePhase phase);
  void HandleTurnChanged(int player);
  void HandleRoundStarted();
  void HandleCardsPlayed(int player, int count);
  void HandleShowdown(const ZodarShowdown& showdown);
  void HandleShot(const ZodarShot& shot);
  void HandleCatchupCompleted();

  // --- The own hand
  void SyncHand(bool force);
  void HandleCardSelected(CardInteraction& picked);
  std::vector<int> SelectedIds() const;
  void DeselectAll();
  void OnPlayClicked();
  void OnLiarClicked();
  void RefreshButtons();

  // --- What is seen
  void RefreshInfo();
  void RefreshSeats();
  void RefreshSeat(int seat);
  float GunFacing(int seat) const;
  static void Say(Label& label, std::string_view text);
  // Tells who has to accuse, and why, where the rules force the call.
  void TellDuty();
  void ShowMessage(std::string_view text);

  // --- What moves
  Routine DealRound();
  void ThrowLastPlay(bool instant);
  void CollectLastPlayToPile();
  void RevealLastPlay(bool instant);
  Routine TellVerdict(ZodarShowdown showdown);
  void ShowProof();
  Routine ShowShot(ZodarShot shot);
  void StopShow();
  void ResetTable();
  void RebuildTable();

  Ref<Node> room;
  std::unique_ptr<ZodarVoice> voice;
  bool modeApplied = false;
  bool requestPending = false;  // a play or call is on its way
  bool dealing = false;
  std::optional<bool> lastCanPlay;  // as the hand was told
  std::vector<Ref<CardInteraction>> selectionOrder;
  std::vector<Ref<CardView>> lastPlayViews;
};

// The dark back room, hidden.
Node& ZodarRoomLayout(DoviUIManager& ui);
// Colours the seat opposite as a rival's, or as the partner's that it is at all other tables.
void DressPartner(DoviUIManager& ui, bool isRival);
// Builds all the rest, hidden, between the table's other parts.
void ZodarTableLayout(ZodarTableUI& zodar);

}  // namespace table
