// How pages hear of what has changed elsewhere: what other people did, what the player did on another page,
// and what time does.
//
// Whatever way the news came (a push, a login, the answer to anybody's call, the clock), the service that
// keeps what they are about tells their topic here. A page says once which topics it shows and how it is
// drawn anew, and shows what is so now each time it opens:
//
//   void FriendsTabUI::OnCreate() {
//     Follow(*this, News::Friends, [this] { RefreshFriendsList(); });
//   }
//   void OnEnable() override { RefreshFriendsList(); }
#pragma once

#include <utility>

#include "platform/objects/Component.h"

namespace server_client {

enum class News : unsigned {
  Friends = 1,              // who they are, who is there, and how anybody else stands to the player
  FriendRequests = 1 << 1,  // who waits for an answer, on either side
  People = 1 << 2,          // anybody's name, face or level, and whether they are there
  Letters = 1 << 3,
  Chats = 1 << 4,  // who has written privately, and that it was read
  Own = 1 << 5,    // the player's own trees: balances, passes, what was earned
  Time = 1 << 6,   // a day has ended on the server's clock, and with it perhaps a week, a month or a season
  All = ~0u
};
constexpr News operator|(News a, News b) {
  return static_cast<News>(static_cast<unsigned>(a) | static_cast<unsigned>(b));
}
constexpr bool Touch(News a, News b) { return (static_cast<unsigned>(a) & static_cast<unsigned>(b)) != 0; }

// Heard at the end of the frame, as one with all else that is told in it.
void Tell(News topics);
Event<News>& OnNews();

// Calls it on each of these news for as long as the page is seen.
template <class F>
Subscription Follow(Component& page, News topics, F show) {
  return page.Listen(OnNews(), [&page, topics, show = std::move(show)](News news) {
    if (Touch(news, topics) && page.IsActiveAndEnabled()) show();
  });
}

}  // namespace server_client
