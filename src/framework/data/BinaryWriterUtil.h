// The form of single values: replicated parameters of network objects. Argument lists have other tags.
#pragma once

#include "framework/data/Value.h"
#include "framework/util/Bytes.h"

namespace framework::BinaryWriterUtil {

// A tag and the value. What the form doesn't know leaves a tag of its own, an absent value another.
void Write(ByteWriter& writer, const Value& value);
// An unknown tag gives an absent value, and what follows it stays unread.
Value ReadObject(ByteReader& reader);

// Without a tag.
void Write(ByteWriter& writer, Quaternion value);
void Write(ByteWriter& writer, Vec3 value);
Vec2 ReadVector2(ByteReader& reader);
Vec3 ReadVector3(ByteReader& reader);
Quaternion ReadQuaternion(ByteReader& reader);
FlexData ReadFlexData(ByteReader& reader);

}  // namespace framework::BinaryWriterUtil
