#include "table/DoviAudioManager.h"

#include "platform/Chance.h"
#include "platform/Log.h"
#include "platform/motion/Tween.h"
#include "ui_kit/UIAudioManager.h"

namespace table {

void DoviAudioManager::OnCreate() {
  if (!TakePlace(Instance, *this)) return;
  ITableAudio::Instance = this;
  musicSource.SetLoop(true);
}

void DoviAudioManager::PlayBGM() {
  if (!gameplayBGM) return;
  musicSource.SetClip(gameplayBGM);
  musicSource.Play();
  if (auto& menu = ui_kit::UIAudioManager::Instance) menu->GiveWayTo(*this);
}

void DoviAudioManager::OnPause(bool isPaused) {
  if (gameplayBGM) isPaused ? musicSource.Pause() : musicSource.Play();
}

void DoviAudioManager::OnDestroy() {
  if (auto& menu = ui_kit::UIAudioManager::Instance) menu->LetDieAway(std::move(musicSource));
}

void DoviAudioManager::ToggleMusic() {
  isMusicMuted = !isMusicMuted;
  musicSource.SetMuted(isMusicMuted);
}

void DoviAudioManager::ToggleSFX() {
  isSFXMuted = !isSFXMuted;
  sfxSource.SetMuted(isSFXMuted);
}

void DoviAudioManager::PlaySound(const AudioClip& clip, float pitch, float volume) {
  if (!clip || isSFXMuted) return;
  sfxSource.SetPitch(pitch);
  sfxSource.PlayOneShot(clip, volume);
  onSound(clip);
}

void DoviAudioManager::PlayIn(float seconds, const AudioClip& clip) {
  Tween(node).Delay(seconds).Then([this, clip] { PlaySound(clip); });
}

void DoviAudioManager::PlayOneOf(const Clips& clips) {
  if (clips.empty()) return;
  size_t pick = Chance()() % clips.size();
  if (clips[pick] == lastOfSeveral) pick = (pick + 1) % clips.size();
  // No two cards sound alike: 5 % up or down in pitch, 1.5 dB in loudness.
  std::uniform_real_distribution<float> between(-1, 1);
  PlaySound(lastOfSeveral = clips[pick], 1 + 0.05f * between(Chance()),
            std::pow(10.f, 1.5f / 20 * (between(Chance()) - 1)));
}

void DoviAudioManager::PlayCardCut(int cutLevel) {
  if (cutLevel >= 1) PlaySound(cutLevel == 1 ? cardCut1Sound : cutLevel == 2 ? cardCut2Sound : cardCut3Sound);
}

void AudioTest::OnStart() {
  if (!testClip) return Log::Error("[Test] testClip is NULL! Assign an AudioClip in Inspector.");
  source.PlayOneShot(testClip);
}

DoviAudioManager& AddTableAudio(Node& parent) {
  auto load = [](const char* name) { return AudioClip::Load(std::string("Sounds/") + name); };
  return parent.AddChild("DoviAudioManager").Add<DoviAudioManager>([&](DoviAudioManager& audio) {
    audio.gameplayBGM = load("TableMusic");
    audio.cardDealSound = {load("CardDeal"), load("CardDeal2"), load("CardDeal3"), load("CardDeal4")};
    audio.cardPlaySound = {load("CardPlay"), load("CardPlay2"), load("CardPlay3"), load("CardPlay4")};
    audio.cardCut1Sound = load("CardCut1");
    audio.cardCut2Sound = load("CardCut2");
    audio.cardCut3Sound = load("CardCut3");
    audio.trickEndSound = load("TrickEnd");
    audio.trumpSelectedSound = load("TrumpSelected");
    audio.roundStartSound = load("RoundStart");
    audio.roundEndSound = load("RoundEnd");
    audio.winSound = load("Win");
    audio.loseSound = load("Lose");
    audio.throwHitSound = load("ThrowHit");
    audio.giftSound = load("Gift");
    audio.yourTurnSound = load("YourTurn");
  });
}

}  // namespace table
