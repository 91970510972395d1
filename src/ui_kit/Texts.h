// Persian texts that are used in more than one place, or compared.
#pragma once

namespace ui_kit::Texts {

inline constexpr char kAppName[] = "زروانه";  // the game that one plays in it is «دووی»
inline constexpr char kAccountLimited[] = "حساب شما محدود شده است";
inline constexpr char kBanIsOver[] = "زمان محرومیت پایان یافته است";
inline constexpr char kMusic[] = "موسیقی";
inline constexpr char kSoundEffects[] = "جلوه‌های صوتی";
inline constexpr char kSupport[] = "پشتیبانی";
inline constexpr char kSettings[] = "تنظیمات";

}  // namespace ui_kit::Texts
