#include "platform/ui/Headless.h"

#include <fmt/format.h>

#include <cstdlib>
#include <filesystem>

#include "platform/Chance.h"
#include "platform/Log.h"
#include "platform/MainThread.h"
#include "platform/device/Device.h"
#include "platform/device/Folders.h"
#include "platform/device/Preferences.h"
#include "platform/draw/Graphic.h"
#include "platform/input/Input.h"
#include "platform/net/NetThread.h"
#include "platform/objects/Global.h"
#include "platform/time/Clock.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextField.h"

namespace platform::Headless {
namespace {

namespace fs = std::filesystem;

// The data folder of the present run, unless it was given one; goes with the program.
class DataFolder {
 public:
  ~DataFolder() { Remove(); }
  void Renew() {
    Preferences::Save();  // or their writer comes back to a folder that is being removed
    Remove();
    std::string name = (fs::temp_directory_path() / "dovi-XXXXXX").string();
    if (!mkdtemp(name.data())) return Log::Error("No temporary folder can be made.");
    folder = name;
    Folders::SetData(folder);
  }
  bool Exists() const { return !folder.empty(); }

 private:
  void Remove() {
    std::error_code ignored;
    if (Exists()) fs::remove_all(folder, ignored);
  }
  fs::path folder;
};
DataFolder data;

Global<std::vector<std::string>> handedOver;

class Clips : public Clipboard {
 public:
  void SetText(std::string_view value) override { text = value; }
  std::string Text() override { return text; }

 private:
  std::string text;
};
class Shares : public ShareSheet {
  bool Share(std::string_view subject, std::string_view text, const std::vector<File>& files) override {
    handedOver->push_back(fmt::format("share {}{}{}", subject, text.empty() ? "" : " ", text));
    for (auto& file : files) handedOver->back() += " " + file.path.filename().string();
    return true;
  }
};
class Links : public LinkOpener {
  bool Start(const std::string& address) override { return handedOver->push_back("link " + address), true; }
};
class Messages : public SmsComposer {
  bool Start(const std::string& number, const std::string& text) override {
    return handedOver->push_back("sms " + number + " " + text), true;
  }
};

class Reminders : public Notifications {
  void RegisterChannel(const NotificationChannel& channel) override { channels.insert(channel.id); }
  int Schedule(const Notification& reminder) override {
    if (!channels.contains(reminder.channel)) return 0;
    handedOver->push_back("reminder " + reminder.title + " " + reminder.text);
    return ++lastId;
  }
  void Cancel(int) override {}
  void CancelAll() override {}
  void ClearShown() override {}

