/*
 * Reads a JSON file of the device as text or as a new record, for C++ and for the game's scripts.
 * Both ways go through LoadJsonFile, so a missing or unreadable file gives nothing, while text
 * that doesn't fit the record throws. Scripts reach the two wrappers under the names of the
 * methods they stand for.
 */
#include "client/config/tables/JsonHelper.h"

#include "engine/core/ByteOrderMark.h"
#include "engine/core/Call.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"

#include <nlohmann/json.hpp>

using namespace Engine;

namespace Quillmark::Framework::Config
{
namespace
{
Value LoadForScripts(const std::string &aFilePath)
{
    const std::optional<std::string> text = JsonHelper::LoadJsonFile(aFilePath);
    return text ? Value(*text) : Value();
}

Value GetForScripts(const std::string &aFilePath, const Class &aType)
{
    // The record is made from Self, so a class without one is refused before the file is looked
    // for.
    if (!aType.Self) throw std::invalid_argument(std::string(aType.Name) + " is no type of records");
    const std::shared_ptr<void> record = JsonHelper::GetJsonDataImp(aFilePath, *aType.Self);
    return record ? Value(Boxed{record, &aType}) : Value();
}
}

static const auto description = Describe<JsonHelper>("Quillmark.Framework.Config.JsonHelper")
                                    .Method<&LoadForScripts>("LoadJsonFile")
                                    .Method<&GetForScripts>("GetJsonData")
                                    .Property<&JsonHelper::Instance>();

std::optional<std::string> JsonHelper::LoadJsonFile(const std::string &aFilePath)
{
    // With the error code, a path that can't even be looked up counts as missing instead of
    // throwing.
    std::error_code error;
    if (!std::filesystem::exists(aFilePath, error)) return {};
    try
    {
        std::string text(WithoutByteOrderMark(Files::ReadText(aFilePath)));
        // Only real line breaks go; an escaped one in a JSON string is a backslash and a letter,
        // and stays.
        std::erase_if(text, [](char aLetter) { return aLetter == '\n' || aLetter == '\r'; });
        return text;
    }
    catch (const std::exception &fault)
    {
        Console::Warn(fault.what());
        return {};
    }
}

std::shared_ptr<void> JsonHelper::GetJsonDataImp(const std::string &aFilePath, const Type &aType)
{
    const std::optional<std::string> text = LoadJsonFile(aFilePath);
    if (!text) return nullptr;
    const Space made(aType);
    const Value record = Value::From(aType, made.Get());
    const auto *held = record.If<Boxed>();
    if (!held) throw std::invalid_argument("only records can be read from " + aFilePath);
    try
    {
        // A file of nothing but line breaks is empty by now too.
        JsonReader::Lenient().Read(ParseJson(text->empty() ? "{}" : *text), aType, held->Data.get());
    }
    catch (const JsonError &error)
    {
        throw std::runtime_error(aFilePath + ": " + error.what());
    }
    return held->Data;
}
}
