#include "server_client/services/Timer.h"

#include <fmt/format.h>

#include "framework/util/Util.h"
#include "platform/Log.h"
#include "server_client/core/Fields.h"
#include "server_client/core/QuarnServer.h"
#include "server_client/services/Services.h"

namespace server_client {
namespace QuarnServer {
namespace {

// A look that leaves no trace in the tree.
std::string Child(const FlexData& node, std::string_view key) {
  return node.Exist(key) ? node[key].asString() : "";
}

}  // namespace

Timer Timer::Get(const framework::FlexData& FlexData) {
  return {Util::CalculateMD5Hash(Util::NewGuid()).substr(0, 7), FlexData, {}};
}

TimeSpan Timer::Time() const { return TimeSpan::Parse(Child(FlexData, "Time")).value_or(TimeSpan()); }
DateTime Timer::StartTime() const {
  return DateTime::Parse(Child(FlexData, "Start")).value_or(ServerTime_utc());
}
TimeSpan Timer::ElapsedTime() const { return ServerTime_utc() - StartTime(); }
TimeSpan Timer::RemainTime() const { return Time() - ElapsedTime(); }
bool Timer::IsStarted() const { return ElapsedTime().ticks >= 0; }
bool Timer::IsExist() const { return ParseBool(Child(FlexData, "Exist")).value_or(false); }

void Timer::Reset() {
  SetElapsedTime({});
  Request("Timer.Set", {{"Id", Id}, {"Time", Time().Text()}});
}

void Timer::SetTime(TimeSpan Time) {
  SetLength(Time);
  Reset();
}
void Timer::SetTime(TimeSpan Time, DateTime StartTime) {
  SetTime(Time);
  SetStartTime(StartTime);
}

void Timer::SetLength(TimeSpan value) {
  FlexData["Time"].SetString(value.Text());
  SetExist(true);
}
void Timer::SetStartTime(DateTime value) {
  FlexData["Start"].SetDatetime(value);
  SetExist(true);
}
void Timer::SetRemainTime(TimeSpan value) { SetStartTime(ServerTime_utc() + (value - Time())); }
void Timer::SetExist(bool value) { FlexData["Exist"].SetBool(value); }

Timer& Timer::SetOnFinished(Callback<Timer&> OnFinished) {
  OnFinishedTimers.push_back(std::move(OnFinished));
  return *this;
}

}  // namespace QuarnServer

void AddTimers(Registry& registry) {
  registry.OnPush("Timer.OnFinished", [](const JsonObject& message) {
    Log::Info(fmt::format("On Finished timer : {}", TextIn(NeedObject(message, "data"), "id")));
  });
}

}  // namespace server_client
