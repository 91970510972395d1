#include "economy/MenuChestSlots.h"

#include "economy/Countdown.h"
#include "economy/GachaService.h"
#include "economy/MenuChestFlow.h"
#include "platform/motion/Tween.h"
#include "platform/time/Clock.h"
#include "server_client/core/QuarnServer.h"

namespace economy {
namespace {

constexpr double kRefreshSeconds = 20;

}  // namespace

void MenuChestSlots::OnCreate() {
  for (size_t i = 0; i < slots.size(); ++i) {
    slots[i].defaultFont = slots[i].time->style;
    slots[i].readyLight->SetActive(false);
    slots[i].chest->node.GetOrAdd<Animator>().Add(readyIdle);
    slots[i].chest->node.Get<Animator>()->unscaled = true;
    slots[i].button->SetTap(Bind(this, [this, i] { Tapped(i); }));
  }
}

void MenuChestSlots::OnEnable() {
  changes = Listen(GachaService::StateChanged(), [this] { DrawSlots(); });
  refreshing = false;
  DrawSlots();
  Refresh();
}

void MenuChestSlots::OnDisable() { GachaService::StateChanged().Remove(changes); }

void MenuChestSlots::OnFocus(bool focused) {
  if (focused) Refresh();
}

void MenuChestSlots::OnFrame() {
  double now = Clock::UnscaledTime();
  if (now >= nextTick) DrawCountdowns();
  if (now >= nextRefresh) Refresh();
}

void MenuChestSlots::Refresh() {
  nextRefresh = Clock::UnscaledTime() + kRefreshSeconds;
  if (refreshing || !QuarnServer::IsOnline() || GachaService::IsBusy()) return;
  refreshing = true;
  GachaService::Refresh(Bind(this, [this](const JsonObject&) { refreshing = false; }),
                        Bind(this, [this](const std::string&) { refreshing = false; }));
}

const JsonObject* MenuChestSlots::ChestAt(size_t index) const {
  const Json* all = state ? Find(*state, "Slots") : nullptr;
  if (!all || !all->is_array() || index >= all->get_array().size()) return nullptr;
  return all->get_array()[index].if_object();
}

Picture MenuChestSlots::PictureOf(const std::string& chestType) const {
  if (chestType == "Wooden") return wooden;
  if (chestType == "Silver") return silver;
  if (chestType == "Golden") return golden;
  if (chestType == "Magical") return magical;
  return {};
}

void MenuChestSlots::DrawSlots() {
  state = GachaService::StateSnapshot();
  for (size_t i = 0; i < slots.size(); ++i) {
    SlotView& slot = slots[i];
    const JsonObject* chest = ChestAt(i);
    slot.chest->SetPicture(chest ? PictureOf(TextOf(Find(*chest, "ChestType"))) : Picture());
    slot.chest->node.SetActive(static_cast<bool>(slot.chest->Shown()));
    slot.empty->SetActive(!chest);
    std::string id = chest ? TextOf(Find(*chest, "ChestId")) : "";
    if (std::exchange(slot.chestId, id) != id && chest) {  // a new one
      slot.chest->node.SetScale(0.3f);
      Tween(slot.chest->node).Scale(1, 0.45f).Ease(Ease::OutBack);
    }
    if (chest) continue;
    ShowReady(slot, false);
    slot.time->node.SetActive(false);
    slot.timerBackground->SetActive(false);
    slot.lockedPanel->SetActive(false);
  }
  DrawCountdowns();
}

void MenuChestSlots::DrawCountdowns() {
  nextTick = Clock::UnscaledTime() + 1;
  bool canStart = !IsChestTimerBusy();
  for (size_t i = 0; i < slots.size(); ++i) {
    const JsonObject* chest = ChestAt(i);
    if (!chest) continue;
    SlotView& slot = slots[i];
    ChestTimes times(*chest);
    ShowReady(slot, times.isReady);
    slot.lockedPanel->SetActive(!times.isStarted);
    slot.canStart->SetActive(canStart);
    slot.waits->SetActive(!canStart);
    slot.time->node.SetActive(times.isStarted);
    slot.timerBackground->SetActive(times.isStarted && !times.isReady);
    slot.time->SetText(times.isReady ? "بازش کن!" : CountdownText(times.left));
  }
}

void MenuChestSlots::ShowReady(SlotView& slot, bool ready) const {
  if (slot.showingReady == ready) return;
  slot.showingReady = ready;
  slot.time->SetStyle(ready ? readyFont : slot.defaultFont);
  slot.readyLight->SetActive(ready);
  auto& animator = *slot.chest->node.Get<Animator>();
  animator.Play(readyIdle.name);
  if (!ready) animator.Rebind();
}

void MenuChestSlots::Tapped(size_t index) {
  const JsonObject* chest = ChestAt(index);
  if (chest && MenuChestFlow::Instance)
    MenuChestFlow::Instance->Show(TextOf(Find(*chest, "ChestId")), slots[index].chest->Shown());
}

}  // namespace economy
