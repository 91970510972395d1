// Stickers that move.
#pragma once

#include <memory>

#include "platform/ui/Image.h"

namespace social {

namespace TelegramStickerParser {

// Such a sticker is a packed animation; none where the bytes are damaged. Any thread.
std::optional<std::string> ExtractJson(std::string_view tgsData);

}  // namespace TelegramStickerParser

// Plays an animation of the assets in the image on its own node, again and again. Files are unpacked on a
// worker, once for all who show them.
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

// Fills a node with a sticker, whatever it showed before.
void ShowSticker(Node& place, int stickerId);

}  // namespace social
