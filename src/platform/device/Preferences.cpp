#include "platform/device/Preferences.h"

#include <fmt/format.h>

#include <condition_variable>

#include "platform/Json.h"
#include "platform/Log.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"
#include "platform/text/Utf.h"

namespace platform::Preferences {
namespace {

using namespace std::chrono_literals;
namespace fs = std::filesystem;

// Changes that come together are written together.
constexpr auto kDelay = 300ms;
constexpr auto kRetryDelay = 5s;

using Value = std::variant<int, std::string>;

class Store {
 public:
  static Store& I() {
    static Store& store = *new Store;
    return store;
  }

  template <class Read>
  auto With(Read read) {
    std::unique_lock guard(lock);
    FollowDataFolder(guard);
    return read(values);
  }

  template <class Change>
  void Alter(Change change) {
    std::unique_lock guard(lock);
    FollowDataFolder(guard);
    if (!change(values)) return;
    dirty = true;
    if (!writer.joinable()) {
      writer = std::thread([this] { WriteLater(); });
      std::atexit([] { I().Finish(); });
    }
    wake.notify_one();
  }

  bool Save() {
    std::lock_guard order(fileLock);  // an older text never replaces a newer one
    std::string text;
    fs::path target;
    {
      std::lock_guard guard(lock);
      if (!dirty) return true;
      dirty = false;
      text = Text();
      target = file;
    }
    KeepAsBefore(target);
    if (Files::Replace(target, text)) {
      failing = false;
      return true;
    }
    std::error_code ignored;  // a folder that is gone was a trial run's
    if (!failing && fs::exists(target.parent_path(), ignored))
      Log::Error(fmt::format("The preferences cannot be written to {}.", target.string()));
    failing = true;
    std::lock_guard guard(lock);
    if (file == target) dirty = true;
    return false;
  }

 private:
  // The file as it was before its last change: what holds when the newer one is damaged.
  static fs::path Before(const fs::path& file) { return file.string() + ".before"; }
  static void KeepAsBefore(const fs::path& file) {
    std::error_code ignored;
    if (!fs::exists(file, ignored)) return;
    fs::remove(Before(file), ignored);
    fs::create_hard_link(file, Before(file), ignored);
  }

  void FollowDataFolder(std::unique_lock<std::mutex>& guard) {
    fs::path wanted = Folders::Data() / "preferences.json";
    if (wanted == file) return;
    if (dirty) {
      guard.unlock();
      Save();
      guard.lock();
    }
    file = wanted;
    dirty = false;
    values.clear();
    std::string text = Files::Read(file).value_or("");
    auto json = ParseJson(text);
    if (!json || !json->is_object()) {
      json = ParseJson(Files::Read(Before(file)).value_or(""));
      bool saved = json && json->is_object();
      // A damaged file is put aside: whoever looks into it later may still save something. Until the next
      // change there is none then.
      std::error_code error;
      if (fs::exists(file, error)) {
        fs::rename(file, file.string() + ".damaged", error);
        guard.unlock();  // a log listener may read preferences
        Log::Error(saved ? "The preferences could not be read; those before their last change hold."
                         : "The preferences could not be read; they begin anew.");
        guard.lock();
      }
      if (!saved || file != wanted) return;
    }
    for (auto& member : json->get_object()) {
      std::string key(member.key());
      if (member.value().is_string())
        values[key] = std::string(member.value().get_string());
      else if (auto number = TryInt(&member.value()))
        values[key] = static_cast<int>(*number);
    }
  }

  std::string Text() const {
    JsonObject object;
    for (auto& [key, value] : values) {
      if (auto* number = std::get_if<int>(&value))
        object[key] = *number;
      else
        object[key] = std::get<std::string>(value);
    }
    return WriteJsonIndented(object) + "\n";
  }

  void WriteLater() {
    std::unique_lock guard(lock);
    while (true) {
      wake.wait(guard, [this] { return dirty || ending; });
      if (ending) return;
      wake.wait_for(guard, kDelay, [this] { return ending; });
      guard.unlock();
      bool saved = Save();
      guard.lock();
      if (!saved) wake.wait_for(guard, kRetryDelay, [this] { return ending; });
    }
  }

  void Finish() {
    {
      std::lock_guard guard(lock);
      ending = true;
    }
    wake.notify_all();
    writer.join();
    Save();
  }

  std::mutex lock;      // all but the file itself
  std::mutex fileLock;  // taken first
  std::condition_variable wake;
  std::map<std::string, Value, std::less<>> values;
  fs::path file;
  bool dirty = false;
  bool ending = false;
  bool failing = false;
  std::thread writer;
};

template <class T>
T Get(std::string_view key, T fallback) {
  return Store::I().With([&](auto& values) {
    auto found = values.find(key);
    const T* value = found == values.end() ? nullptr : std::get_if<T>(&found->second);
    return value ? *value : std::move(fallback);
  });
}

void Set(std::string_view key, Value value) {
  Store::I().Alter([&](auto& values) {
    auto [place, isNew] = values.try_emplace(ValidUtf8(key), value);
    if (!isNew && place->second == value) return false;
    place->second = std::move(value);
    return true;
  });
}

}  // namespace

std::string GetText(std::string_view key, std::string_view fallback) {
  return Get<std::string>(key, std::string(fallback));
}
int GetInt(std::string_view key, int fallback) { return Get<int>(key, fallback); }
// A text that is no sound UTF-8 would make the whole file unreadable.
void SetText(std::string_view key, std::string_view value) { Set(key, ValidUtf8(value)); }
void SetInt(std::string_view key, int value) { Set(key, value); }

bool Has(std::string_view key) {
  return Store::I().With([&](auto& values) { return values.contains(key); });
}

void Delete(std::string_view key) {
  Store::I().Alter([&](auto& values) {
    auto found = values.find(key);
    if (found == values.end()) return false;
    values.erase(found);
    return true;
  });
}

void DeleteAll() {
  Store::I().Alter([](auto& values) {
    bool had = !values.empty();
    values.clear();
    return had;
  });
}

void Save() { Store::I().Save(); }

}  // namespace platform::Preferences
