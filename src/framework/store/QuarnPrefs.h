// The store of saves: one file for each key, texts and bytes apart.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "framework/util/Bytes.h"

// Keys that differ only in letters outside ASCII are one key. A crash while an entry is written leaves the
// old one or the new one. What fails is logged, and the entry reads as missing. Any thread.
namespace framework::QuarnPrefs {

// Reads all texts into memory. Every operation does it when needed, and again for another data folder.
void Init();

bool HasKey(std::string_view key);  // a text or bytes

// A text stays in memory; writing the one that is there already writes no file.
std::string GetString(std::string_view key, std::string_view alter = {});
void SetString(std::string_view key, std::string_view value);

std::optional<Bytes> GetBytes(std::string_view key);
void SetBytes(std::string_view key, ByteView value);
// Reads an entry's file, such as one that comes with the program. It is a gzip file;
// none where it is damaged.
std::optional<Bytes> Decode(ByteView file);

// Numbers and yes or no, as texts; `alter` where there is none or it reads as something else.
int32_t GetInt(std::string_view key, int32_t alter = 0);
bool GetBool(std::string_view key, bool alter = false);
float GetFloat(std::string_view key, float alter = 0);
double GetDouble(std::string_view key, double alter = 0);
void SetInt(std::string_view key, int32_t value);
void SetBool(std::string_view key, bool value);
void SetFloat(std::string_view key, float value);
void SetDouble(std::string_view key, double value);

void Clear();  // everything

}  // namespace framework::QuarnPrefs
