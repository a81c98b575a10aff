#pragma once

#include "client/core/EnvPathString.h"
#include "client/core/Hook.h"

namespace Quillmark::Framework::Enviornment
{
/// The text with every occurrence of aOld turned into aNew.
std::string Replaced(std::string_view aText, std::string_view aOld, std::string_view aNew);

/// The client's fixed folders and files. Scripts may give every entry another value.
class EnvPath
{
public:
    static constexpr std::string_view PathSepFixed = "/";
    static constexpr char PathSepCharFixed = '/';

    /// The roots, with slashes: what the app brought with it, what it writes, the content packed with it.
    static std::string AppData();
    static std::string PersistData();
    static std::string StreamingData();

    static EnvPathString AssetsRoot, ArtWork, Bundled, Avatars, CharacterPrefab, AvatarSkeleton, Fonts, GridDataDir,
        MaterialDir, TimelineDir, LuaDir, MetaJsonDir, LuaEncryptedDir, ConfFileDir, CsvFileDir, DBFromEditor,
        DBFromExcel, BlockWord, Manifest_DB, VideoDir, TesterFileDir, AppConfigPath, PostProcessResPath,
        SpriteOutlineMatPath, SpriteGrayMatPath, SandMapGlowMatPath, StandardCamPath, StandardLightPath;
    /// Empty until a script sets them.
    static EnvPathString LifeBarShaderPath, BloomShaderPath;

    static std::string ToFixedSep(std::string_view aPath);

    /// "Assets/Artwork/character/N/N.prefab"; the folder alone without a name.
    static std::string AvatarPath(std::string_view aName);
    static std::string TroopsAvatarPath(std::string_view aName) { return AvatarPath(aName); }
    static std::string TimelinePath(std::string_view aName);
    /// The path of the font of that name; of the configured one if the name is empty.
    static std::string FontPath(std::string_view aPath);
    static Hook<std::string()> ConfiguredFont;

    static std::string ArtWorkPath(std::string_view aPath0, std::string_view aPath1, std::string_view aPath2);
    static std::string BundledPath(std::string_view aPath0, std::string_view aPath1, std::string_view aPath2);

    /// The path with the app's folder replaced by the assets' root, or left out.
    static std::string GetRelativePath(std::string_view aPath);
    static std::string GetAssetsRelativePath(std::string_view aPath);

    static std::string ArtWorkToBundled(std::string_view aPath);
    static std::string BundledToArtWork(std::string_view aPath);
    /// What follows "Assets/Artwork/", or as many characters. Throws `std::out_of_range` if the path is shorter.
    static std::string GetArtWorkRelativePath(std::string_view aPath);
    static std::string GetBundledRelativePath(std::string_view aPath);
    static std::string GetArtWorkOrBundledRelativePath(std::string_view aPath);
};
}
