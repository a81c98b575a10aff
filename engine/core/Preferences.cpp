/*
 * Answers reads from values, a copy of the file in memory, and notes each real change twice: in
 * values, so that the next read sees it, and in changes, which EndFrame or Save hands to the
 * PreferencesFile and leaves empty. Open has to come first, as it replaces the one and clears the
 * other. In changes, an empty Value stands for a deleted key.
 */
#include "engine/core/Preferences.h"

#include "engine/core/Describe.h"
#include "engine/core/PreferencesFile.h"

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
PreferencesFile file;
std::filesystem::path opened;
PreferencesFile::Values values, changes; // the latter since the frame began

template <class T>
T Get(const std::string &aKey, T aDefault)
{
    const auto found = values.find(aKey);
    const bool isText = found != values.end() && found->second.If<std::string>();
    // Text and number never stand in for each other: with the text 12 stored, isText is true but
    // GetInt's T is no string, so the default is returned. Otherwise the result is written over
    // aDefault.
    if (found != values.end() && isText == std::is_same_v<T, std::string>) found->second.To(TypeOf<T>(), &aDefault);
    return aDefault;
}

void Set(const std::string &aKey, Value aValue)
{
    Value &value = values[aKey];
    // Setting what is already there records no change, so doing it in each frame causes no
    // writing.
    if (value == aValue) return;
    value = aValue;
    changes[aKey] = std::move(aValue);
}
}

void Preferences::Open(const std::filesystem::path &aFile)
{
    changes.clear();
    opened = aFile;
    values = file.Open(aFile);
}

bool Preferences::Owns(const std::filesystem::path &aFile) { return aFile == opened; }

void Preferences::EndFrame() { file.Keep(std::exchange(changes, {})); }

bool Preferences::Save() { return file.Save(std::exchange(changes, {})); }

int32_t Preferences::GetInt(const std::string &aKey, int32_t aDefault) { return Get(aKey, aDefault); }
float Preferences::GetFloat(const std::string &aKey, float aDefault) { return Get(aKey, aDefault); }
std::string Preferences::GetText(const std::string &aKey, const std::string &aDefault) { return Get(aKey, aDefault); }

void Preferences::SetInt(const std::string &aKey, int32_t aValue) { Set(aKey, aValue); }
void Preferences::SetFloat(const std::string &aKey, float aValue) { Set(aKey, aValue); }
void Preferences::SetText(const std::string &aKey, const std::string &aValue) { Set(aKey, aValue); }

bool Preferences::Has(const std::string &aKey) { return values.contains(aKey); }

void Preferences::Delete(const std::string &aKey)
{
    // A key that isn't there records no change; one set earlier in the same frame has its change
    // replaced by the deletion.
    if (values.erase(aKey)) changes[aKey] = {};
}

void Preferences::DeleteAll()
{
    for (const auto &[key, value] : std::exchange(values, {})) changes[key] = {};
}
}
