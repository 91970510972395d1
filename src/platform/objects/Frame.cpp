#include "platform/objects/Frame.h"

#include <fmt/format.h>

#include "platform/Log.h"
#include "platform/MainThread.h"
#include "platform/objects/Census.h"
#include "platform/objects/World.h"
#include "platform/time/Clock.h"
#include "platform/time/Task.h"

namespace platform {
namespace {

struct State {
  std::map<std::string, Scenes::Builder, std::less<>> builders;
  std::string active;
  std::optional<std::string> requested;
  Event<const std::string&> onLoaded, onUnloaded;
  std::vector<std::function<void()>> atQuit;
  bool running = false;
  bool unloading = false;
  bool quitRequested = false;
  bool quitting = false;
};
State& Shared() {
  static State& state = *new State;
  return state;
}

// Installed while the program loads, and never taken away.
std::array<std::function<void()>, 4>& Phases() {
  static auto& phases = *new std::array<std::function<void()>, 4>;
  return phases;
}

using Counts = std::vector<std::pair<std::string, std::function<size_t()>>>;
Counts& Counted() {
  static Counts& counts = *new Counts;
  return counts;
}

size_t NodesIn(const Node& top) {
  size_t count = 1;
  for (auto& child : top.Children()) count += NodesIn(*child);
  return count;
}

void LogCounts() {
  World& world = World::I();
  std::string line = fmt::format("[Scenes] {} begins: {} nodes, {} components", Shared().active,
                                 NodesIn(Scenes::Root()) + NodesIn(Scenes::Kept()), world.created.size());
  for (auto& [what, count] : Counted()) line += fmt::format(", {} {}", count(), what);
  Log::Info(line);
}

template <class Call>
void Guard(std::string_view what, Call call) {
  try {
    call();
  } catch (const std::exception& error) {
    Log::Exception(fmt::format("{} failed: {}", what, error.what()));
  } catch (...) {
    Log::Exception(fmt::format("{} failed.", what));
  }
}

void RunPhase(Frame::Phase phase) {
  if (auto& work = Phases()[static_cast<size_t>(phase)]) Guard("A phase of the frame", work);
}

Node& RootOf(std::unique_ptr<Node>& root, const char* name) {
  if (!root) {
    root = World::MakeRoot(name);
    World::Wake(*root);
  }
  return *root;
}

void ClearScene() {
  World& world = World::I();
  // A last callback that looks at the scene makes an empty one again.
  while (world.scene) {
    World::Destroy(std::move(world.scene));
    world.Free();
  }
}

void ChangeScene() {
  State& state = Shared();
  World& world = World::I();
  if (!state.requested) return;
  std::string next = *std::exchange(state.requested, std::nullopt);
  if (world.scene) {
    state.unloading = true;
    ClearScene();
    state.unloading = false;
    if (!state.active.empty()) state.onUnloaded(state.active);
    ClearScene();
  }
  state.active = next;
  world.scene = World::MakeRoot("Scene");
  Guard(fmt::format("Building the scene \"{}\"", next),
        [&] { state.builders.find(next)->second(*world.scene); });
  World::Wake(*world.scene);
  LogCounts();
  state.onLoaded(state.active);
}

}  // namespace

namespace Scenes {

void Register(std::string name, Builder builder) { Shared().builders[std::move(name)] = std::move(builder); }

void Load(std::string name) {
  State& state = Shared();
  if (!state.builders.contains(name)) {
    Log::Error(fmt::format("There is no scene \"{}\".", name));
    return;
  }
  state.requested = std::move(name);
}

const std::string& Active() { return Shared().active; }
bool IsUnloading() { return Shared().unloading || Shared().quitting; }
Event<const std::string&>& OnLoaded() { return Shared().onLoaded; }
Event<const std::string&>& OnUnloaded() { return Shared().onUnloaded; }

Node& Root() { return RootOf(World::I().scene, "Scene"); }
Node& Kept() { return RootOf(World::I().kept, "Kept"); }

void SetCanvasSize(Vec2 size) {
  World::I().canvas = size;
  for (Node* root : {&Root(), &Kept()}) root->SetSize(size);
}

}  // namespace Scenes

void Census::Count(std::string what, std::function<size_t()> count) {
  Counted().emplace_back(std::move(what), std::move(count));
}

namespace Frame {

void Run(std::optional<double> step) {
  World& world = World::I();
  bool outer = std::exchange(Shared().running, true);
  Clock::BeginFrame(step);
  world.RunStarts();
  // After a pause the answers that came meanwhile are heard before anybody gives up waiting for them.
  constexpr float kPause = 1;
  if (Clock::UnscaledDeltaTime() > kPause) MainThread::RunPending();
  RunPhase(Phase::Input);
  world.RunStarts();
  world.RunFrames(world.frame, &Component::OnFrame);
  FrameRoutines().Step();
  RunPhase(Phase::Motion);
  MainThread::RunPending();
  world.RunStarts();
  world.RunFrames(world.lateFrame, &Component::OnLateFrame);
  RunPhase(Phase::Layout);
  if (world.RunResizes()) RunPhase(Phase::Layout);
  RunPhase(Phase::Draw);
  FrameRoutines().EndOfFrame();
  ChangeScene();
  world.Free();
  Shared().running = outer;
}

void Install(Phase phase, std::function<void()> work) {
  Phases()[static_cast<size_t>(phase)] = std::move(work);
}

namespace {
template <class Call>
void Tell(const char* what, Call call) {
  World::I().ForEach([&](Component& component) {
    try {
      call(component);
    } catch (...) {
      Guard(fmt::format("{} on \"{}\"", what, component.node.name), [] { throw; });
    }
  });
}

void DestroyAll() {
  World& world = World::I();
  // A last callback that looks at the scene makes an empty one again.
  while (world.scene || world.kept) {
    if (world.scene) World::Destroy(std::move(world.scene));
    if (world.kept) World::Destroy(std::move(world.kept));
  }
  FrameRoutines().StopAll();
  detail::TaskCore::StopAll();
  world.Free();
}
}  // namespace

void Pause(bool paused) {
  Tell("OnPause", [paused](Component& component) { component.OnPause(paused); });
}
void Focus(bool focused) {
  Tell("OnFocus", [focused](Component& component) { component.OnFocus(focused); });
}

void RequestQuit() { Shared().quitRequested = true; }
bool QuitRequested() { return Shared().quitRequested; }
bool IsQuitting() { return Shared().quitting; }
void AtQuit(std::function<void()> work) { Shared().atQuit.push_back(std::move(work)); }

void Quit() {
  State& state = Shared();
  if (state.running) return RequestQuit();  // nothing goes away under a running callback
  if (state.quitting) return;
  state.quitting = true;
  Tell("OnQuit", [](Component& component) { component.OnQuit(); });
  for (auto& work : std::exchange(state.atQuit, {})) Guard("A last step", work);
  DestroyAll();
}

bool TakeChanged() { return std::exchange(World::I().changed, false); }

void Reset() {
  Quit();
  DestroyAll();  // what came into being after an earlier Quit
  Shared() = {};
  World::I().lastOrder = 0;
  World::I().changed = true;
}

}  // namespace Frame
}  // namespace platform
