/*
 * Checks what goes to another program before the virtual Start sees it: a link by its characters
 * and scheme, a phone number by its digits. A link that nothing opens gives way to `instead`, and
 * without one it is copied and announced through OnCopiedInstead.
 */
#include "platform/device/Sharing.h"

#include <algorithm>

#include "platform/device/CopiedInstead.h"
#include "platform/device/Device.h"
#include "platform/objects/Global.h"
#include "platform/text/Utf.h"

namespace platform {

Event<const std::string&>& OnCopiedInstead() {
  static Global<Event<const std::string&>> event;
  return *event;
}

bool LinkOpener::Open(std::string_view address, std::string_view otherScheme, std::string_view instead) {
  // Blanks and control characters have no place in an address.
  if (std::any_of(address.begin(), address.end(), [](unsigned char c) { return c <= ' ' || c == 127; }))
    return false;
  std::string_view scheme = address.substr(0, address.find(':'));
  bool isWeb = EqualIgnoringAsciiCase(scheme, "http") || EqualIgnoringAsciiCase(scheme, "https");
  bool isExpected = !otherScheme.empty() && EqualIgnoringAsciiCase(scheme, otherScheme);
  // Something must follow the colon: "http:" has 5 characters, fewer than 4 + 2.
  if ((!isWeb && !isExpected) || address.size() < scheme.size() + 2) return false;
  if (Start(std::string(address))) return true;
  // This second call has no further fallback, so it ends there, and what gets copied is `instead`.
  if (!instead.empty()) return Open(instead);
  Device::I().clipboard->SetText(address);
  OnCopiedInstead()(
      "برنامه‌ای برای این پیوند پیدا نشد؛ پیوند کپی شد.");
  return false;
}

bool SmsComposer::Compose(std::string_view number, std::string_view text) {
  std::string digits;
  for (char c : number)
    if (c != ' ' && c != '-') digits += c;
  // A leading plus is not counted among the three digits required.
  size_t first = digits.starts_with('+') ? 1 : 0;
  if (digits.size() < first + 3 || digits.find_first_not_of("0123456789", first) != std::string::npos)
    return false;
  return Start(digits, std::string(text));
}

}  // namespace platform
