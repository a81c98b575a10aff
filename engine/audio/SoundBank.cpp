/*
 * Turns a bank's text into checked sounds, and reads the files that they name, each in a task of
 * its own. ReadText refuses unknown names, contradictions and rings, and enters each file in Files
 * without a task. Begin makes that task when the file is first asked for; BeginAll, ReadOn,
 * CheckFiles and File all go through it. Read does everything and waits, while whoever calls
 * ReadText alone has to set ReadFile before a file is begun.
 */
#include "engine/audio/SoundBank.h"

#include "engine/core/Describe.h"
#include "engine/core/Json.h"

#include <algorithm>
#include <filesystem>
#include <nlohmann/json.hpp>

namespace Engine
{
static const auto parameterDescription =
    Describe<SoundParameter>("Engine.SoundParameter")
        .Members<&SoundParameter::Name, &SoundParameter::Volume, &SoundParameter::Pitch>();
static const auto soundDescription =
    Describe<Sound>("Engine.Sound")
        .Members<&Sound::Files, &Sound::State, &Sound::Switch, &Sound::Choices, &Sound::Volume, &Sound::Pitch,
                 &Sound::Loops, &Sound::IsMusic, &Sound::Limit, &Sound::FadeIn, &Sound::FadeOut, &Sound::Near,
                 &Sound::Far, &Sound::Parameters, &Sound::Glide, &Sound::Tempo, &Sound::Bar, &Sound::Markers>();
static const auto eventDescription =
    Describe<SoundEvent>("Engine.SoundEvent").Members<&SoundEvent::Play, &SoundEvent::Stop>();
static const auto bankDescription =
    Describe<SoundBank>("Engine.SoundBank").Members<&SoundBank::Events, &SoundBank::Sounds>();

namespace
{
void CheckName(const SoundBank &aBank, const std::string &aName)
{
    if (!aBank.Sounds.contains(aName)) throw JsonError("the bank has no sound \"" + aName + '"');
}

void Check(const SoundBank &aBank, const Sound &aSound)
{
    // Equal means both or neither, and each of these is an error; the next check works likewise.
    if (aSound.Files.empty() == aSound.Choices.empty()) throw JsonError("a sound has either Files or Choices");
    if (!aSound.Choices.empty() && aSound.State.empty() == aSound.Switch.empty())
        throw JsonError("Choices are by either a State or a Switch");
    for (const auto &choice : aSound.Choices)
        ReadAt("Choices." + choice.first, [&] { CheckName(aBank, choice.second); });
}

/// A ring of choices would never end.
void CheckEnds(const SoundBank &aBank, const Sound &aSound, int aDepth = 0)
{
    constexpr int MOST = 8; // choices within others: nobody needs more
    // The sound itself has depth 0, so one that chooses itself is caught at depth 9.
    if (aDepth > MOST) throw JsonError("the choices lead in a ring, or too deep");
    for (const auto &choice : aSound.Choices) CheckEnds(aBank, aBank.Sounds.at(choice.second), aDepth + 1);
}
}

std::shared_ptr<const SoundBank> SoundBank::Read(std::string_view aText, const Reader &aReadFile)
{
    auto bank = ReadText(aText);
    bank->ReadFile = aReadFile;
    bank->CheckFiles();
    return bank;
}

std::shared_ptr<SoundBank> SoundBank::ReadText(std::string_view aText)
{
    const JsonReader reader([](const std::string &aName, const Class &) -> Object *
                            { throw JsonError("a bank refers to no assets such as " + aName); });
    auto bank = std::make_shared<SoundBank>();
    reader.Read(ParseJson(aText), TypeOf<SoundBank>(), bank.get());

    for (const auto &event : bank->Events)
        ReadAt("Events." + event.first,
               [&]
               {
                   for (const auto *sounds : {&event.second.Play, &event.second.Stop})
                       for (const std::string &sound : *sounds) CheckName(*bank, sound);
               });
    for (auto &[name, sound] : bank->Sounds)
    {
        ReadAt("Sounds." + name, [&, &one = sound] { Check(*bank, one); });
        for (std::string &file : sound.Files)
        {
            // "./click.ogg" becomes "click.ogg". That is written back into the sound, because
            // Begin looks files up by this name.
            file = std::filesystem::path(file).lexically_normal(); // each is read once, whatever a bank calls it
            bank->Files[file];
        }
    }
    // A round of its own, because CheckEnds follows names with at(): all of them must have passed
    // CheckName before.
    for (const auto &[name, sound] : bank->Sounds)
        ReadAt("Sounds." + name, [&, &one = sound] { CheckEnds(*bank, one); });
    return bank;
}

SoundBank::Reading &SoundBank::Begin(const std::string &aFile) const
{
    std::shared_ptr<Reading> &reading = Files.at(aFile);
    // The task holds a plain pointer to this bank, which therefore has to stay in place while the
    // task runs.
    if (!reading) reading = std::make_shared<Reading>([this, aFile] { return SoundFile::Read(ReadFile(aFile)); });
    return *reading;
}

void SoundBank::BeginAll() const
{
    for (const auto &file : Files) Begin(file.first);
}

bool SoundBank::ReadOn() const
{
    // If the first file is read and the second isn't, the second is begun and the third left
    // alone, since all_of ends at the first false.
    return std::ranges::all_of(Files, [this](const auto &aFile) { return Begin(aFile.first).IsDone(); });
}

void SoundBank::CheckFiles() const
{
    BeginAll(); // side by side, for they take long to decode
    for (const auto &[name, sound] : Sounds)
        for (const std::string &file : sound.Files)
            ReadAt("Sounds." + name, [&] { ReadAt(file, [&] { Begin(file).Result(); }); });
}

std::shared_ptr<const SoundFile> SoundBank::File(const std::string &aName) const
{
    try
    {
        // Begins the file if nothing has done so yet, so a first call can hold the caller up until
        // it is decoded.
        return Begin(aName).Result();
    }
    catch (const std::exception &)
    {
        return nullptr; // whoever checks the files tells why
    }
}
}
