// The palace's room with sixty pieces, while one of them is carried through it.
#include <fmt/format.h>

#include "bench/Processes.h"
#include "bench/Rows.h"
#include "palace/PalaceControls.h"
#include "platform/input/Input.h"
#include "platform/ui/Headless.h"

namespace palace {
namespace {

PalaceConfig FullRoom() {
  PalaceConfig config = PalaceConfig::Shipped();
  config.defaultLayout.items.clear();
  for (int i = 0; i < 60; ++i)
    config.defaultLayout.items.push_back(
        {"piece" + std::to_string(i), i % 3 ? "cushion" : "vasegold", i % 9, 2 * (i / 9)});
  return config;
}

const bench::Rows rows([] {
  static const PalaceConfig config = FullRoom();
  Headless::Reset();
  Node& screen = Scenes::Root().AddChild("Screen").Stretch();
  PalaceController& controller = PalaceViewLayout(screen.AddChild("Place").Stretch(), screen);
  controller.config = &config;
  screen.SetActive(true);
  Headless::Advance(0.5);
  auto& board = *screen.GetInChildren<PalaceBoardView>();
  Node& piece = board.GetView("piece0")->node;
  Vec2 place = piece.LocalToWorld({0, piece.RectSize().y / 2});
  Input::PointerDown(0, place);
  Headless::Advance(0.5);
  std::vector<double> frames;
  for (int i = 0; i < 600; ++i) {
    Input::PointerMove(0, place + Vec2{static_cast<float>(i % 300), -static_cast<float>(i)});
    double begin = bench::Worked();
    Frame::Run(Headless::kFrame);
    frames.push_back(bench::Worked() - begin);
  }
  bool isFull = controller.InputLocked() && controller.Layout().items.size() == 60;
  double middle = bench::Middle(frames);
  bench::Rows::Print("A frame of the palace while one of its 60 pieces is carried",
                     fmt::format("{:.2f} ms", middle * 1000), "<= 1 ms", isFull && middle <= 0.001);
  Frame::Reset();
});

}  // namespace
}  // namespace palace
