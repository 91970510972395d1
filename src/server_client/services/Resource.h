// The player's named numbers, such as "Trophy", some of which the server resets every month, week or day.
// Coins and cash are not among them: these stand in the client's data tree.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "platform/Json.h"
#include "platform/objects/Event.h"
#include "platform/time/DateTime.h"

namespace server_client::QuarnServer {

enum class Modifier : int32_t { Clinet, Server };

// Each login brings new ones: don't keep them, and listen again.
class Resource : public Tracked {
 public:
  enum class TimeLife : int32_t { Permanent, Monthly, Weekly, Daily };
  static constexpr std::array<std::string_view, 4> TimeLifeNames = {"Permanent", "Monthly", "Weekly",
                                                                    "Daily"};

  std::string Name;
  float Value = 0;
  float sResetFromValue = 0;  // before the last reset
  float sResetToValue = 0;    // after it
  float sOfflineDelta = 0;    // changed here while the server wasn't there
  TimeLife ResetTimeLife = TimeLife::Permanent;
  DateTime ResetAtDateTime;

  Event<float, float, Modifier, const std::string&> OnChangeValue;  // from, to, by whom, why

  explicit Resource(std::string Name) : Name(std::move(Name)) {}

  static const std::vector<std::unique_ptr<Resource>>& Resources();
  static Resource& GetResource(std::string_view Name);  // made where there is none
  static float Get(std::string_view Name, float Alter = 0);

  // Here at once, and told to the server.
  static void Set(std::string_view Name, float Value, const std::string& Desc = {});
  static void Earn(std::string_view Name, float Value, const std::string& Desc = {});
  static void Inc(std::string_view Name, const std::string& Desc = {}) { Earn(Name, 1, Desc); }
  static void Dec(std::string_view Name, const std::string& Desc = {}) { Earn(Name, -1, Desc); }
  static void Drain(std::string_view Name, float Value, const std::string& Desc = {}) {
    Earn(Name, -Value, Desc);
  }

  JsonObject ToJObject() const;  // for the save
};

}  // namespace server_client::QuarnServer
