#pragma once

#include <string>

namespace Quillmark::Framework
{
/// A yes or no among the preferences, kept as Base64 of "True" or "False". What is no such text gives the default.
bool ReadFlag(const std::string &aKey, bool aDefault = false);
void StoreFlag(const std::string &aKey, bool aValue);
}
