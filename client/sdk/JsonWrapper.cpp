/*
 * Writes values as JSON and reads them back, by a description of their type that is known only at
 * run time. Writing catches what goes wrong, logs it and returns an empty text; reading lets
 * exceptions through to the caller. The untyped pointers must point to an object of just the type
 * passed along.
 */
#include "client/sdk/JsonWrapper.h"

#include "client/core/Log.h"
#include "engine/core/Call.h"
#include "engine/core/Console.h"
#include "engine/core/JsonWriter.h"

#include <nlohmann/json.hpp>

using namespace Engine;
using Quillmark::Framework::Log;

namespace
{
std::string Report(const std::exception &aError, const std::string &aValue)
{
    Log::Fatal(std::string("Error Message:\n") + aError.what());
    Log::Fatal("Error StackTrace:\n" + Console::StackTrace());
    Log::Fatal("object value:\n" + aValue);
    return {};
}
}

std::string JsonWrapper::Serialize(const Type &aType, const void *aValue)
{
    try
    {
        return JsonWriter().Write(aType, aValue).dump();
    }
    catch (const std::exception &error)
    {
        return Report(error, Value::From(aType, aValue).ToText());
    }
}

std::string JsonWrapper::SerializeObject(const Json &aValue)
{
    try
    {
        return aValue.dump();
    }
    catch (const std::exception &error)
    {
        // A plain `dump` throws on text that isn't UTF-8, and would do so again here; replacing
        // bad bytes lets the value be logged.
        return Report(error, aValue.dump(-1, ' ', false, Json::error_handler_t::replace));
    }
}

void JsonWrapper::Deserialize(std::string_view aValue, const Type &aType, void *aObject)
{
    JsonReader::Lenient().Read(ParseJson(aValue), aType, aObject);
}

template <>
Json JsonWrapper::DeserializeObject<Json>(std::string_view aValue)
{
    return ParseJson(aValue);
}

Value JsonWrapper::DeserializeObject(std::string_view aValue, const Class &aType)
{
    // Has to come first, as `Self` is dereferenced below.
    if (!aType.Self || aType.IsObject) throw JsonError("no " + std::string(aType.Label()) + " can be made from JSON");
    const Space object(*aType.Self);
    Deserialize(aValue, *aType.Self, object.Get());
    return Value::From(*aType.Self, object.Get());
}
