/*
 * Copies the bundles and other listed files of a package into one flat folder and adds the asset
 * list under a name made from its MD5 sum. The package, the place of the folder and the cipher key
 * are checked before anything is written. The doubts come after the copying, because they read the
 * published scripts and the lists in the folder. Last, the files that only the app itself brings
 * are compared with the note of the publication before, and the note is replaced.
 */
#include "tools/pack/Publish.h"

#include "client/assets/list/AssetList.h"
#include "client/assets/list/PackageFiles.h"
#include "client/ciphers/Encrypt.h"
#include "engine/coding/Digest.h"
#include "engine/coding/ZipReader.h"
#include "engine/core/Files.h"
#include "tools/pack/LuaSource.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <fstream>

using namespace Engine;
using namespace Quillmark::AssetManager::ResourceProvider;
namespace fs = std::filesystem;

namespace
{
// Both paths get a closing slash, so `/out/pack2` isn't taken to be in `/out/pack`, while a folder
// is within itself. `weakly_canonical` follows links and also accepts a folder that doesn't exist
// yet.
bool IsWithin(const fs::path &aFolder, const fs::path &aOther)
{
    const std::string folder = fs::weakly_canonical(aFolder) / "", other = fs::weakly_canonical(aOther) / "";
    return folder.starts_with(other);
}

/// A version's list that the folder has already.
struct Earlier
{
    fs::path List;
    std::string Version;
};

std::vector<Earlier> FindEarlier(const fs::path &aFolder)
{
    std::vector<Earlier> lists;
    if (!fs::exists(aFolder)) return lists;
    for (const auto &entry : fs::directory_iterator(aFolder))
    {
        if (!entry.path().filename().string().starts_with("AssetList.")) continue;
        std::string version;
        // The version is the first line of a list.
        std::getline(std::ifstream(entry.path()), version);
        lists.push_back({entry.path(), version});
    }
    return lists;
}

/// Clients have the key that came with their app, and read all later versions with it.
void CheckKey(const fs::path &aFolder)
{
    const auto numbers = [](const Earlier &aList)
    {
        // Compared as numbers, so 1.9.0 comes before 1.10.0, which text would put the other way
        // round. What can't be read stays 0.
        std::array<int, 3> parts{};
        std::sscanf(aList.Version.c_str(), "%d.%d.%d", &parts[0], &parts[1], &parts[2]);
        return parts;
    };
    const std::vector<Earlier> lists = FindEarlier(aFolder);
    // The lowest version stands for the app that clients began with. A folder without lists has no
    // clients to lose, so any key will do.
    const auto first = std::ranges::min_element(lists, {}, numbers);
    if (first == lists.end()) return;
    BundleFileMap bundles;
    ResFileMap others;
    ExtraInfoMap extra;
    AssetListParser::ParseAssetList(Files::ReadText(first->List), bundles, others, extra);

    constexpr std::string_view ARCHIVE = "PK";
    constexpr size_t HEADER = 16;
    for (const auto &[name, info] : bundles)
    {
        // 18 bytes are enough for a test: 16 that deciphering takes away and the two letters with
        // which a zip archive begins. Bundles that are missing or shorter say nothing about the
        // key, and the next one is tried.
        std::array<uint8_t, HEADER + ARCHIVE.size()> begin{};
        if (!fs::exists(aFolder / name) || fs::file_size(aFolder / name) < begin.size()) continue;
        Files::Read(aFolder / name, 0, begin);
        // Deciphers in place and gives the length that is left. If it isn't 2, this bundle can't
        // decide the matter either.
        if (Encrypt::DecodingNoCopy(begin.data(), int32_t(begin.size())) != int32_t(ARCHIVE.size())) continue;
        // The first bundle that can be judged decides: the right letters end the check, others
        // mean another key.
        if (std::equal(ARCHIVE.begin(), ARCHIVE.end(), begin.begin())) return;
        throw std::runtime_error("cipher.key is not that of version " + first->Version + " in " + aFolder.string() +
                                 ": clients that have it could not start any more. Put the old key back, or publish "
                                 "into another folder for a new app");
    }
}

/// An enciphered archive of the package.
struct Archive
{
    explicit Archive(const fs::path &aFile)
        : Content(Files::Read(aFile)), Zip(uint64_t(Encrypt::DecodingNoCopy(Content.data(), int32_t(Content.size()))),
                                           [this](uint64_t aOffset, std::span<uint8_t> aTarget)
                                           { std::copy_n(&Content[size_t(aOffset)], aTarget.size(), aTarget.data()); })
    {
    }

