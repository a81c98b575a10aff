#include "engine/core/Preferences.h"

#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/Files.h"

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
}

// Each line is a JSON array of key and value, so that of a damaged one all whole lines can still be read.
void Preferences::Open(const std::filesystem::path &aFile)
{
    file = aFile;
    values.clear();
    changed = false;
    if (!std::filesystem::exists(file)) return;

    const std::string text = Files::ReadText(file);
    size_t damaged = 0;
    for (size_t begin = 0, end; begin < text.size(); begin = end + 1)
    {
        end = std::min(text.find('\n', begin), text.size());
        const auto entry = nlohmann::json::parse(text.begin() + long(begin), text.begin() + long(end), nullptr, false);
        const bool fits = entry.is_array() && entry.size() == 2 && entry[0].is_string();
        if (fits && entry[1].is_number_integer())
            values[entry[0]] = entry[1].get<int32_t>();
        else if (fits && entry[1].is_number_float())
            values[entry[0]] = entry[1].get<float>();
        else if (fits && entry[1].is_string())
            values[entry[0]] = entry[1].get<std::string>();
        else
            ++damaged;
    }
    if (!damaged) return;

    const std::filesystem::path aside = file.string() + ".damaged";
    std::filesystem::copy_file(file, aside, std::filesystem::copy_options::overwrite_existing);
    Console::Warn(file.string() + ": " + std::to_string(damaged) +
                  " entries are damaged and were left out; the file as it was is " + aside.string());
    changed = true;
}

void Preferences::Save()
{
    if (!changed || file.empty()) return;
    std::string text;
    for (const auto &[key, value] : values)
    {
        auto entry = nlohmann::json::array({key});
        if (const auto *whole = value.If<int32_t>())
            entry.push_back(*whole);
        else if (const auto *number = value.If<float>())
            entry.push_back(*number);
        else
            entry.push_back(value.ToText());
        text += entry.dump(-1, ' ', false, nlohmann::json::error_handler_t::replace) + "\n";
    }
    try
    {
        Files::Write(file, text);
        changed = false;
    }
    catch (const std::exception &error)
    {
        Console::Error(std::string("preferences are not saved: ") + error.what());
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
