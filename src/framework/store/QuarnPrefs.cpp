#include "framework/store/QuarnPrefs.h"

#include <fmt/format.h>
#include <openssl/evp.h>

#include <filesystem>
#include <mutex>
#include <unordered_map>

#include "framework/util/Numbers.h"
#include "framework/util/Util.h"
#include "platform/Json.h"
#include "platform/Log.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"
#include "platform/text/Utf.h"

namespace fs = std::filesystem;

namespace framework::QuarnPrefs {
namespace {

struct Texts {
  std::mutex lock;
  bool isLoaded = false;
  fs::path persistentDataPath;
  std::unordered_map<std::string, std::string> items;  // by file name
};
Texts& All() {
  static Texts& texts = *new Texts;
  return texts;
}

// Bytes have a lock of their own: no text waits until a save is on the disk.
std::mutex& BytesLock() {
  static std::mutex& lock = *new std::mutex;
  return lock;
}

fs::path Root() { return Folders::Data() / "qprefs"; }
std::string FileName(std::string_view key) { return LowerAscii(Util::CalculateMD5Hash(key)); }

void Write(const char* side, std::string_view key, std::string_view content) {
  std::error_code error;
  fs::create_directories(Root() / side, error);
  if (!Files::Replace(Root() / side / FileName(key), content))
    Log::Error(fmt::format("[QuarnPrefs] An entry of {} bytes could not be written.", content.size()));
}

std::string ToBase64(std::string_view text) {
  std::string base64((text.size() + 2) / 3 * 4 + 1, '\0');
  int length = EVP_EncodeBlock(reinterpret_cast<uint8_t*>(base64.data()), AsBytes(text).data(),
                               static_cast<int>(text.size()));
  base64.resize(static_cast<size_t>(length));
  return base64;
}

std::optional<std::string> FromBase64(std::string_view base64) {
  std::string text(base64.size(), '\0');
  int length = EVP_DecodeBlock(reinterpret_cast<uint8_t*>(text.data()), AsBytes(base64).data(),
                               static_cast<int>(base64.size()));
  if (length < 0) return std::nullopt;
  // The padding at the end was counted as letters.
  for (int i = 0; i < 2 && base64.ends_with('='); ++i, --length) base64.remove_suffix(1);
  text.resize(static_cast<size_t>(length));
  return text;
}

// The files of one side. What a crash cut short lies beside them, under longer names, and is removed.
std::vector<fs::path> Tidy(const char* side, std::error_code& error) {
  std::vector<fs::path> files;
  fs::directory_iterator at(Root() / side, error);
  for (; !error && at != fs::directory_iterator(); at.increment(error)) {
    std::error_code ignored;
    if (at->path().filename().string().size() > 32)
      fs::remove(at->path(), ignored);
    else
      files.push_back(at->path());
  }
  return files;
}

void Load(Texts& texts) {
  fs::path folder = Folders::Data();
  if (texts.isLoaded && texts.persistentDataPath == folder) return;
  texts.isLoaded = false;
  texts.persistentDataPath = folder;
  texts.items.clear();
  std::error_code error;
  {
    std::lock_guard guard(BytesLock());
    Tidy("b", error);  // may not be there yet
  }
  fs::create_directories(Root() / "t", error);
  for (const fs::path& file : Tidy("t", error)) {
    std::string name = file.filename().string();
    auto content = Files::Read(file);
    auto text = content ? FromBase64(*content) : std::nullopt;
    if (text)
      texts.items[name] = std::move(*text);
    else
      Log::Error(fmt::format("[QuarnPrefs] The text entry {} cannot be read.", name));
  }
  if (error)
    Log::Error(fmt::format("[QuarnPrefs] The store cannot be listed: {}", error.message()));
  else
    texts.isLoaded = true;
}

std::optional<std::string> Find(std::string_view key) {
  Texts& texts = All();
  std::lock_guard guard(texts.lock);
  Load(texts);
  auto found = texts.items.find(FileName(key));
  if (found == texts.items.end()) return std::nullopt;
  return found->second;
}

template <class T>
T GetAs(std::string_view key, std::optional<T> (*parse)(std::string_view), T alter) {
  auto text = Find(key);
  return text ? parse(*text).value_or(alter) : alter;
}

}  // namespace

void Init() {
  std::lock_guard guard(All().lock);
  Load(All());
}

bool HasKey(std::string_view key) {
  std::error_code error;
  return Find(key) || fs::exists(Root() / "b" / FileName(key), error);
}

std::string GetString(std::string_view key, std::string_view alter) {
  return Find(key).value_or(std::string(alter));
}

void SetString(std::string_view key, std::string_view value) {
  Texts& texts = All();
  std::lock_guard guard(texts.lock);
  Load(texts);
  auto [item, isNew] = texts.items.try_emplace(FileName(key));
  if (!isNew && item->second == value) return;
  item->second = value;
  Write("t", key, ToBase64(value));
}

std::optional<Bytes> GetBytes(std::string_view key) {
  std::lock_guard guard(BytesLock());
  auto file = Files::Read(Root() / "b" / FileName(key));
  if (!file) return std::nullopt;
  auto bytes = Decode(AsBytes(*file));
  if (!bytes) Log::Error("[QuarnPrefs] A damaged entry counts as missing.");
  return bytes;
}

void SetBytes(std::string_view key, ByteView value) {
  std::lock_guard guard(BytesLock());
  Write("b", key, AsText(Util::Compress(value)));
}

std::optional<Bytes> Decode(ByteView file) { return Util::Decompress(file, SIZE_MAX); }

int32_t GetInt(std::string_view key, int32_t alter) { return GetAs(key, ParseInt, alter); }
bool GetBool(std::string_view key, bool alter) { return GetAs(key, ParseBool, alter); }
float GetFloat(std::string_view key, float alter) { return GetAs(key, ParseFloat, alter); }
double GetDouble(std::string_view key, double alter) { return GetAs(key, ParseDouble, alter); }
void SetInt(std::string_view key, int32_t value) { SetString(key, std::to_string(value)); }
void SetBool(std::string_view key, bool value) { SetString(key, BoolText(value)); }
void SetFloat(std::string_view key, float value) { SetString(key, FloatText(value)); }
void SetDouble(std::string_view key, double value) { SetString(key, PlainNumber(value)); }

void Clear() {
  std::scoped_lock guard(All().lock, BytesLock());
  std::error_code error;
  fs::remove_all(Root(), error);
  if (error) Log::Error(fmt::format("[QuarnPrefs] The store cannot be cleared: {}", error.message()));
  All().isLoaded = false;
  All().items.clear();
}

}  // namespace framework::QuarnPrefs
