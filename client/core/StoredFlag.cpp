/*
 * Keeps flags as Base64 text in the preferences. Reading ignores case and white space.
 */
#include "client/core/StoredFlag.h"

#include "engine/coding/Base64.h"
#include "engine/core/LowerCase.h"
#include "engine/core/Preferences.h"

#include <cctype>

namespace Quillmark::Framework
{
bool ToFlag(const std::string &aStored, bool aDefault)
{
    // Text that can't be decoded becomes empty and so ends as the default.
    std::string text = Engine::ToLower(Engine::FromBase64(aStored).value_or(""));
    // Without the cast, a negative char would be undefined behaviour in `isspace`.
    std::erase_if(text, [](char aLetter) { return std::isspace(uint8_t(aLetter)); });
    return text == "true" || (text != "false" && aDefault);
}

bool ReadFlag(const std::string &aKey, bool aDefault) { return ToFlag(Engine::Preferences::GetText(aKey), aDefault); }

void StoreFlag(const std::string &aKey, bool aValue)
{
    Engine::Preferences::SetText(aKey, Engine::ToBase64(aValue ? "True" : "False"));
}
}
