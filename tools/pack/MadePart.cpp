#include "tools/pack/MadePart.h"

#include "client/util/Encrypt.h"
#include "engine/assets/BundleFiles.h"
#include "engine/coding/Digest.h"
#include "engine/coding/ZipWriter.h"
#include "engine/core/Files.h"
#include "engine/core/Library.h"
#include "native/Native.h"

#include <algorithm>
#include <lua.hpp>
#include <set>

using namespace Engine;
namespace fs = std::filesystem;

namespace
{
std::string_view TextOf(const Bytes &aBytes) { return {reinterpret_cast<const char *>(aBytes.data()), aBytes.size()}; }

/// With the hash between the last two dots.
std::string WithHash(const std::string &aPlace, const std::string &aHash)
{
    const size_t dot = aPlace.rfind('.');
    return aPlace.substr(0, dot) + "." + aHash + aPlace.substr(dot);
}

/// What is wrong with a script and where, to stand behind the file's name; or nothing.
std::string FaultInLua(const Bytes &aSource)
{
    const std::unique_ptr<lua_State, void (*)(lua_State *)> state(luaL_newstate(), lua_close);
    const std::string_view text = TextOf(aSource);
    return luaL_loadbuffer(state.get(), text.data(), text.size(), "=") == LUA_OK ? "" : lua_tostring(state.get(), -1);
}

/// Reads an asset as the client does.
MadeAsset Check(const Source &aSource, const Bytes &aContent, const Bytes &aSettings, Faults &aFaults)
{
    MadeAsset asset{aSource.Path, {}, {}, {}};
    try
    {
        if (aSource.Path.ends_with(".lua.txt"))
        {
            if (const std::string fault = FaultInLua(aContent); !fault.empty())
                aFaults.push_back(aSource.File.string() + fault);
            return asset;
        }
        const AssetDraft draft = AssetKind::Read({aSource.Path, aContent, aSettings});
        const std::set once(draft.References.begin(), draft.References.end());
        asset.Names = draft.Names;
        asset.References.assign(once.begin(), once.end());
    }
    catch (const std::exception &error)
    {
        aFaults.push_back(aSource.File.string() + ": " + error.what());
    }
    const std::string_view text = TextOf(aContent);
    for (const std::string &reference : asset.References)
    {
        const size_t place = std::min(text.find(reference), text.size());
        asset.Lines.push_back(1 + int32_t(std::count(text.begin(), text.begin() + long(place), '\n')));
    }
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

void MakeBundle(const Part &aPart, const fs::path &aFolder, MadePart &aMade, Faults &aFaults)
{
    ZipWriter archive;
    const size_t before = aFaults.size();
    const auto find = [&](const std::string &aPath)
    {
        const auto found = std::ranges::lower_bound(aPart.Sources, aPath, {}, &Source::Path);
        return found != aPart.Sources.end() && found->Path == aPath ? &*found : nullptr;
    };
    for (const Source &source : aPart.Sources)
    {
        const Bytes content = Files::Read(source.File);
        archive.Add(source.Path, content);
        if (source.Path.ends_with(BundleFiles::SETTINGS)) // read with what it belongs to
        {
            const std::string owner = source.Path.substr(0, source.Path.size() - BundleFiles::SETTINGS.size());
            if (!find(owner))
                aFaults.push_back(source.File.string() + ": there is no " + fs::path(owner).filename().string());
            continue;
        }
        const Source *settings = find(source.Path + std::string(BundleFiles::SETTINGS));
        aMade.Assets.push_back(Check(source, content, settings ? Files::Read(settings->File) : Bytes(), aFaults));
    }
    if (aFaults.size() > before) return;
    const Bytes bundle = Enciphered(archive.Finish());
    aMade.File =
        aPart.Kind == Part::EKind::RESOURCES ? aPart.Place : WithHash(aPart.Place, Digest::Of("MD5", TextOf(bundle)));
    aMade.Size = int64_t(bundle.size());
    Files::Write(aFolder / aMade.File, bundle);
}

/// However large it is.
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

MadePart Make(const Part &aPart, const fs::path &aFolder, Faults &aFaults)
{
    MadePart made{.Fingerprint = aPart.Fingerprint(), .File = {}, .Size = 0, .Assets = {}};
    const bool isBundle = aPart.Kind == Part::EKind::BUNDLE || aPart.Kind == Part::EKind::RESOURCES;
    if (isBundle) MakeBundle(aPart, aFolder, made, aFaults);
    else Copy(aPart, aFolder, made);
    return made;
}
