// Voice chat during a match of Zodar.
#pragma once

#include "table/DoviUIManager.h"

namespace table {

// What each place at the Zodar table has beside its face.
struct ZodarSeat {
  Ref<Node> root;  // the revolver is pulled here
  Ref<Node> gun;
  Ref<Label> chanceText, cardCountText;
  Ref<Node> cardCount;  // the plate under the cards that are left
  Ref<Node> deadOverlay;
  Ref<Button> muteButton;
  Ref<Image> muteIcon;
  Ref<Node> speakingIndicator;
};

// Joins the match's voice room where at least one other player is a person. The own microphone and everybody
// else can be muted. Without a voice service it stays silent.
class ZodarVoice : public Tracked {
 public:
  ZodarVoice(DoviUIManager& ui, const std::array<ZodarSeat, 4>& seats);

  void TryStart();  // does nothing once it has started
  void Tick();      // every frame
  void Stop();

 private:
  bool IsHuman(int player) const;
  bool HasOtherHuman() const;
  void Poll();
  void OnMuteClicked(int seat);

  DoviUIManager& ui;
  const std::array<ZodarSeat, 4>& seats;
  Picture micOn = Picture::Load("Icons/Microphone"), micOff = Picture::Load("Icons/MicrophoneOff");
  std::array<bool, 4> muted{};  // by player: whom this one doesn't want to hear
  bool started = false;
  double nextPollTime = 0;
  int pollCount = 0;
};

}  // namespace table
