// Animated stickers.
#pragma once

#include <memory>

#include "ui_kit/SmallEffects.h"

namespace social {

namespace TelegramStickerParser {

// Unpacks a .tgs file (gzipped Lottie JSON); none if it is damaged. Any thread.
std::optional<std::string> ExtractJson(std::string_view tgsData);

}  // namespace TelegramStickerParser

// Plays an animation from the assets in a loop, in the image of its own node. Files are unpacked on a worker
// thread and kept.
class StickerRenderer : public Component {
 public:
  std::string stickerFileName;  // without its ending ".tgs"
  int textureSize = 256;        // pixels; square
  float targetFPS = 30;

  void FreezeSticker() { isFrozen = true; }

  void OnEnable() override;
  void OnFrame() override;
  StickerRenderer();
  ~StickerRenderer() override;

 private:
  void Load(const std::string& json);

  struct Player;
  std::unique_ptr<Player> player;
  bool isFrozen = false;
  float timeSinceLastUpdate = 0;
};

// Plays a sheet of pictures in a loop. The sheet has five columns, filled row by row from the upper left.
class UIStickerPlayer : public ui_kit::UIFlipbook {
 public:
  UIStickerPlayer() {
    fps = 15;
    dontDestroy = loop = true;
  }
  // `name` may say how many pictures there are: "Dance[23]". Otherwise every cell holds one.
  void SetupSticker(const Picture& sheet, std::string_view name);
};

// Shows a sticker in the node, in place of the last one.
void ShowSticker(Node& place, int stickerId);

}  // namespace social
