#include "tools/pack/MadePart.h"

#include "engine/assets/BundleFiles.h"
#include "engine/assets/DataAsset.h"
#include "engine/audio/SoundBank.h"
#include "engine/coding/Digest.h"
#include "engine/coding/ZipWriter.h"
#include "engine/core/AsText.h"
#include "engine/core/Files.h"
#include "engine/core/Library.h"
#include "engine/core/LowerCase.h"
#include "engine/render/PictureFile.h"
#include "native/Native.h"
#include "tools/models/ModelMaker.h"
#include "tools/pack/Assemble.h"
#include "tools/pack/LuaSource.h"
#include "tools/pack/SoundIndex.h"
#include "tools/pack/Tables.h"

#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>
#include <set>

using namespace Engine;
namespace fs = std::filesystem;

namespace
{
/// With the hash between the last two dots.
std::string WithHash(const std::string &aPlace, const std::string &aHash)
{
    const size_t dot = aPlace.rfind('.');
    return aPlace.substr(0, dot) + "." + aHash + aPlace.substr(dot);
}

/// Sound events and movies that templates play. Items of lists go by the list's name.
void NotePlayed(const std::string &aName, const Json &aData, MadeAsset &aAsset)
{
    for (const auto &[name, value] : aData.items())
        if (value.is_structured()) NotePlayed(name, value, aAsset);
        else if (const std::string &key = aData.is_array() ? aName : name; value.is_string() && value != "")
        {
            const auto &text = value.get_ref<const std::string &>();
            const bool isSound = key.ends_with("udioEvent") || key.ends_with("AudioEvtArr");
            if (isSound || key == "videoPath") aAsset.Needs.push_back({text, isSound ? ENeed::SOUND : ENeed::PATH});
        }
}

/// What can be opened as a page or as a section has such a component on top, and another one if it is bound.
void NoteScreen(const Json &aData, MadeAsset &aAsset)
{
    if (!aData.is_object() || !aData.contains("components")) return;
    static const std::map<std::string_view, ENeed> kinds{{"Quillmark.UI.UIPageBase", ENeed::PAGE},
                                                         {"Quillmark.UI.UISectionBase", ENeed::SECTION},
                                                         {"Quillmark.Framework.UI.UIBindSource", ENeed::BOUND},
                                                         {"Quillmark.Framework.UI.UIBindEvent", ENeed::BOUND}};
    for (const Json &component : aData["components"])
    {
        const bool hasType = component.is_object() && component.contains("type") && component["type"].is_string();
        for (const Class *type = hasType ? Class::Named(component["type"].get_ref<const std::string &>()) : nullptr;
             type; type = type->Base)
            if (const auto kind = kinds.find(type->Name); kind != kinds.end()) aAsset.Serves.push_back(kind->second);
    }
}

void ReadBank(const Source &aSource, std::string_view aText, MadeAsset &aAsset, MadePart &aMade)
{
    const fs::path place = aSource.File.parent_path();
    const auto bank = SoundBank::ReadText(aText);
    for (const auto &file : bank->Files) aMade.CountOn(place / file.first);
    bank->ReadFile = [&](const std::string &aName) { return Files::Read(place / aName); }; // several at a time
    bank->CheckFiles();
    for (const auto &event : bank->Events) aAsset.Names.push_back(event.first);
    const fs::path folder = fs::path(aSource.Path).parent_path();
    for (const auto &file : bank->Files) aAsset.Needs.push_back({(folder / file.first).lexically_normal()});
}

/// Reads a file as the client does. The package has a template with all that it is made of.
MadeAsset Check(const Source &aSource, Bytes &aContent, const Source *aSettings, MadePart &aMade, Faults &aFaults)
{
    const std::string_view text = AsText(aContent);
    std::string whole;
    MadeAsset asset{aSource.Path, {}, {}, {}};
    const size_t before = aFaults.size();
    Bytes settings;
    try
    {
        if (aSource.Path.ends_with(".lua.txt"))
        {
            const std::string fault = FaultInLua(text);
            if (fault.empty())
                for (const std::string &doubt : NoteNeeds(text, asset))
                    aMade.Doubts.push_back(aSource.File.string() + doubt);
            else aFaults.push_back(aSource.File.string() + fault);
        }
        else if (aSource.Path.ends_with(".bank")) ReadBank(aSource, text, asset, aMade);
        else if (IsData(aSource.Path))
        {
            const Json data = ParseJson(text);
            if (IsTemplate(aSource.Path))
            {
                const Assembled made(aSource);
                NoteScreen(made.Data(), asset);
                for (const fs::path &file : made.Others()) aMade.CountOn(file);
                whole = made.Data().dump();
            }
            asset.References = ReferencesIn(data);
            if (data.is_structured()) NotePlayed("", data, asset);
        }
        else
        {
            if (aSettings) settings = Files::Read(aSettings->File);
            AssetDraft draft = AssetKind::Read({aSource.Path, aContent, settings});
            if (draft.Rest) draft.Rest(true);
            asset.Names = std::move(draft.Names);
            asset.References = std::move(draft.References);
        }
        const std::set once(asset.References.begin(), asset.References.end());
        asset.References.assign(once.begin(), once.end());
    }
    catch (const JsonError &error)
    {
        aFaults.push_back(Tell(aSource.File, text, error));
    }
    catch (const SettingsError &error)
    {
        aFaults.push_back(Tell(aSettings->File, AsText(settings), error.Inside));
    }
    catch (const std::exception &error)
    {
        aFaults.push_back(aSource.File.string() + ": " + error.what());
    }
    if (aFaults.size() > before)
    {
        asset.Names = {ANYTHING};
        asset.Serves = {ENeed::PAGE, ENeed::SECTION};
    }
    if (!whole.empty()) aContent.assign(whole.begin(), whole.end());
    return asset;
}

Bytes Enciphered(const Bytes &aClear)
{
    static const Entry<decltype(Encrypt_File)> encipher{"native", "Encrypt_File"};
    Bytes result(aClear.size() + 16);
    if (encipher(aClear.data(), int64_t(aClear.size()), result.data()) < 0)
        throw std::runtime_error("a bundle can't be enciphered");
    return result;
}

/// Those of a bundle, as the client reads them.
struct Models
{
    std::map<std::string, Bytes> Files; // by path
    std::set<fs::path> Data;            // what is in them already
};

Models MakeModels(const Part &aPart, Faults &aFaults)
{
    Models models;
    for (const Source &source : aPart.Sources)
    {
        if (!IsModel(source.Path)) continue;
        try
        {
            MadeModel made = MakeModel(source.File, fs::path(source.Path).parent_path());
            models.Files[source.Path] = std::move(made.File);
            models.Data.merge(made.Data);
        }
        catch (const std::exception &error)
        {
            aFaults.push_back(source.File.string() + ": " + error.what());
        }
    }
    return models;
}

void MakeBundle(const Part &aPart, const fs::path &aFolder, MadePart &aMade, Faults &aFaults)
{
    ZipWriter archive;
    const size_t before = aFaults.size();
    const auto find = [&](const std::string &aPath)
    {
        const auto found = std::ranges::lower_bound(aPart.Sources, aPath, {}, &Source::Path);
        return found != aPart.Sources.end() && found->Path == aPath ? &*found : nullptr;
    };
    const Models models = MakeModels(aPart, aFaults);
    for (const fs::path &file : models.Data) aMade.CountOn(file);
    for (const Source &source : aPart.Sources)
    {
        if (models.Data.contains(source.File)) continue;
        const auto model = models.Files.find(source.Path);
        if (model == models.Files.end() && IsModel(source.Path))
        {
            aMade.Assets.push_back({source.Path, {}, {ANYTHING}, {}});
            continue;
        }
        Bytes content = model == models.Files.end() ? Files::Read(source.File) : model->second;
        if (source.Path.ends_with(BundleFiles::SETTINGS)) // read with what it belongs to
        {
            archive.Add(source.Path, content);
            const std::string owner = source.Path.substr(0, source.Path.size() - BundleFiles::SETTINGS.size());
            if (!find(owner))
                aFaults.push_back(source.File.string() + ": there is no " + fs::path(owner).filename().string());
            continue;
        }
        const Source *settings = find(source.Path + std::string(BundleFiles::SETTINGS));
        aMade.Assets.push_back(Check(source, content, settings, aMade, aFaults));
        if (aFaults.size() > before) continue;
        if (ToLower(source.Path).ends_with(".png")) archive.AddSmallest(source.Path, PictureFile::Unpacked(content));
        else archive.Add(source.Path, content);
    }
    if (aFaults.size() > before) return;
    const Bytes bundle = Enciphered(archive.Finish());
    aMade.File =
        aPart.Kind == Part::EKind::RESOURCES ? aPart.Place : WithHash(aPart.Place, Digest::Of("MD5", AsText(bundle)));
    aMade.Size = int64_t(bundle.size());
    Files::Write(aFolder / aMade.File, bundle);
}

/// Gives a file that was made its name.
void Take(const Part &aPart, const fs::path &aFolder, MadePart &aMade)
{
    const fs::path draft = aFolder / aPart.Place;
    if (!fs::exists(draft)) return;
    const std::string content = Files::ReadText(draft);
    aMade.Size = int64_t(content.size());
    aMade.File = WithHash(aPart.Place, Digest::Of("MD5", content));
    fs::rename(draft, aFolder / aMade.File);
}

/// Copies a file piece by piece, for it may be larger than the memory.
void Copy(const Part &aPart, const fs::path &aFolder, MadePart &aMade)
{
    const fs::path draft = aFolder / aPart.Place;
    Digest digest("MD5");
    const auto copy = [&](const Files::Pieces &aWrite)
    {
        Files::Read(aPart.Sources.front().File,
                    [&](std::string_view aPiece)
                    {
                        digest.Add(aPiece);
                        aMade.Size += int64_t(aPiece.size());
                        aWrite(aPiece);
                    });
    };
    Files::Write(draft, copy);
    aMade.File = aPart.Kind == Part::EKind::LISTED ? WithHash(aPart.Place, digest.ToText()) : aPart.Place;
    fs::rename(draft, aFolder / aMade.File);
}
}

