#pragma once

#include <string>

namespace Quillmark::Framework
{
/// A yes or no, kept as Base64 of "True" or "False". What is no such text gives the default.
bool ToFlag(const std::string &aStored, bool aDefault);
/// Such a flag from the preferences.
bool ReadFlag(const std::string &aKey, bool aDefault = false);
void StoreFlag(const std::string &aKey, bool aValue);
}
