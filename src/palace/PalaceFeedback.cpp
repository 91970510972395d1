#include "palace/PalaceFeedback.h"

#include <fmt/format.h>

#include <random>

#include "platform/device/Device.h"
#include "platform/motion/Tween.h"
#include "platform/text/Utf.h"
#include "platform/time/Clock.h"
#include "platform/time/PersianCalendar.h"
#include "ui_kit/UIAudioManager.h"

namespace palace {
namespace {

float Between(float from, float to) {
  static std::minstd_rand generator;
  return std::uniform_real_distribution(from, to)(generator);
}

void Cue(const char* sound, int milliseconds, float volume = 1, float pitchJitter = 0.06f) {
  PalaceFeedback::Play(sound, volume, pitchJitter);
  PalaceHaptics::Vibrate(milliseconds);
}

}  // namespace

std::string PalaceText::Digits(int64_t number) { return PersianDigits(std::to_string(number)); }

std::string PalaceText::Date(DateTime utc) {
  DateTime local = Clock::Local(utc);
  PersianDate day = PersianDate::Of(local);
  DateTime::Fields time = local.Split();
  return PersianDigits(
      fmt::format("{}/{:02}/{:02}  {:02}:{:02}", day.year, day.month, day.day, time.hour, time.minute));
}

void PalaceHaptics::Vibrate(int milliseconds) {
  if (Enabled) Device::I().vibration->Vibrate(milliseconds);
}

void PalaceFeedback::Play(std::string_view sound, float volume, float pitchJitter) {
  if (SoundEnabled && UIAudioManager::Instance)
    UIAudioManager::Instance->PlaySound(sound, volume, pitchJitter);
}

void PalaceFeedback::Lift() { Cue("PalaceLift", 18); }
void PalaceFeedback::Tick() { Cue("PalaceTick", 4, 0.6f); }
void PalaceFeedback::Error() { Cue("PalaceError", 60); }
void PalaceFeedback::UiTap() { Cue("PalaceTick", 8, 0.8f, 0.02f); }
void PalaceFeedback::Flip() { Cue("PalaceFlip", 10); }

void PalaceFeedback::Drop(const RoomRect& footprint) {
  Cue("PalaceDrop", 25);
  for (int i = 0; i < puffCount; ++i) {
    float along = puffCount < 2 ? 0.5f : static_cast<float>(i) / static_cast<float>(puffCount - 1);
    float rise = Between(0, 8), spread = Between(14, 34);
    Spawn({footprint.x + footprint.width * along, rise - footprint.Top()},
          {(along - 0.5f) * 2 * spread, Between(6, 26)});
  }
}

void PalaceFeedback::Spawn(Vec2 position, Vec2 drift) {
  Image& puff = GetPuff();
  Node& dust = puff.node;
  float size = Between(14, 30), seconds = Between(0.32f, 0.55f);
  CancelTweens(dust);
  dust.SetSize({size, size}).SetPosition(position).SetScale(0.6f).SetActive(true);
  puff.SetColor(puffColor);
  Tween(dust).Scale(1.5f, seconds).Ease(Ease::OutQuad);
  Tween(dust).Tint(puffColor.WithAlpha(0), seconds).Ease(Ease::OutQuad);
  Tween(dust).Move(position + drift, seconds).Ease(Ease::OutQuad).Then([&dust] { dust.SetActive(false); });
}

Image& PalaceFeedback::GetPuff() {
  for (Ref<Image> puff : pool)
    if (!puff->node.IsActive()) return *puff;
  Node& puff = fxLayer->AddChild("Puff").SetAnchor({0, 1});
  pool.push_back(puff.Add<Image>([&](Image& image) {
    image.SetPicture(puffSprite);
    image.takesTouches = false;
  }));
  return *pool.back();
}

void PalaceToast::Show(std::string_view message) {
  label->SetText(std::string(message));
  node.BringToFront();
  CancelTweens(node);
  node.SetPosition(home - Vec2{0, 36});
  Tween(node).Move(home, 0.24f).Ease(Ease::OutBack);
  Tween(node).Fade(1, 0.24f).Then([this] { Tween(node).Delay(holdSeconds).Fade(0, 0.25f); });
}

void PalaceConfirmDialog::OnCreate() {
  yes->SetTap(Bind(this, [this] {
    Callback<> confirmed = std::move(onYes);
    Close();
    confirmed();
  }));
  no->SetTap(Bind(this, [this] { Close(); }));
  backdrop->SetTap(Bind(this, [this] { Close(); }));
}

void PalaceConfirmDialog::Show(std::string_view titleText, std::string_view messageText,
                               std::string_view yesText, Callback<> confirmed) {
  title->SetText(std::string(titleText));
  message->SetText(std::string(messageText));
  yesLabel->SetText(std::string(yesText));
  onYes = std::move(confirmed);
  Node& cover = group->node;
  cover.BringToFront();
  cover.SetActive(true);
  group->takesTouches = true;
  CancelTweens(cover);
  CancelTweens(*box);
  group->SetAlpha(0);
  Tween(cover).Fade(1, 0.16f);
  box->SetScale(0.85f);
  Tween(*box).Scale(1, 0.26f).Ease(Ease::OutBack);
}

void PalaceConfirmDialog::Close() {
  onYes = nullptr;
  Node& cover = group->node;
  group->takesTouches = false;
  CancelTweens(cover);
  Tween(cover).Fade(0, 0.13f).Then([&cover] { cover.SetActive(false); });
}

}  // namespace palace
