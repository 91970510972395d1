// Chats of any length: opening one, and one more message in it.
#include "bench/Rows.h"
#include "platform/ui/Headless.h"
#include "social/ChatEmojiKeyboard.h"
#include "social/ChatRoomUI.h"

namespace social {
namespace {

std::vector<MessageRef> Talk(int count) {
  std::vector<MessageRef> messages;
  for (int i = 0; i < count; ++i) {
    RoomMessage message;
    message.Id = "m" + std::to_string(i);
    message.User.AccountId = i % 3 ? "acc-7" : "acc-8";
    message.User.Nickname = "نگار";
    message.Body = i % 5 ? "پیام " + std::to_string(i) + " و چند کلمهٔ دیگر 😂"
                         : "[STICKER]:" + std::to_string(101 + i % 8);
    messages.push_back(std::make_shared<RoomMessage>(message));
  }
  return messages;
}

// The change and the frame in which it is seen.
double Show(ChatView& chat, const std::vector<MessageRef>& messages) {
  double begin = bench::Now();
  chat.Adapter->SetMessages(messages);
  Frame::Run(Headless::kFrame);
  return bench::Now() - begin;
}

void Print(const char* name, std::vector<double> seconds, double aim) {
  double middle = bench::Middle(std::move(seconds));
  bench::Rows::Print(name, fmt::format("{:.2f} ms", middle * 1000), fmt::format("< {:.0f} ms", aim * 1000),
                     middle < aim);
}

const bench::Rows rows([] {
  Headless::Reset();
  Node& screen = Scenes::Root().AddChild("Screen").Stretch();
  ChatView& chat = GlobalChatLayout(screen);
  screen.SetActive(true);
  Headless::Advance(0.5);
  auto shortTalk = Talk(500), longTalk = Talk(10000);
  std::vector<double> opened, added;
  for (int i = 0; i < 20; ++i) {
    Show(chat, {});
    opened.push_back(Show(chat, shortTalk));
  }
  Show(chat, longTalk);
  auto more = Talk(10050);
  for (size_t i = 10000; i < more.size(); ++i) {
    Headless::Advance(0.1);
    double idle = bench::BestOf(3, [] { Frame::Run(Headless::kFrame); });
    longTalk.push_back(more[i]);
    added.push_back(Show(chat, longTalk) - idle);
  }
  Print("opening a chat of 500 messages with stickers", opened, 0.050);
  Print("a new message in a chat of 10,000", added, 0.001);

  double begin = bench::Now();
  ChatEmojiKeyboard::Toggle(*chat.Composer);
  Frame::Run(Headless::kFrame);
  Print("the frame in which the emoji keyboard opens", {bench::Now() - begin}, 0.008);
  Frame::Reset();
});

}  // namespace
}  // namespace social
