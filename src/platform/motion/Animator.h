// Animation clips and what plays them.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/objects/Node.h"

namespace platform {

namespace detail {
void StepAnimators();  // in the frame's motion phase, after the tweens
}

// A named function of node and time. It sets whatever it animates anew each time, so any moment can be shown.
//
//   Clip{"Idle", 1.2f, [](Node& chest, float t) { chest.SetTurn(Keyed({{0, 0}, {0.1f, 6}, {0.2f, -6}, {0.3f,
//   0}}, t)); }}
struct Clip {
  std::string name;
  float length = 0;  // seconds
  std::function<void(Node& node, float time)> show;
  bool loop = false;
};

// Plays one clip at a time on its node. Clips are written after OnFrame and before OnLateFrame, so
// OnLateFrame may override them. While the node is hidden the clip stands still.
class Animator : public Component {
 public:
  float speed = 1;  // below 0 it runs backwards
  bool unscaled = false;

  void Add(Clip clip);

  // From `start` (0..1) on; what stands there is shown at once. An unknown name is skipped: false.
  bool Play(std::string_view clip, float start = 0);
  void Stop();    // where it stands
  void Rebind();  // stops, and shows the first moment of the current clip

  bool IsPlaying() const { return playing; }
  std::string_view Current() const;
  const std::vector<Clip>& Clips() const { return clips; }
  float ClipLength(std::string_view clip) const;  // 0 for an unknown one
  Event<const std::string&> onFinished;           // a clip that does not loop has reached its end

  void OnEnable() override;
  void Step();

 private:
  int Find(std::string_view clip) const;
  void Show();

  std::vector<Clip> clips;
  int current = -1;
  float time = 0;
  bool playing = false;
};

}  // namespace platform
