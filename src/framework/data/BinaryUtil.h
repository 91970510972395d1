// The form of argument lists: calls of entities and of sessions.
#pragma once

#include <optional>
#include <vector>

#include "framework/data/Value.h"
#include "framework/util/Bytes.h"

namespace framework::BinaryUtil {

// Each argument as a tag and its value, then the tag 0. Absent ones leave no trace.
void WriteParams(ByteWriter& writer, const Arguments& arguments);

// Up to and with the tag 0; an unknown tag is stepped over alone. None where the data ends before it or a
// JSON text in it is broken.
std::optional<std::vector<Value>> ReadParams(ByteReader& reader);

void Write(ByteWriter& writer, Vec3 value);
Vec3 ReadVector3(ByteReader& reader);

}  // namespace framework::BinaryUtil
