#include "client/core/StoredFlag.h"

#include "engine/coding/Base64.h"
#include "engine/core/LowerCase.h"
#include "engine/core/Preferences.h"

#include <cctype>

namespace Quillmark::Framework
{
bool ReadFlag(const std::string &aKey, bool aDefault)
{
    std::string text = Engine::ToLower(Engine::FromBase64(Engine::Preferences::GetText(aKey)).value_or(""));
    std::erase_if(text, [](char aLetter) { return std::isspace(uint8_t(aLetter)); });
    return text == "true" || (text != "false" && aDefault);
}

void StoreFlag(const std::string &aKey, bool aValue)
{
    Engine::Preferences::SetText(aKey, Engine::ToBase64(aValue ? "True" : "False"));
}
}
