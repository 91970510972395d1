// assets/SampleContent.json: what a new player finds. The stand-in server builds its world from it, and the
// gallery and tests feed the same content through the login's own content step.
#pragma once

#include "platform/Json.h"

namespace framework::SampleContent {

// In the file stands as plain JSON what messages carry as text: avatars, entities, an entity's data. An empty
// object where the file is missing or broken.
JsonObject Read();

// The same value as messages carry it.
Json AsSent(const Json& value);

// The answer to the request for the content, complete but for the time of the day: the file's "Content".
JsonObject ContentReply(const JsonObject& sample);

}  // namespace framework::SampleContent
