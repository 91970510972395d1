// Reminders that the device shows at their time, whether the program is in front or not.
#pragma once

#include <string>

#include "platform/time/DateTime.h"

namespace platform {

struct NotificationChannel {
  std::string id, name, description;
  int importance = 3;
};

struct Notification {
  std::string channel;
  std::string title, text;
  std::string smallIcon, largeIcon;
  DateTime time;  // local
};

class Notifications {
 public:
  virtual ~Notifications() = default;
  virtual void RegisterChannel(const NotificationChannel& channel) = 0;
  virtual int Schedule(const Notification& notification) = 0;  // gives its id; 0 where the channel is unknown
  virtual void Cancel(int id) = 0;
  virtual void CancelAll() = 0;  // all that are still to come
  virtual void ClearShown() = 0;
};

}  // namespace platform
