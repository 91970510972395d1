#include "social/StickerRenderer.h"

#include <rlottie.h>

#include <future>
#include <map>

#include "framework/threads/Threads.h"
#include "framework/util/Numbers.h"
#include "framework/util/Util.h"
#include "platform/Log.h"
#include "platform/MainThread.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"
#include "platform/objects/Global.h"
#include "platform/time/Clock.h"
#include "social/StickerDatabase.h"

namespace social {

std::optional<std::string> TelegramStickerParser::ExtractJson(std::string_view tgsData) {
  auto bytes = Util::Decompress({reinterpret_cast<const uint8_t*>(tgsData.data()), tgsData.size()});
  if (!bytes || bytes->empty()) return std::nullopt;
  return std::string(bytes->begin(), bytes->end());
}

struct StickerRenderer::Player {
  std::unique_ptr<rlottie::Animation> animation;
  size_t frame = 0;
  std::vector<uint32_t> pixels;
  std::future<rlottie::Surface> drawing;  // on threads of the library
};

StickerRenderer::StickerRenderer() = default;
StickerRenderer::~StickerRenderer() {
  if (player && player->drawing.valid()) player->drawing.wait();
}

namespace {

Global<std::map<std::string, std::string>> jsonCache;

framework::SingleThreadPool& Unpacking() {
  static framework::SingleThreadPool pool;
  return pool;
}

}  // namespace

void StickerRenderer::OnEnable() {
  if (player || stickerFileName.empty()) return;
  if (auto known = jsonCache->find(stickerFileName); known != jsonCache->end()) return Load(known->second);
  auto unpacked = std::make_shared<Callback<std::string>>(Bind(this, [this](const std::string& json) {
    if (json.empty()) return Log::Warning("محتوای استیکر یافت نشد.");
    (*jsonCache)[stickerFileName] = json;
    Load(json);
  }));
  Unpacking().TaskQueue([unpacked, path = Folders::Assets() / (stickerFileName + ".tgs")] {
    std::string json = TelegramStickerParser::ExtractJson(Files::Read(path).value_or("")).value_or("");
    MainThread::Post([unpacked, json] { (*unpacked)(json); });
  });
}

void StickerRenderer::Load(const std::string& json) {
  auto animation = rlottie::Animation::loadFromData(json, stickerFileName, "", false);
  if (!animation || animation->totalFrame() == 0) return Log::Warning("محتوای استیکر یافت نشد.");
  player = std::make_unique<Player>();
  player->animation = std::move(animation);
  player->pixels.resize(static_cast<size_t>(textureSize) * static_cast<size_t>(textureSize));
  timeSinceLastUpdate = 1 / targetFPS;
}

void StickerRenderer::OnFrame() {
  if (!player || isFrozen) return;
  timeSinceLastUpdate += Clock::DeltaTime();
  auto side = static_cast<size_t>(textureSize);
  if (player->drawing.valid()) {
    if (player->drawing.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
    player->drawing.get();
    if (auto* image = node.Get<Image>())
      image->SetPicture(Picture::FromPixels(textureSize, textureSize, player->pixels));
  }
  if (timeSinceLastUpdate < 1 / targetFPS) return;
  timeSinceLastUpdate = std::min(timeSinceLastUpdate - 1 / targetFPS, 1 / targetFPS);
  auto step = static_cast<size_t>(std::max(1.0, player->animation->frameRate() / targetFPS));
  player->frame = (player->frame + step) % player->animation->totalFrame();
  player->drawing = player->animation->render(
      player->frame, rlottie::Surface(player->pixels.data(), side, side, side * sizeof(uint32_t)));
}

void UIStickerPlayer::SetupSticker(const Picture& sheet, std::string_view name) {
  constexpr int kColumns = 5;
  Vec2 size = sheet.Size();
  int rows = size.x > 0 ? std::max(1, static_cast<int>(std::lrint(size.y * kColumns / size.x))) : 1;
  size_t open = name.rfind('['), close = name.rfind(']');
  std::optional<int32_t> told;
  if (close != name.npos && open < close) told = ParseInt(name.substr(open + 1, close - open - 1));
  int count = std::clamp(told.value_or(rows * kColumns), 1, rows * kColumns);
  frames.clear();
  for (int i = 0; i < count; ++i) frames.push_back(sheet.Part(StickerDatabase::CellOf(i, kColumns, rows)));
  PlayFromStart();
}

void ShowSticker(Node& place, int stickerId) {
  auto& image = place.GetOrAdd<Image>();
  image.takesTouches = false;
  if (auto* old = place.Get<StickerRenderer>()) place.Remove(*old);
  if (auto* old = place.Get<UIStickerPlayer>()) place.Remove(*old);
  image.SetPicture(StickerDatabase::PictureOf(stickerId));
  const StickerItem* sticker = StickerDatabase::Find(stickerId);
  if (!sticker || StickerDatabase::IsStaticSticker(stickerId)) return;
  if (Picture sheet = Picture::Load(sticker->path))
    place.Add<UIStickerPlayer>([&](UIStickerPlayer& player) { player.SetupSticker(sheet, sticker->path); });
  else
    place.Add<StickerRenderer>([&](StickerRenderer& renderer) { renderer.stickerFileName = sticker->path; });
}

}  // namespace social
