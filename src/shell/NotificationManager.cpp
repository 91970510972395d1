#include "shell/NotificationManager.h"

#include "platform/Chance.h"
#include "platform/device/Device.h"
#include "platform/device/Preferences.h"
#include "platform/objects/Node.h"
#include "platform/time/Clock.h"
#include "ui_kit/Texts.h"

namespace shell {
namespace {

constexpr char kChannel[] = "game_notifications", kInstallDate[] = "InstallDate";
constexpr double kHour = 3600, kDay = 24 * kHour;

size_t Any(size_t count) { return Chance()() % count; }

void Schedule(std::string_view title, std::string_view text, DateTime time) {
  Device::I().notifications->Schedule({.channel = kChannel,
                                       .title = std::string(title),
                                       .text = std::string(text),
                                       .smallIcon = "icon_small",
                                       .largeIcon = "icon_large",
                                       .time = time});
}

DateTime At(DateTime day, int hour, int minute) {
  auto fields = day.Split();
  return DateTime::Of(fields.year, fields.month, fields.day, hour, minute);
}

}  // namespace

NotificationManager::NotificationManager() {
  onboardingTexts = {
      {4, "بازی چطور بود؟ آماده‌ای برای یه دست دیگه؟ 🃏"},
      {24,
       "حاکم، جایزه روز اولت منتظره! 🎁 بیا امروز یه دست جدی‌تر بزنیم."},
      {48, "روز دوم رقابت‌ها! بیا مهارتت رو به بقیه نشون بده. 👑"},
      {72, "سه روز گذشت! وقتشه بیای سر میز و نشون بدی رئیس کیه. 💪"},
      {168,
       "یک هفته گذشت و هنوز خیلی‌ها حریف تو نمی‌شن! دوباره بیا سر میز. ♠️"},
      {336,
       "حاکم، دلت برای حکم تنگ نشده؟ بیا سر میز که جایزه‌ها منتظرن! 🏆"}};
  competitiveTexts = {
      {24,
       "حاکم، جایزه روزانه‌ات حاضره! 🎁 بیا سر میز یه دست بزنیم."},
      {48,
       "حریفا دارن امتیاز جمع می‌کنن! 🏆 وقتشه بیای سر میز و نشون بدی رئیس کیه."},
      {96, "دست‌ها بُر خورده حاکم! ♠️ فقط جای تو سر میز خالیه."},
      {168, "یک هفته گذشت! دلت برای یه حکم آنلاینِ مشتی تنگ نشده؟ بساطش حاضره! 🃏"},
      {336, "حاکم، میزها بدون تو صفایی نداره! 👑 برگرد و حریفا رو کوت کن."}};
  weekendTexts = {
      "آخر هفته و بساط حکم! ☕ چایی رو بیار، میز آنلاین حاضره.",
      "پنجشنبه‌ست حاکم! وقتشه یه دست حکم جانانه بزنیم. 🃏",
      "تعطیلات بدون حکم نمی‌شه! بیا سر میز ببینیم چند مرده حلاجی. ⚔️"};
}

void NotificationManager::OnCreate() {
  if (!TakePlace(Instance, *this)) return;
  node.KeepAcrossScenes();
  if (!Preferences::Has(kInstallDate)) {
    Preferences::SetText(kInstallDate, Clock::LocalNow().Iso());
    Preferences::Save();
  }
  Device::I().notifications->RegisterChannel(
      {.id = kChannel, .name = "Game Notifications", .description = "Game and reward reminders"});
}

void NotificationManager::OnStart() {
  auto& permissions = *Device::I().permissions;
  if (!permissions.IsGranted(Permission::Notifications)) permissions.Ask(Permission::Notifications, {});
  TakeBack();
}

void NotificationManager::TakeBack() {
  lastScheduleTime = {};
  Device::I().notifications->CancelAll();
  Device::I().notifications->ClearShown();
}

void NotificationManager::ScheduleAllNotifications() {
  DateTime now = Clock::LocalNow();
  if ((now - lastScheduleTime).Seconds() < 5) return;
  lastScheduleTime = now;
  Device::I().notifications->CancelAll();

  double age = (now - DateTime::Parse(Preferences::GetText(kInstallDate)).value_or(now)).Seconds();
  bool isNew = age <= 7 * kDay;
  for (auto& [hours, text] : isNew ? onboardingTexts : competitiveTexts)
    if (hours >= 24 || age < 18 * kHour)  // who has known the game for a day isn't asked how it was
      Schedule(ui_kit::Texts::kAppName, text, ApplyQuietHours(now + TimeSpan::FromSeconds(hours * kHour)));
  if (!weekendTexts.empty())
    Schedule("بساط آخر هفته", weekendTexts[Any(weekendTexts.size())], NextWeekend(now));
}

void NotificationManager::UpdateSchedulesSilently() {
  lastScheduleTime = {};
  ScheduleAllNotifications();
}

void NotificationManager::UIButton_TestNotification() {
  if (!competitiveTexts.empty())
    Schedule("System Test", competitiveTexts[Any(competitiveTexts.size())].text,
             Clock::LocalNow() + TimeSpan::FromSeconds(10));
}

DateTime NotificationManager::ApplyQuietHours(DateTime time) {
  int hour = time.Split().hour;
  if (hour >= 10 && hour < 23) return time;
  return At(hour == 23 ? time + TimeSpan::FromSeconds(kDay) : time, 12, 30);
}

DateTime NotificationManager::NextWeekend(DateTime now) {
  constexpr int kThursday = 4;
  auto fields = now.Split();
  int days = (kThursday + 7 - fields.weekday) % 7;
  if (days == 0 && fields.hour >= 19) days = 7;
  DateTime evening = At(now, 19, 0) + TimeSpan::FromSeconds(days * kDay);
  return (evening - now).Seconds() < 6 * kHour ? evening + TimeSpan::FromSeconds(7 * kDay) : evening;
}

}  // namespace shell
