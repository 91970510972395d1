// Numbers as texts, in the one form in which they travel and are stored, whatever the device's language.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platform/Namespaces.h"

namespace framework {

// None for any other text. Blanks around the number and a sign are allowed; fractions may group their
// thousands by commas and have an exponent.
std::optional<int32_t> ParseInt(std::string_view text);
std::optional<int64_t> ParseLong(std::string_view text);
std::optional<float> ParseFloat(std::string_view text);
std::optional<double> ParseDouble(std::string_view text);
std::optional<bool> ParseBool(std::string_view text);  // "true" or "false" in any case

// The shortest plain decimal that reads back as the same number.
std::string FloatText(float value);
std::string BoolText(bool value);  // "True" or "False"

}  // namespace framework
