// Reminders on the player's device while the game isn't in front.
#pragma once

#include "platform/objects/Component.h"
#include "platform/time/DateTime.h"

namespace shell {

// They are planned anew each time the app leaves the front, and all taken back when it returns: nobody who
// plays is reminded to play. All times are the device's own.
class NotificationManager : public Component {
 public:
  static inline Ref<NotificationManager> Instance;

  void ScheduleAllNotifications();
  void UpdateSchedulesSilently();  // also if that was done a moment ago
  void UIButton_TestNotification();

  // Not at night: the next noon then.
  static DateTime ApplyQuietHours(DateTime time);
  static DateTime NextWeekend(DateTime now);  // Thursday evening

  void OnCreate() override;
  void OnStart() override;
  void OnPause(bool paused) override { paused ? ScheduleAllNotifications() : TakeBack(); }
  void OnFocus(bool focused) override { focused ? TakeBack() : ScheduleAllNotifications(); }

 private:
  void TakeBack();
  DateTime lastScheduleTime;  // leaving the front is often told twice
};

}  // namespace shell