    // Must be declared before `Zip`, whose initializer deciphers these bytes in place and then
    // reads from them. The reader holds `this`, so an archive has to stay where it was made.
    Bytes Content;
    const ZipReader Zip;
};

/// Whether some script has clients look for the next update.
bool AsksForUpdates(const fs::path &aFolder, const BundleFileMap &aBundles)
{
    // One mention in one script is enough. Other bundles are skipped by their name, since opening
    // one means reading and deciphering all of it.
    for (const auto &[name, info] : aBundles)
    {
        if (!name.starts_with("lua")) continue;
        const Archive scripts(aFolder / name); // the package may have given them to its asset packs
        for (const ZipReader::Entry &script : scripts.Zip.Entries())
            if (Mentions(AsText(scripts.Zip.Read(script)),
                         {"ASSET_LIST_FILE_CHECK_PATH", "ASSET_LIST_HOTFIX_PATH", ".obbCheck"}))
                return true;
    }
    return false;
}

/// Notes in the folder what comes with the app alone, a file's name and a checksum in each line, and tells the names of
/// those that its last version, if any, didn't have so.
std::string NoteAppFiles(const fs::path &aPackage, const ResFileMap &aOthers, const fs::path &aFolder)
{
    const fs::path note = aFolder / "AppFiles.txt";
    // The line break in front lets each line, even the first, be sought with one before it. So
    // `a.txt 12` isn't found within `data.txt 12`. Without a note this stays empty, and a first
    // publication names nothing as changed.
    const std::string known = fs::exists(note) ? "\n" + Files::ReadText(note) : "";
    std::string lines, names;
    const auto add = [&](const std::string &aName, const std::string &aSum)
    {
        const std::string line = aName + " " + aSum + "\n";
        lines += line;
        if (!known.empty() && known.find("\n" + line) == known.npos) names += (names.empty() ? "" : ", ") + aName;
    };
    for (const auto &file : fs::directory_iterator(aPackage))
    {
        const std::string name = file.path().filename();
        // This archive is noted entry by entry, with the checksums from the zip, so that a change
        // can be told by the entry's name.
        if (name == "resources")
        {
            const Archive archive(file);
            for (const ZipReader::Entry &entry : archive.Zip.Entries()) add(entry.Name, std::to_string(entry.Checksum));
        }
        else if (file.is_regular_file() && name != PackageFiles::ASSET_LIST_FILE &&
                 name != "cipher.key") // which stays, and secret
            add(name, Digest::Of("MD5", Files::ReadText(file)));
    }
    // These names contain a hash. It is taken out and noted as the checksum; otherwise each change
    // would look like a file with a new name.
    if (const auto meta = aOthers.find("meta"); meta != aOthers.end())
        for (const auto &[name, info] : meta->second)
            add("meta/" + AssetListParser::RemoveHashInFileName(name), AssetListParser::ParseHashInFileName(name));
    // Replaced only after the comparison, so the next publication is measured against this one.
    Files::Write(note, lines);
    return names;
}

std::vector<std::string> DoubtsAbout(const Published &aPublished, const fs::path &aPackage, const fs::path &aFolder,
                                     const BundleFileMap &aBundles)
{
    std::vector<std::string> doubts;
    // The new list is in the folder by now. A list's name comes from its text, so the same version
    // under another name means other content.
    const auto isOther = [&](const Earlier &aList)
    { return aList.Version == aPublished.Version && aList.List.filename() != aPublished.List; };
    if (std::ranges::any_of(FindEarlier(aFolder), isOther))
        doubts.push_back("version " + aPublished.Version + " was there before, with other content: see package.json");
    if (!fs::exists(aPackage / PackageFiles::OBB_CHECK_FILE) &&
        !fs::exists(aPackage / PackageFiles::OBB_800M_CHECK_FILE))
        doubts.push_back("players who install this package itself will get no updates, for it has no file OBBCheck");
    if (!AsksForUpdates(aFolder, aBundles))
        doubts.push_back(
            "players who have this version will get no other, for none of its scripts asks for updates, as "
            "the sample's Lua/Init.lua does");
    return doubts;
}
}

Published Publish(const fs::path &aPackage, const fs::path &aFolder, const std::function<void(double)> &aProgress)
{
    const fs::path file = aPackage / PackageFiles::ASSET_LIST_FILE;
    if (!fs::is_regular_file(file)) throw std::runtime_error(aPackage.string() + " is no package: pack makes one");
    if (IsWithin(aFolder, aPackage)) throw std::runtime_error(aFolder.string() + " is in the package");
    const std::string text = Files::ReadText(file);
    BundleFileMap bundles;
    ResFileMap others;
    ExtraInfoMap extra;
    AssetList list;
    if (!list.Init(text) || !AssetListParser::ParseAssetList(text, bundles, others, extra))
        throw std::runtime_error(file.string() + " can't be read");
    // `CheckKey` deciphers old bundles with the key that is read here, so the order matters.
    Encrypt::ReadKey(aPackage);
    CheckKey(aFolder);

    // The folders of the package fall away: `bundles/a` and `meta/b` become `a` and `b` side by
    // side. Collecting the pairs first gives the progress its total.
    std::vector<std::pair<fs::path, fs::path>> copies; // from the package to the folder
    for (const auto &[name, info] : bundles) copies.emplace_back(aPackage / "bundles" / name, aFolder / name);
    for (const auto &[type, files] : others)
        for (const auto &[name, info] : files) copies.emplace_back(aPackage / type / name, aFolder / name);

    Published published{list.Version, "AssetList." + Digest::Of("MD5", text), copies.size()};
    for (size_t i = 0; i < copies.size(); ++i)
    {
        const auto &[source, target] = copies[i];
        if (aProgress) aProgress(double(i) / double(copies.size()));
        if (fs::exists(target)) continue; // its name has its hash, and it came whole
        // Passes the file on in pieces, so a large bundle needn't fit into memory.
        Files::Write(target, [&source](const Files::Pieces &aWrite) { Files::Read(source, aWrite); });
        ++published.NewFiles;
    }
    Files::Write(aFolder / published.List, text);
    published.Doubts = DoubtsAbout(published, aPackage, aFolder, bundles);
    if (const std::string names = NoteAppFiles(aPackage, others, aFolder); !names.empty())
        published.Doubts.push_back("no update brings these changes, but only a newer app: " + names);
    return published;
}
