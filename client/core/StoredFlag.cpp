#include "client/core/StoredFlag.h"

#include "engine/coding/Base64.h"
#include "engine/core/Preferences.h"

namespace Quillmark::Framework
{
bool ReadFlag(const std::string &aKey, bool aDefault)
{
    const std::string text = Engine::FromBase64(Engine::Preferences::GetText(aKey)).value_or("");
    return text == "True" || (text != "False" && aDefault);
}

void StoreFlag(const std::string &aKey, bool aValue)
{
    Engine::Preferences::SetText(aKey, Engine::ToBase64(aValue ? "True" : "False"));
}
}
