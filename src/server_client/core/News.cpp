#include "server_client/core/News.h"

#include "platform/objects/Global.h"

namespace server_client {
namespace {

struct State {
  Event<News> onNews;
  News untold{};
};
Global<State> state;

Routine TellAll() {
  co_await EndOfFrame();
  state->onNews(std::exchange(state->untold, News{}));
}

}  // namespace

void Tell(News topics) {
  bool isFirst = state->untold == News{};
  state->untold = state->untold | topics;
  if (isFirst) FrameRoutines().Start(TellAll(), &state.Owner());
}

Event<News>& OnNews() { return state->onNews; }

}  // namespace server_client
