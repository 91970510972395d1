#include "social/ChatRoomUI.h"
#include "social/MatchVoiceController.h"
#include "ui_kit/Goods.h"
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

// `fill` builds what stands between the microphone and the time that is left.
void Controls(Node& strip, MatchVoiceController& voice, auto fill) {
  MatchVoiceController::Controls own{.panel = strip};
  own.toggleMic = RoundButton(strip, "Icons/Microphone", "ToggleMic", 104, Tones::kGold);
  own.micIcon = *own.toggleMic->node.GetInChildren<Image>();
  fill();
  own.timer = Timer(strip, 42, "VoiceTimer");
  own.leave = PriceButton(strip, "خروج", nullptr, "LeaveMatchVoice",
                          {.height = 96, .width = 190, .tone = Tones::kRed});
  voice.controls.push_back(own);
  strip.SetActive(false);
}

}  // namespace

MatchVoiceController& MatchVoiceLayout(Node& chat, float top, Node& screen) {
  return screen.Add<MatchVoiceController>([&](MatchVoiceController& voice) {
    Invitation(chat, top, voice);
    Node& strip = Strip(chat, top, Tones::kTeal, "VoiceControls");
    Controls(strip, voice, [&] {
      Label& note = Sized(Body(strip, "در گفت‌وگو هستید"), 34, TextWeight::Bold);
      note.style.color = {1, 1, 1};
      note.style.align = TextAlign::Start;
      Grow(note.node);
    });
    Node& paywall = MakePopup(screen, "VoicePaywall",
                              {.title = "وقت گفت‌وگو رو به پایان است",
                               .crown = "Icons/Clock",
                               .tone = Tones::kPurple});
    voice.paywallWarningText = PopupText(paywall, "", "Warning");
    voice.btnPayCoin = PriceButton(paywall, "", kCoin, "PayVoice", {.height = 128, .verb = "تمدید با"});
    voice.btnCancelPay = ActionButton(paywall, "بازگشت به خانه", "CancelPayVoice", Tones::kSlate);
    voice.paywallPanel = paywall;
  });
}

void ResultTalkLayout(Node& result, ChatRoomUI& chat) {
  auto open = [&](Button& button) { chat.openMatchBtns.push_back(button); };
  Button& wide = SignedButton(result, "Icons/Chat", "گفت‌وگو با هم‌بازی‌ها",
                              "OpenMatchChat", {.height = 110, .tone = Tones::kSlate});
  wide.node.SetActive(false);
  open(wide);

  auto& voice = *chat.node.Get<MatchVoiceController>();
  voice.hiddenWhileTalking.push_back(wide.node);
  Node& strip = FillAcross(Row(result, {.gap = 18, .padding = {16, 14, 18, 14}, .name = "VoiceControls"}));
  Lit(strip, Tones::kTeal, 50, true).shadow = 16;
  Controls(strip, voice, [&] {
    open(RoundButton(strip, "Icons/Chat", "OpenMatchChat", 104, Tones::kSlate));
    Space(strip);
  });
}

}  // namespace social
