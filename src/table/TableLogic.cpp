#include "table/TableLogic.h"

#include "platform/text/TextBlock.h"
#include "platform/text/Utf.h"

namespace table {

void TableLogic::ListenToTimer(TimerType type, Ref<Image> fill, Ref<Label> seconds) {
  Listen(session.Timer.OnTimerTick, [this, type, fill, seconds](float remaining, float total) {
    if (session.Timer.ActiveTimerType() != type) return;
    fill->SetFillAmount(total > 0 ? remaining / total : 0);
    seconds->SetText(Shown(static_cast<int>(std::ceil(remaining))));
  });
}

std::string Shown(int number) {
  std::string digits = PersianDigits(std::to_string(number));
  return number < 0 ? IsolateLeftToRight(digits) : digits;
}

}  // namespace table
