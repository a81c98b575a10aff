#include "engine/audio/SoundBank.h"

#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/Task.h"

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
    if (aSound.Files.empty() == aSound.Choices.empty()) throw JsonError("a sound has either Files or Choices");
    if (!aSound.Choices.empty() && aSound.State.empty() == aSound.Switch.empty())
        throw JsonError("Choices are by either a State or a Switch");
    for (const auto &choice : aSound.Choices)
        ReadAt("Choices." + choice.first, [&] { CheckName(aBank, choice.second); });
}

/// Takes away sounds whose choices have all been taken away. What stays leads in a ring, and would never end.
void CheckEnds(const SoundBank &aBank)
{
    struct Step
    {
        size_t Open = 0; // choices that are still there
        std::vector<std::string_view> From;
    };
    std::map<std::string_view, Step> steps;
    std::vector<std::string_view> taken;
    for (const auto &[name, sound] : aBank.Sounds)
    {
        steps[name].Open = sound.Choices.size();
        if (sound.Choices.empty()) taken.push_back(name);
        for (const auto &choice : sound.Choices) steps[choice.second].From.push_back(name);
    }
    for (size_t i = 0; i < taken.size(); ++i)
        for (const std::string_view from : steps[taken[i]].From)
            if (--steps[from].Open == 0) taken.push_back(from);
    for (const auto &[name, step] : steps)
        if (step.Open > 0) throw JsonError("the choices lead in a ring", "Sounds." + std::string(name) + ".Choices");
}
}

std::shared_ptr<const SoundBank> SoundBank::Read(std::string_view aText, const Reader &aReadFile)
{
    const auto bank = ReadText(aText);
    bank->ReadFiles(aReadFile);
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
    for (const auto &[name, sound] : bank->Sounds)
    {
        ReadAt("Sounds." + name, [&, &one = sound] { Check(*bank, one); });
        for (const std::string &file : sound.Files) bank->Files[file];
    }
    CheckEnds(*bank);
    return bank;
}

void SoundBank::ReadFiles(const Reader &aReadFile)
{
    using Reading = Task<std::shared_ptr<const SoundFile>>;
    std::map<std::string_view, std::unique_ptr<Reading>> files; // side by side, for they take long to decode
    for (const auto &file : Files)
        files[file.first] =
            std::make_unique<Reading>([&aReadFile, &name = file.first] { return SoundFile::Read(aReadFile(name)); });
    for (const auto &[name, sound] : Sounds)
        for (const std::string &file : sound.Files)
            ReadAt("Sounds." + name, [&] { ReadAt(file, [&] { Files[file] = files.at(file)->Result(); }); });
}
}
