#include "social/TalkBar.h"

#include "social/VoiceChatManager.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Say.h"

namespace social {
namespace {

constexpr float kBar = 112, kBelow = 10;  // under the device's strip, and until the screen begins

VoiceChatManager* Voice() { return VoiceChatManager::Instance; }

// That nobody had asked for.
void TellOfEnd(VoiceConnectionState state) {
  if (Voice()->IsGameplayVoice) return;
  if (state == VoiceConnectionState::Error)
    Say("به گفت‌وگو وصل نشدید. دوباره تلاش کنید.");
  else if (state == VoiceConnectionState::Disconnected && Voice()->WasCut())
    Say("گفت‌وگو قطع شد. می‌توانید دوباره وارد شوید.");
}

}  // namespace

const char* MicrophoneSign() {
  return Voice() && !Voice()->IsMuted() ? "Icons/Microphone" : "Icons/MicrophoneOff";
}

void TalkBar::OnCreate() {
  Listen(back->onTap, [this] { room.open(); });
  Listen(leave->onTap, [] {
    if (Voice()) Voice()->Disconnect();
  });
  Listen(microphone->onTap, [] {
    if (Voice()) Voice()->ToggleMicrophone(!Voice()->IsMuted());
  });
  if (Voice()) Listen(Voice()->OnStateChanged, [](auto state) { TellOfEnd(state); });
}

void TalkBar::OnFrame() {
  bool isTalking = Voice() && Voice()->IsInUse() && !Voice()->IsGameplayVoice;
  Show(isTalking && !room.isInSight());
  if (!bar->IsActive()) return;
  if (bar->SiblingIndex() < screen->SiblingIndex()) bar->BringToFront();  // popups bring their screen along
  bool isConnected = Voice()->IsConnected();
  title->SetText(isConnected ? "در گفت‌وگو هستید"
                             : "در حال اتصال به گفت‌وگو…");
  facts->SetText(isConnected ? room.facts() : "");
  facts->node.SetActive(!facts->Text().empty());
  microphone->node.SetActive(isConnected);
  microphone->node.GetInChildren<Image>()->SetPicture(Picture::Load(MicrophoneSign()));
}

void TalkBar::Show(bool on) {
  if (!bar || bar->IsActive() == on) return;
  bar->SetActive(on);
  screen->Stretch(0, 0, 0, on ? kBar + kBelow : 0);
}

TalkBar& TalkBarLayout(Node& screen, TalkBar::Room room) {
  Node& bar =
      Row(*screen.Parent(),
          {.gap = 20, .padding = {32, 8, 32, kDeviceStrip}, .across = Align::Center, .name = "TalkBar"});
  AtTop(bar, 0, kDeviceStrip + kBar);
  Lit(bar, Tones::kTeal, 0).shadow = 30;
  bar.SetActive(false);
  return screen.Add<TalkBar>([&](TalkBar& talk) {
    talk.room = std::move(room);
    talk.screen = screen;
    talk.bar = bar;
    talk.back = Tappable(bar);
    talk.back->showsState = false;
    talk.microphone = RoundButton(bar, "Icons/Microphone", "TalkMicrophone", 96, Tones::kGold);
    Node& texts = Grow(Column(bar, {.gap = 0, .across = Align::Stretch, .name = "Texts"}));
    talk.title = Sized(Body(texts, "", "Title"), 36, TextWeight::Bold);
    talk.title->style.color = {1, 1, 1};
    talk.title->style.maxLines = 1;
    talk.facts = Sized(Note(texts, "", "Facts"), 28);
    talk.facts->style.align = TextAlign::Start;
    talk.facts->style.persianDigits = true;
    talk.facts->style.color = {1, 1, 1, 0.85f};
    talk.leave =
        PriceButton(bar, "خروج", nullptr, "TalkLeave", {.height = 92, .width = 180, .tone = Tones::kRed});
  });
}

}  // namespace social
