// A countdown that lives in a data tree and runs on the server's clock: two timers
// over one node are the same.
#pragma once

#include <vector>

#include "framework/data/FlexData.h"
#include "platform/objects/Callback.h"

namespace server_client::QuarnServer {

struct Timer {
  std::string Id;
  framework::FlexData FlexData;

  static Timer Get(const framework::FlexData& FlexData);

  // A node without a length or a start, or with one that can't be read, has a length of 0 and starts now.
  TimeSpan Time() const;
  DateTime StartTime() const;
  TimeSpan ElapsedTime() const;
  TimeSpan RemainTime() const;
  bool IsFinished() const { return RemainTime().ticks <= 0; }
  bool IsStarted() const;
  bool IsExist() const;  // has ever been set

  // Begins anew, and tells the server.
  void Reset();
  void SetTime(TimeSpan Time);
  void SetTime(TimeSpan Time, DateTime StartTime);

  void SetLength(TimeSpan value);  // the countdown goes on
  void SetStartTime(DateTime value);
  void SetElapsedTime(TimeSpan value) { SetRemainTime({Time().ticks - value.ticks}); }
  void SetRemainTime(TimeSpan value);
  void SetExist(bool value);
  void Finish() { SetRemainTime({}); }

  // For whoever watches the timer; nothing here calls them.
  Timer& SetOnFinished(Callback<Timer&> OnFinished);
  std::vector<Callback<Timer&>> OnFinishedTimers;
};

}  // namespace server_client::QuarnServer