const Source &SourceOf(const Part &aPart, const MadeAsset &aAsset)
{
    return *std::ranges::find(aPart.Sources, aAsset.Path, &Source::Path);
}

std::string Tell(const fs::path &aFile, std::string_view aText, const JsonError &aError)
{
    std::string place = aError.Place();
    int line = 0;
    const bool isLine = std::sscanf(place.c_str(), "line %d", &line) == 1; // of shaders, and of syntax errors
    if (!isLine) line = FindLine(aText, place);
    // The line tells the object and its component.
    for (const char *list : {"children[", "components["})
        if (const size_t last = place.rfind(list); last != place.npos)
            if (const size_t field = place.find("].", last); field != place.npos) place.erase(0, field + 2);
    return aFile.string() + ":" + std::to_string(line) + ": " + (isLine || place.empty() ? "" : place + ": ") +
           aError.Reason();
}

MadePart Make(const Part &aPart, const fs::path &aFolder, Faults &aFaults)
{
    MadePart made;
    made.Fingerprint = aPart.Fingerprint();
    const bool isBundle = aPart.Kind == Part::EKind::BUNDLE || aPart.Kind == Part::EKind::RESOURCES;
    if (isBundle) MakeBundle(aPart, aFolder, made, aFaults);
    else if (aPart.Place == TABLES)
    {
        made.Assets = MakeTables(aPart.Sources, aFolder / aPart.Place, aFaults);
        Take(aPart, aFolder, made);
    }
    else if (aPart.Place == SOUND_INDEX && aPart.Sources.front().Path != SOUND_INDEX)
    {
        MakeSoundIndex(aPart.Sources, aFolder / aPart.Place);
        Take(aPart, aFolder, made);
    }
    else Copy(aPart, aFolder, made);
    if (aPart.Place.ends_with(".bank"))
    {
        const Source &source = aPart.Sources.front();
        Bytes content = Files::Read(source.File);
        made.Assets.push_back(Check(source, content, nullptr, made, aFaults));
    }
    return made;
}
