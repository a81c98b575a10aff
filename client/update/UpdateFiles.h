#pragma once

#include "client/assets/AssetList.h"

#include <map>

namespace Quillmark::Game
{
/// What a file of the game is; each kind has a folder of its own.
enum class AssetType : int32_t
{
    Bundle,
    Meta,
    Video,
    Audio,
    Sqlite,
    Misc,
};

/// A file that an update brings.
struct SingleAsset
{
    int64_t size = 0;
    /// MD5, as the list gives it.
    std::string hash;
    /// The path of the fetched copy, once there is one.
    std::string path;
    Game::AssetType AssetType = Game::AssetType::Bundle;
    /// Other kinds that have the same file, by the same name.
    std::vector<Game::AssetType> Twins;
};

/// By name, as the lists spell it.
using SingleAssets = std::map<std::string, SingleAsset>;

/// Which files an update brings, and where they lie on the device.
class UpdateFiles
{
public:
    using AssetList = Framework::AssetManager::AssetList;

    /// Gives a name in the list that would lead out of the folder for such files, or an empty text.
    static std::string FindStray(const AssetList &aList);
    /// The target's files that neither the package nor the device has. Of those on the device, only the trusted list's
    /// count, and no sounds: an update that was cut off may have put others there. Meta files are not updated.
    static SingleAssets FindMissing(const AssetList &aTarget, const AssetList &aPackage, const AssetList &aTrusted);

    /// Bytes that the disk has to have for them, beside what is there of their drafts.
    static int64_t RoomFor(const SingleAssets &aFiles);

    static std::string getFileTypeText(AssetType aType);
    /// Where a fetched file waits until it is checked.
    static constexpr std::string_view UPDATE_TEMP_SUFFIX = "!.update_temp";
    static std::string FetchedPath(const std::string &aName, const SingleAsset &aAsset);
    /// The path at which the game finds the file: sounds without their hash, as the sound engine names them.
    static std::string InstalledPath(const std::string &aName, const SingleAsset &aAsset);
    /// The path of a copy that an earlier update left behind, be it fetched or installed; or an empty text. Only its
    /// size is known to be right.
    static std::string FindCopy(const std::string &aName, const SingleAsset &aAsset);

    /// Moves the copy to its place, and brings the others. Gives what went wrong, or an empty text.
    static std::string Install(const std::string &aName, const SingleAsset &aAsset);
    /// Removes the installed copies, which hide the package's own.
    static void Uncover(const SingleAssets &aFiles);
};
}
