#include "client/config/AppConfig.h"

#include "client/core/EnvPath.h"
#include "client/core/StoredFlag.h"
#include "engine/coding/Base64.h"
#include "engine/core/Describe.h"
#include "engine/core/Maths.h"
#include "engine/core/Preferences.h"

#include <cmath>

using namespace Engine;
using Quillmark::Framework::Enviornment::EnvPathString;

namespace Quillmark::Framework::Config
{
using DeleteOne = void (*)(const std::string &);
using DeleteAll = void (*)();

static const auto description =
    Describe<AppConfig>("Quillmark.Framework.Config.AppConfig")
        .Members<&AppConfig::StartConf, &AppConfig::NetConf, &AppConfig::UtilsConf, &AppConfig::ViewConf,
                 &AppConfig::UIConf, &AppConfig::VersionConf, &AppConfig::AssetConf, &AppConfig::Refresh,
                 &AppConfig::PlayerSet, &AppConfig::PlayerGetInt, &AppConfig::PlayerGetFloat, &AppConfig::PlayerGetBool,
                 &AppConfig::PlayerGetString, &AppConfig::PlayerHasKey>()
        .Members<&AppConfig::Scramble, &AppConfig::UnscrambleAsInt, &AppConfig::UnscrambleAsFloat,
                 &AppConfig::UnscrambleAsBool, &AppConfig::UnscrambleAsString, &AppConfig::APP_CONFIG_PATH,
                 &AppConfig::VALUE_SEP>()
        .Members<DeleteOne(&AppConfig::PlayerDelete), DeleteAll(&AppConfig::PlayerDelete)>()
        .Defaults<&AppConfig::PlayerGetInt>({0})
        .Defaults<&AppConfig::PlayerGetFloat>({0.0f})
        .Defaults<&AppConfig::PlayerGetBool>({false})
        .Defaults<&AppConfig::PlayerGetString>({""})
        .Defaults<&AppConfig::UnscrambleAsInt>({0})
        .Defaults<&AppConfig::UnscrambleAsFloat>({0.0f})
        .Defaults<&AppConfig::UnscrambleAsBool>({false})
        .Property<&AppConfig::Instance>()
        .Constructor();

namespace
{
std::vector<std::string> Parts(const std::string &aText)
{
    std::vector<std::string> parts{""};
    for (const char letter : aText)
        if (letter == AppConfig::VALUE_SEP) parts.emplace_back();
        else parts.back() += letter;
    return parts;
}

Vector3 ToVector(const std::string &aText)
{
    const std::vector<std::string> parts = Parts(aText);
    if (parts.size() < 3) return {};
    return {Value(parts[0]).ToDouble(), Value(parts[1]).ToDouble(), Value(parts[2]).ToDouble()};
}
}

std::string AppConfig::Scramble(const Value &aValue)
{
    if (aValue.IsNone() || aValue.If<Boxed>() || aValue.If<Ref<Object>>())
        throw std::invalid_argument("only texts, numbers and booleans can be stored");
    return ToBase64(aValue.ToText());
}

std::string AppConfig::UnscrambleAsString(const std::string &aValue) { return FromBase64(aValue).value_or(""); }
int64_t AppConfig::UnscrambleAsInt(const std::string &aValue, int64_t aDefaultValue)
{
    const std::string text = UnscrambleAsString(aValue);
    const bool isWhole = text.find_first_not_of(" \t\r\n+-0123456789") == text.npos;
    if (isWhole) Value(text).To(TypeOf<int64_t>(), &aDefaultValue); // a number that is too large changes nothing
    return aDefaultValue;
}
float AppConfig::UnscrambleAsFloat(const std::string &aValue, float aDefaultValue)
{
    Value(UnscrambleAsString(aValue)).To(TypeOf<float>(), &aDefaultValue);
    return aDefaultValue;
}
bool AppConfig::UnscrambleAsBool(const std::string &aValue, bool aDefaultValue)
{
    return ToFlag(aValue, aDefaultValue);
}

void AppConfig::PlayerSet(const std::string &aKey, const Value &aValue)
{
    const auto *fraction = aValue.If<double>();
    Preferences::SetText(aKey, Scramble(fraction ? Value(std::trunc(*fraction)).ToInt64() : aValue));
}
int64_t AppConfig::PlayerGetInt(const std::string &aKey, int64_t aDefaultValue)
{
    return UnscrambleAsInt(Preferences::GetText(aKey), aDefaultValue);
}
float AppConfig::PlayerGetFloat(const std::string &aKey, float aDefaultValue)
{
    return UnscrambleAsFloat(Preferences::GetText(aKey), aDefaultValue);
}
bool AppConfig::PlayerGetBool(const std::string &aKey, bool aDefaultValue) { return ReadFlag(aKey, aDefaultValue); }
std::string AppConfig::PlayerGetString(const std::string &aKey, const std::string &aDefaultValue)
{
    return FromBase64(Preferences::GetText(aKey, "!")).value_or(aDefaultValue); // "!", no Base64, gives the default
}

bool AppConfig::PlayerHasKey(const std::string &aKey) { return Preferences::Has(aKey); }
void AppConfig::PlayerDelete(const std::string &aKey) { Preferences::Delete(aKey); }
void AppConfig::PlayerDelete() { Preferences::DeleteAll(); }

Value AppConfig::TypeConvert(const std::string &aStr, const Type &aType)
{
    if (aType.Kind == EKind::ENUM)
    {
        const Member *member = aType.Element->Find(aStr);
        return member ? member->Number : Value(aStr).ToInt64();
    }
    const auto give = [&](const auto &aValue) { return Value::From(aType, &aValue); };
    if (&aType == &TypeOf<Vector3>()) return give(ToVector(aStr));
    if (&aType == &TypeOf<Quaternion>()) return give(FromEuler(ToVector(aStr)));
    if (&aType == &TypeOf<bool>()) return Value(aStr).ToInt32() != 0;
    if (&aType == &TypeOf<std::vector<std::string>>()) return give(Parts(aStr));
    if (&aType == &TypeOf<EnvPathString>()) return give(EnvPathString(aStr));
    return {};
}

const Class *AppConfig::TypeLookup(const std::string &aName)
{
    if (aName == "EnvPath") return &ClassOf<Enviornment::EnvPath>();
    if (aName == "Log") return &ClassOf<Log>();
    return nullptr;
}
}
