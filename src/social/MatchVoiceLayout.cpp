#include "social/MatchVoiceController.h"
#include "ui_kit/Popups.h"

namespace social {
namespace {

Node& Strip(Node& chat, float top, const Tone& tone, const char* name) {
  Node& strip = Row(chat, {.gap = 18, .padding = {16, 14, 18, 14}, .name = name});
  AtTop(strip, top, kVoiceStrip - 14, 28);
  Lit(strip, tone, 50, true).shadow = 16;
  return strip;
}

void Invitation(Node& chat, float top, MatchVoiceController& voice) {
  Node& strip = Strip(chat, top, Tones::kPurple, "VoiceInvite");
  RoundSign(strip, "Icons/Microphone", Tones::kSlate, 96);
  Node& texts = Grow(Column(strip, {.gap = 0, .across = Align::Stretch, .name = "Texts"}));
  Sized(Body(texts, "با هم حرف بزنید"), 40, TextWeight::Bold).style.color = {1, 1, 1};
  Label& note = Sized(Note(texts, "یک دقیقه رایگان"), 28);
  note.style.align = TextAlign::Start;
  note.style.color = {1, 1, 1, 0.8f};
  voice.invitation = note;
  voice.sceneBtnJoinVoice = PriceButton(strip, "پیوستن", nullptr, "JoinMatchVoice",
                                        {.height = 96, .width = 220, .tone = Tones::kSea});
  voice.sceneVoiceInvitePanel = strip;
}

void Controls(Node& chat, float top, MatchVoiceController& voice) {
  Node& strip = Strip(chat, top, Tones::kTeal, "VoiceControls");
  voice.btnToggleMic = RoundButton(strip, "Icons/Microphone", "ToggleMic", 104, Tones::kGold);
  voice.imgMicIcon = *voice.btnToggleMic->node.GetInChildren<Image>();
  Label& note = Sized(Body(strip, "در گفت‌وگو هستید"), 34, TextWeight::Bold);
  note.style.color = {1, 1, 1};
  note.style.align = TextAlign::Start;
  Grow(note.node);
  voice.txtTimer = Timer(strip, 42, "VoiceTimer");
  voice.btnLeaveVoice = PriceButton(strip, "خروج", nullptr, "LeaveMatchVoice",
                                    {.height = 96, .width = 190, .tone = Tones::kRed});
  voice.voiceControlsPanels = {strip};
  strip.SetActive(false);
}

}  // namespace

MatchVoiceController& MatchVoiceLayout(Node& chat, float top, Node& screen) {
  return screen.Add<MatchVoiceController>([&](MatchVoiceController& voice) {
    Invitation(chat, top, voice);
    Controls(chat, top, voice);
    Node& paywall = MakePopup(screen, "VoicePaywall",
                              {.title = "وقت گفت‌وگو رو به پایان است",
                               .crown = "Icons/Clock",
                               .tone = Tones::kPurple});
    voice.paywallWarningText = PopupText(paywall, "", "Warning");
    voice.btnPayCoin = PriceButton(paywall, "500", kCoin, "PayVoice", {.height = 128, .verb = "تمدید با"});
    voice.btnCancelPay = ActionButton(paywall, "بازگشت به خانه", "CancelPayVoice", Tones::kSlate);
    voice.paywallPanel = paywall;
  });
}

}  // namespace social
