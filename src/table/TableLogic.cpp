#include "table/TableLogic.h"

#include "platform/text/TextBlock.h"
#include "platform/text/Utf.h"

namespace table {

void TableLogic::ListenToTimer(TimerType type, const ChoicePanel& clock) {
  Listen(session.Timer.OnTimerTick, [this, type, &clock](float remaining, float total) {
    if (session.Timer.ActiveTimerType() != type) return;
    clock.countdown->SetFillAmount(total > 0 ? remaining / total : 0);
    clock.seconds->SetText(Shown(static_cast<int>(std::ceil(remaining))));
  });
}

std::string InWords(std::string_view name) {
  constexpr size_t kMost = 16;
  if (Utf16Length(name) <= kMost) return IsolateName(name);
  return IsolateName(std::string(Utf16Prefix(name, kMost - 1)) + "…");
}

std::string Signed(const char* sign, int32_t number) {
  return IsolateLeftToRight((number ? sign : "") + Amount(number));
}

std::string Shown(int number) {
  std::string digits = PersianDigits(std::to_string(std::abs(number)));
  return number < 0 ? IsolateLeftToRight("−" + digits) : digits;
}

}  // namespace table
