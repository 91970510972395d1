#include "shell/NotificationManager.h"

#include "platform/device/Device.h"
#include "platform/device/Preferences.h"
#include "platform/time/Clock.h"
#include "tests/support/TestHost.h"

namespace shell {
namespace {

using namespace platform;
using testing::ElementsAre;

struct Planned : Notifications {
  void RegisterChannel(const NotificationChannel&) override {}
  int Schedule(const Notification& reminder) override { return times.push_back(reminder.time), 1; }
  void Cancel(int) override {}
  void CancelAll() override { times.clear(); }
  void ClearShown() override {}
  std::vector<DateTime> times;
};

class NotificationManagerTest : public TestHost {
 protected:
  // The app starts at that time, in the first week of May 2026; the 7th is a Thursday.
  void StartAt(int day, int hour, int minute = 0) {
    Headless::Reset({.utc = DateTime::Of(2026, 5, day, hour, minute), .keepData = true});
    Device::I().notifications = std::make_unique<Planned>();
    Scenes::Kept().AddChild("Reminders").Add<NotificationManager>().node.SetActive(true);
    Headless::Advance(0);
  }
  // As hours after midnight of the first of May.
  static std::vector<double> Hours() {
    std::vector<double> hours;
    for (DateTime time : static_cast<Planned&>(*Device::I().notifications).times)
      hours.push_back(std::round((time - DateTime::Of(2026, 5, 1)).Seconds() / 60) / 60);
    return hours;
  }
};

TEST_F(NotificationManagerTest, RemindsThoseWhoHaveLeft) {
  StartAt(1, 21);
  Frame::Pause(true);
  Frame::Focus(false);
  EXPECT_THAT(Hours(), ElementsAre(36.5, 45, 69, 93, 189, 357, 6 * 24 + 19));
  Frame::Focus(true);
  EXPECT_THAT(Hours(), ElementsAre());
  Frame::Pause(true);
  EXPECT_EQ(Hours().size(), 7u);

  StartAt(1, 19);
  Frame::Pause(true);
  EXPECT_EQ(Hours()[0], 36.5);
  StartAt(2, 17);  // twenty hours later
  Frame::Pause(true);
  EXPECT_EQ(Hours().size(), 6u);
  StartAt(9, 7);
  Frame::Pause(true);
  EXPECT_THAT(Hours(), ElementsAre(8 * 24 + 24 + 12.5, 8 * 24 + 48 + 12.5, 8 * 24 + 96 + 12.5,
                                   8 * 24 + 168 + 12.5, 8 * 24 + 336 + 12.5, 13 * 24 + 19));
}

TEST_F(NotificationManagerTest, FindsTheNextThursdayEvening) {
  auto days = [](int day, int hour, int minute) {
    return NotificationManager::NextWeekend(DateTime::Of(2026, 5, day, hour, minute)).Split().day;
  };
  EXPECT_EQ(days(7, 13, 0), 7);
  EXPECT_EQ(days(7, 13, 30), 14);
  EXPECT_EQ(days(7, 20, 0), 14);
  EXPECT_EQ(days(8, 9, 0), 14);
}

}  // namespace
}  // namespace shell
