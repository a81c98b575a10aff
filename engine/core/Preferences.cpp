#include "engine/core/Preferences.h"

#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/Files.h"

#include <cmath>
#include <nlohmann/json.hpp>

namespace Engine
{
static const auto description =
    Describe<Preferences>("Engine.Preferences")
        .Members<&Preferences::GetInt, &Preferences::GetFloat, &Preferences::GetText, &Preferences::SetInt,
                 &Preferences::SetFloat, &Preferences::SetText, &Preferences::Has, &Preferences::Delete,
                 &Preferences::DeleteAll, &Preferences::Save>()
        .Defaults<&Preferences::GetInt>({0})
        .Defaults<&Preferences::GetFloat>({0.0f})
        .Defaults<&Preferences::GetText>({""});

namespace
{
/// With numbers as precise as ours: 0.1 is written so, and read back as the same.
using Json = nlohmann::basic_json<std::map, std::vector, std::string, bool, int64_t, uint64_t, float>;

std::filesystem::path file;
std::map<std::string, Value> values;
bool changed = false;

template <class T>
T Get(const std::string &aKey, const T &aDefault)
{
    auto found = values.find(aKey);
    const T *value = found == values.end() ? nullptr : found->second.If<T>();
    return value ? *value : aDefault;
}

void Set(const std::string &aKey, Value aValue)
{
    Value &value = values[aKey];
    if (value == aValue) return;
    value = std::move(aValue);
    changed = true;
}

// JSON has texts in UTF-8 and finite numbers only. Any other text is {"bytes": "..."} with a character for each byte,
// any other number {"number": "inf"}.

bool IsUtf8(const std::string &aText)
{
    try
    {
        return !Json(aText).dump().empty();
    }
    catch (const Json::type_error &)
    {
        return false;
    }
}

Json ToJson(const Value &aValue)
{
    if (const auto *whole = aValue.If<int32_t>()) return *whole;
    if (const auto *number = aValue.If<float>())
        return std::isfinite(*number) ? Json(*number) : Json{{"number", aValue.ToText()}};
    const std::string text = aValue.ToText();
    if (IsUtf8(text)) return text;
    std::string characters;
    for (const uint8_t byte : text)
        if (byte < 0x80) characters += char(byte);
        else characters.append({char(0xC0 | byte >> 6), char(0x80 | (byte & 0x3F))});
    return {{"bytes", characters}};
}

/// None if it is nothing that `ToJson` writes.
Value FromJson(const Json &aJson)
{
    if (aJson.is_number_integer() && std::in_range<int32_t>(aJson.get<int64_t>())) return aJson.get<int32_t>();
    if (aJson.is_number_float()) return aJson.get<float>();
    if (aJson.is_string()) return aJson.get<std::string>();
    if (!aJson.is_object() || aJson.size() != 1 || !aJson.front().is_string()) return {};

    const auto text = aJson.front().get<std::string>();
    if (float number; aJson.contains("number"))
        return Value(text).To(TypeOf<float>(), &number) ? Value(number) : Value();
    if (!aJson.contains("bytes")) return {};
    std::string bytes;
    for (size_t i = 0; i < text.size(); ++i)
    {
        const uint8_t first = uint8_t(text[i]);
        if (first > 0xC3) return {};
        bytes += first < 0x80 ? text[i] : char(first << 6 | (text[++i] & 0x3F));
    }
    return bytes;
}

/// Each line is a list of key and value, so that of a damaged file all whole lines can still be read.
void Load()
{
    const std::string text = Files::ReadText(file);
    size_t line = 0, damaged = 0, firstDamaged = 0;
    for (size_t begin = 0, end; begin < text.size(); begin = end + 1)
    {
        end = std::min(text.find('\n', begin), text.size());
        ++line;
        const auto entry = Json::parse(text.begin() + long(begin), text.begin() + long(end), nullptr, false);
        const bool isPair = entry.is_array() && entry.size() == 2;
        const Value key = isPair ? FromJson(entry[0]) : Value(), value = isPair ? FromJson(entry[1]) : Value();
        if (key.If<std::string>() && !value.IsNone()) values[*key.If<std::string>()] = value;
        else if (!damaged++) firstDamaged = line;
    }
    if (!damaged) return;

    const std::filesystem::path aside = file.string() + ".damaged";
    std::filesystem::copy_file(file, aside, std::filesystem::copy_options::overwrite_existing);
    Console::Warn(file.string() + ": " + std::to_string(damaged) + " of its lines are damaged, line " +
                  std::to_string(firstDamaged) + " first, and were left out; the file as it was is " + aside.string());
    changed = true;
}
}

void Preferences::Open(const std::filesystem::path &aFile)
{
    file = aFile;
    values.clear();
    changed = false;
    try
    {
        if (std::filesystem::exists(file)) Load();
    }
    catch (const std::filesystem::filesystem_error &error)
    {
        Console::Error(std::string("preferences can't be read, so none will be saved: ") + error.what());
        file.clear();
    }
}

bool Preferences::Save()
{
    std::error_code ignored;
    const bool isStored = values.empty() || std::filesystem::exists(file, ignored);
    if (file.empty()) return false; // which `Open` has reported
    if (!changed && isStored) return true;
    std::string text;
    for (const auto &[key, value] : values) text += Json::array({ToJson(key), ToJson(value)}).dump() + "\n";
    try
    {
        Files::Write(file, text);
        changed = false;
        return true;
    }
    catch (const std::filesystem::filesystem_error &error)
    {
        Console::Error(std::string("preferences are not saved: ") + error.what());
        return false;
    }
}

int32_t Preferences::GetInt(const std::string &aKey, int32_t aDefault) { return Get(aKey, aDefault); }
float Preferences::GetFloat(const std::string &aKey, float aDefault) { return Get(aKey, aDefault); }
std::string Preferences::GetText(const std::string &aKey, const std::string &aDefault) { return Get(aKey, aDefault); }

void Preferences::SetInt(const std::string &aKey, int32_t aValue) { Set(aKey, aValue); }
void Preferences::SetFloat(const std::string &aKey, float aValue) { Set(aKey, aValue); }
void Preferences::SetText(const std::string &aKey, const std::string &aValue) { Set(aKey, aValue); }

bool Preferences::Has(const std::string &aKey) { return values.contains(aKey); }

void Preferences::Delete(const std::string &aKey) { changed |= values.erase(aKey) > 0; }

void Preferences::DeleteAll()
{
    changed |= !values.empty();
    values.clear();
}
}
