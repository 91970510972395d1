#include "social/QuickChatDatabase.h"

#include <algorithm>

namespace social::QuickChatDatabase {
namespace {

ChatPack Pack(QuickChatPack about, int firstId, std::initializer_list<const char*> phrases) {
  ChatPack pack{std::move(about), {}};
  for (const char* phrase : phrases) pack.messages.push_back({firstId++, phrase});
  return pack;
}

}  // namespace

const std::vector<ChatPack>& packs() {
  // Ids travel to players with other versions of the app: a phrase keeps its own for good.
  static const std::vector<ChatPack> all = {
      Pack(
          {"GeneralMessages", "سر میز"}, 1,
          {"سلام به همه!", "بازی خوبی باشه", "آفرین یار!", "عجب دستی 😅", "زود باش دیگه ⏰", "حکم دست منه 😎",
           "ببخشید، حواسم نبود", "دمت گرم 👏", "یه دست دیگه؟", "خسته نباشید", "شانس با شما بود", "خداحافظ 👋"}),
      Pack({"FriendlyMessages", "رفاقتی", true, 300}, 21,
           {"هوای منو داشته باش", "این یکی با من", "مرسی رفیق ❤️", "فدای سرت",
            "با هم می‌بریم 💪", "چه یار خوبی دارم",
            "غصه نخور، جبران می‌کنیم", "قربون دستت", "یه چای بریزم؟ ☕",
            "دلم براتون تنگ شده بود", "همیشه پایه‌ام", "خوش گذشت 😊"}),
      Pack({"DidAzaMessages", "کُری", true, 300}, 41,
           {"بلد نیستی بگو یادت بدم 😏", "این دست مال ماست", "کُت می‌شید ها! 🧥",
            "هنوز گرم نشدم", "همینه که هست 😎", "برگ نداری، بهونه نیار", "آماده‌اید ببازید؟",
            "بازی تازه شروع شده 🔥", "از دست من می‌گیری؟", "دیدی گفتم؟",
            "نوبت گریهٔ شماست 😂", "بُردیم رفت!"}),
      Pack({"ZarvaneMessages", "شاهانه", true, 0, 20}, 61,
           {"به فرمان شاه! 👑", "این سرزمین مال ماست", "سربازها، حمله! ⚔️",
            "تاج و تخت در خطر است", "خزانه را پر کنید 💰", "گردنش را بزنید 😄", "شاه ببخشد", "وزیرم کجاست؟",
            "به افتخار یارم 🥂", "دروازه‌ها را ببندید", "پیروزی نزدیک است",
            "زنده باد حاکم!"})};
  return all;
}

const ChatPack* PackOf(int messageId) {
  for (const ChatPack& pack : packs())
    if (std::ranges::find(pack.messages, messageId, &ChatMessage::id) != pack.messages.end()) return &pack;
  return nullptr;
}

std::string GetMessageText(int messageId) {
  const ChatPack* pack = PackOf(messageId);
  return pack ? std::ranges::find(pack->messages, messageId, &ChatMessage::id)->text : "...";
}

}  // namespace social::QuickChatDatabase
