#include "platform/time/Clock.h"

#include <ctime>

namespace platform::Clock {
namespace {

struct State {
  double time = 0, unscaled = 0;
  float delta = 0, unscaledDelta = 0;
  float scale = 1;
  int64_t frames = 0;
  DateTime utc = DateTime::FromUnixSeconds(0);
  bool utcByHand = false;
  double lastReal = 0;
};
State state;

// In seconds. It goes on while the machine sleeps, which the standard library's steady clock doesn't.
double SinceBoot() {
  timespec time;
  clock_gettime(CLOCK_BOOTTIME, &time);
  return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
}

const double kStart = SinceBoot();
std::mutex sourceLock;
std::function<double()> source;
std::atomic<bool> hasSource = false;

double Real() { return SinceBoot() - kStart; }

DateTime SystemUtc() {
  return DateTime::FromUnixSeconds(
      std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count());
}

[[maybe_unused]] const bool kLoaded = (state.utc = SystemUtc(), true);

}  // namespace

double Time() { return state.time; }
float DeltaTime() { return state.delta; }
double UnscaledTime() { return state.unscaled; }
float UnscaledDeltaTime() { return state.unscaledDelta; }
double RealTime() { return state.unscaled; }
int64_t FrameCount() { return state.frames; }
float TimeScale() { return state.scale; }
void SetTimeScale(float scale) { state.scale = std::max(0.f, scale); }

DateTime UtcNow() { return state.utc; }

DateTime LocalNow() { return Local(state.utc); }

DateTime Local(DateTime utc) {
  auto seconds = static_cast<std::time_t>(std::floor(utc.UnixSeconds()));
  std::tm local{};
  localtime_r(&seconds, &local);
  return utc + TimeSpan::FromSeconds(static_cast<double>(local.tm_gmtoff));
}

double Now() {
  if (hasSource) {
    std::lock_guard guard(sourceLock);
    if (source) return source();
  }
  return Real();
}

void BeginFrame(std::optional<double> step) {
  double real = Real();
  double length = step.value_or(real - state.lastReal);
  state.lastReal = real;
  state.unscaledDelta = static_cast<float>(length);
  state.delta = state.unscaledDelta * state.scale;
  state.unscaled += length;
  state.time += length * static_cast<double>(state.scale);
  state.utc = state.utcByHand || step ? state.utc + TimeSpan::FromSeconds(length) : SystemUtc();
  ++state.frames;
}

void Reset(std::optional<DateTime> utc) {
  state = {};
  state.utc = utc.value_or(SystemUtc());
  state.utcByHand = utc.has_value();
  state.lastReal = Real();
}

void SetNowSource(std::function<double()> newSource) {
  std::lock_guard guard(sourceLock);
  source = std::move(newSource);
  hasSource = source != nullptr;
}

}  // namespace platform::Clock
