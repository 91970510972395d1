// Reminders on the player's device while the game isn't in front.
#pragma once

#include "platform/objects/Component.h"
#include "platform/time/DateTime.h"

namespace shell {

// Schedules the reminders whenever the app goes to the background, and cancels them when it comes back. All
// times are the device's local time.
class NotificationManager : public Component {
 public:
  static inline Ref<NotificationManager> Instance;

  struct Reminder {
    int hours;  // after the player has left
    std::string text;
  };
  std::vector<Reminder> onboardingTexts;   // during the first week after the installation
  std::vector<Reminder> competitiveTexts;  // later
  std::vector<std::string> weekendTexts;   // one of these, on Thursday evening
  NotificationManager();

  void ScheduleAllNotifications();
  void UpdateSchedulesSilently();  // also within 5 s of the last time
  void UIButton_TestNotification();

  // For a time between 23:00 and 10:00 the next 12:30, otherwise the time itself.
  static DateTime ApplyQuietHours(DateTime time);
  static DateTime NextWeekend(DateTime now);  // Thursday evening

  void OnCreate() override;
  void OnStart() override;
  void OnPause(bool paused) override { paused ? ScheduleAllNotifications() : TakeBack(); }
  void OnFocus(bool focused) override { focused ? TakeBack() : ScheduleAllNotifications(); }

 private:
  void TakeBack();
  DateTime lastScheduleTime;  // the system often reports the background twice
};

}  // namespace shell
