#include "framework/data/Records.h"

namespace framework {

KeyEntityData KeyEntityData::Parse(const JsonObject& data) {
  return {TextOf(Find(data, "Key")), TextOf(Find(data, "EntityGroup")), TextOf(Find(data, "EntityName"))};
}

}  // namespace framework