  std::set<std::string> channels;
  int lastId = 0;
};

bool Missing(std::string_view name) {
  for (Node* root : {&Scenes::Root(), &Scenes::Kept()})
    if (Node* hidden = root->Find(name)) hidden->TellIfLeftAsleep();
  Log::Warning(fmt::format("There is no visible object \"{}\".", name));
  return false;
}

Vec2 PlaceOn(const Node& node, Vec2 at) {
  Rect rect = node.LocalRect();
  return node.LocalToWorld({rect.x + rect.width * at.x, rect.y + rect.height * at.y});
}

// Whether a finger at that place reaches the node.
bool Reaches(const Node& node, Vec2 place) {
  Node* touched = nullptr;
  if (Graphic* front = Input::FrontGraphicAt(place)) touched = &front->node;
  if (touched && (touched->IsInside(node) || node.IsInside(*touched))) return true;
  Log::Warning(fmt::format("A finger on \"{}\" reaches {}.", node.name,
                           touched ? fmt::format("\"{}\"", touched->name) : "nothing"));
  return false;
}

bool TapReaches(const Node& node, Vec2 place) {
  if (!Reaches(node, place)) return false;
  if (!Input::IgnoresTapAt(place)) return true;
  Log::Warning(fmt::format("A tap on \"{}\" is taken for a second one on what was there before.", node.name));
  return false;
}

// The last match is the front-most one.
Node* FindIn(const Node& node, std::string_view name) {
  for (size_t i = node.ChildCount(); i-- > 0;) {
    Node* child = node.Child(i);
    if (!child->IsVisible()) continue;
    if (Node* found = FindIn(*child, name)) return found;
    if (child->name == name) return child;
  }
  return nullptr;
}

Node* FindPath(const Node& root, std::string_view path) {
  const Node* at = &root;
  while (true) {
    size_t slash = path.find('/');
    Node* found = FindIn(*at, path.substr(0, slash));
    if (!found || slash == std::string_view::npos) return found;
    at = found;
    path.remove_prefix(slash + 1);
  }
}

void MoveFinger(Vec2 from, Vec2 to, double seconds) {
  constexpr int kFinger = 0;
  Input::PointerDown(kFinger, from);
  Advance(0);
  int steps = std::max(2, static_cast<int>(seconds / kFrame));
  for (int i = 1; i <= steps; ++i) {
    Input::PointerMove(kFinger, Lerp(from, to, static_cast<float>(i) / static_cast<float>(steps)));
    Advance(0);
  }
  Input::PointerUp(kFinger, to);
  Advance(0);
}

}  // namespace

void Reset(const Options& options) {
  Frame::Reset();
  ResetGlobals();
  MainThread::Reset();
  Clock::Reset(options.utc);
  setenv("TZ", options.timeZone.c_str(), 1);
  tzset();
  NetThread::SetSpeed(1);
  Chance().seed(options.seed);
  if (!options.data.empty())
    Folders::SetData(options.data);
  else if (!options.keepData || !data.Exists())
    data.Renew();
  Device::Reset();
  Device& device = Device::I();
  device.clipboard = std::make_unique<Clips>();
  device.shareSheet = std::make_unique<Shares>();
  device.links = std::make_unique<Links>();
  device.sms = std::make_unique<Messages>();
  device.notifications = std::make_unique<Reminders>();
  if (!Display::IsOpen() || Display::PixelSize() != options.pixels)
    Display::Open({.headless = true, .window = options.pixels});
  Scenes::SetCanvasSize(Display::CanvasSize());
}

const std::vector<std::string>& HandedOver() { return *handedOver; }

void Advance(double seconds) {
  auto frames = std::max<int64_t>(1, std::llround(seconds / kFrame));
  for (; frames > 0; --frames) {
    Frame::Run(kFrame);
    NetThread::Settle();
  }
}

bool WaitFor(const std::function<bool()>& condition, double limit) {
  using Steady = std::chrono::steady_clock;
  auto begin = Steady::now(), last = begin;
  while (!condition()) {
    auto now = Steady::now();
    if (std::chrono::duration<double>(now - begin).count() > limit) return false;
    Frame::Run(std::chrono::duration<double>(now - std::exchange(last, now)).count());
    if (!condition()) MainThread::WaitForPending(kFrame);
  }
  return true;
}

bool Tap(Node& node, Vec2 at) {
  if (!node.IsVisible()) return Missing(node.name);
  Ref<Node> alive = node;
  Advance(0);  // so that everything stands where it will be seen
  if (!alive || !node.IsVisible()) return false;  // it went with that frame
  Vec2 place = PlaceOn(node, at);
  if (!TapReaches(node, place)) return false;
  Input::PointerDown(0, place);
  Advance(0);
  Input::PointerUp(0, place);
  Advance(0);
  return true;
}

bool Tap(std::string_view name, Vec2 at) {
  Node* node = Find(name);
  return node ? Tap(*node, at) : Missing(name);
}

bool Hold(std::string_view name, double seconds) {
  Node* node = Find(name);
  if (!node) return Missing(name);
  Vec2 place = PlaceOn(*node, kMiddle);
  if (!TapReaches(*node, place)) return false;
  Input::PointerDown(0, place);
  Advance(seconds);
  Input::PointerUp(0, place);
  Advance(0);
  return true;
}

bool Drag(std::string_view name, Vec2 by, double seconds) {
  Node* node = Find(name);
  return node ? Drag(*node, by, seconds) : Missing(name);
}

bool Drag(Node& node, Vec2 by, double seconds, Vec2 at) {
  if (!node.IsVisible()) return Missing(node.name);
  Vec2 from = PlaceOn(node, at);
  if (!Reaches(node, from)) return false;
  MoveFinger(from, from + by, seconds);
  return true;
}

void Drag(Vec2 from, Vec2 to, double seconds) { MoveFinger(from, to, seconds); }

void Type(std::string_view text) {
  Input::Type(text);
  Advance(0);
}

void Press(Key key, bool shift, bool control) {
  Input::KeyDown({key, shift, control});
  Advance(0);
}

Node* Find(std::string_view name) {
  for (Node* root : {&Scenes::Kept(), &Scenes::Root()})
    if (Node* found = FindPath(*root, name)) return found;
  for (Node* root : {&Scenes::Kept(), &Scenes::Root()})
    for (auto& label : root->GetAllInChildren<Label>(false))
      if (label->Text() == name) return &label->node;
  return nullptr;
}

bool IsVisible(std::string_view name) { return Find(name) != nullptr; }

std::string TextOf(std::string_view name) {
  Node* node = Find(name);
  if (!node) return Missing(name), "";
  if (auto* field = node->GetInChildren<TextField>(false)) return field->Text();
  auto* label = node->GetInChildren<Label>(false);
  return label ? label->Text() : "";
}

bool HasText(std::string_view text) {
  for (Node* root : {&Scenes::Root(), &Scenes::Kept()})
    for (auto& label : root->GetAllInChildren<Label>(false))
      if (label->Text().find(text) != std::string::npos) return true;
  return false;
}

std::string VisibleTree() {
  std::string tree;
  auto add = [&](auto& self, const Node& node, size_t depth) -> void {
    if (!node.IsVisible()) return;
    tree += std::string(2 * depth, ' ') + node.name;
    if (auto* label = node.Get<Label>()) tree += " \"" + label->Text() + "\"";
    tree += '\n';
    for (size_t i = 0; i < node.ChildCount(); ++i) self(self, *node.Child(i), depth + 1);
  };
  add(add, Scenes::Root(), 0);
  add(add, Scenes::Kept(), 0);
  return tree;
}

bool SavePicture(const std::string& path) { return Display::SavePicture(path); }

}  // namespace platform::Headless
