/*
 * Writes an XML index of the sound banks among the sources: their events with durations, and their
 * groups of switches and states with the choices. Each bank is read together with the files beside
 * it, then `Write` adds its node, asking `LengthOf` for the duration of each sound an event plays.
 * A bank that throws doesn't keep the others from being listed.
 */
#include "tools/pack/SoundIndex.h"

#include "engine/audio/SoundEngine.h"
#include "engine/core/Files.h"

#include <algorithm>
#include <cmath>
#include <pugixml.hpp>
#include <set>
#include <sstream>

using namespace Engine;
namespace fs = std::filesystem;

namespace
{
/// In seconds; infinite for what goes on until it is stopped.
struct Length
{
    double Min = 0, Max = 0;
};

Length LengthOf(const SoundBank &aBank, const std::string &aSound)
{
    const Sound &sound = aBank.Sounds.at(aSound);
    // The minimum begins at infinity, so the first length added replaces it.
    Length all{HUGE_VAL, 0};
    const auto add = [&](const Length &aOne) { all = {std::min(all.Min, aOne.Min), std::max(all.Max, aOne.Max)}; };
    if (sound.Loops) add({HUGE_VAL, HUGE_VAL});
    // A sound with choices may play any of them, so its range covers them all, however deeply they
    // are nested.
    for (const auto &choice : sound.Choices) add(LengthOf(aBank, choice.second));
    for (const std::string &file : sound.Files) add({aBank.File(file)->Seconds(), aBank.File(file)->Seconds()});
    // A higher pitch plays faster: 3 seconds at pitch 2 take 1.5. The lower bound keeps zero and
    // negative pitches out of the division, and infinite lengths stay infinite.
    const double pitch = std::max(double(sound.Pitch), 1e-3);
    return {all.Min / pitch, all.Max / pitch};
}

// Nodes are passed by value, but they are handles: what is added to one is in the document.
pugi::xml_node Add(pugi::xml_node aTo, const std::string &aKind, const std::string &aName)
{
    pugi::xml_node node = aTo.append_child(aKind.c_str());
    node.append_attribute("Id") = SoundEngine::NumberOf(aName);
    node.append_attribute("Name") = aName.c_str();
    return node;
}

void Write(const SoundBank &aBank, pugi::xml_node aTo)
{
    pugi::xml_node events = aTo.append_child("IncludedEvents");
    for (const auto &[name, event] : aBank.Events)
    {
        // The sounds of an event count as playing together, so both ends take the greater value: 1
        // to 2 and 0.5 to 3 seconds give 1 to 3.
        Length length; // of the longest sound
        for (const std::string &sound : event.Play)
        {
            const Length one = LengthOf(aBank, sound);
            length = {std::max(length.Min, one.Min), std::max(length.Max, one.Max)};
        }
        pugi::xml_node node = events.append_child("Event");
        node.append_attribute("Name") = name.c_str();
        node.append_attribute("DurationType") = std::isinf(length.Max) ? "Infinite" : "OneShot";
        // An endless event has no durations to tell.
        if (std::isinf(length.Max)) continue;
        node.append_attribute("DurationMin") = std::to_string(length.Min).c_str();
        node.append_attribute("DurationMax") = std::to_string(length.Max).c_str();
    }

    // Several sounds may use the same group. The map and the sets merge them, so each group and
    // choice comes once in a bank, in sorted order. A sound that names a state is listed by it,
    // even if it has a switch too.
    std::map<std::pair<std::string, std::string>, std::set<std::string>> groups; // by kind and name
    for (const auto &[name, sound] : aBank.Sounds)
        for (const auto &choice : sound.Choices)
            groups[sound.State.empty() ? std::pair("Switch", sound.Switch) : std::pair("State", sound.State)].insert(
                choice.first);
    for (const auto &[group, choices] : groups)
    {
        pugi::xml_node node = Add(aTo, group.first + "Group", group.second);
        for (const std::string &choice : choices) Add(node, group.first, choice);
    }
}
}

void MakeSoundIndex(const std::vector<Source> &aSources, const fs::path &aFile)
{
    pugi::xml_document index;
    pugi::xml_node banks = index.append_child("SoundBanksInfo").append_child("SoundBanks");
    for (const Source &source : aSources)
    {
        if (!source.Path.ends_with(".bank")) continue;
        try
        {
            const auto read = [&](const std::string &aName) { return Files::Read(source.File.parent_path() / aName); };
            const auto bank = SoundBank::Read(Files::ReadText(source.File), read);
            pugi::xml_node node = banks.append_child("SoundBank");
            // `audio/ui/click.bank` is listed as `ui/click`.
            const fs::path name = fs::path(source.Path).lexically_relative("audio").replace_extension();
            node.append_child("ShortName").text() = name.c_str();
            Write(*bank, node);
        }
        catch (const std::exception &)
        {
            // It has been told where the bank itself is packed.
        }
    }
    std::ostringstream text;
    index.save(text, "  ");
    Files::Write(aFile, text.str());
}
