/*
 * Holds the table of folders and files, and builds or rewrites paths from it. Builders such as
 * AvatarPath start at AssetsRoot and join parts with EnvPathString::Suffixed; the rewriters turn
 * backslashes into slashes and replace or cut off a folder. The entries are read at each call, so
 * a value that a script sets applies to the paths made afterwards.
 */
#include "client/core/EnvPath.h"

#include "engine/core/Describe.h"
#include "engine/core/Folders.h"

#include <stdexcept>

using namespace Engine;

namespace Quillmark::Framework::Enviornment
{
EnvPathString EnvPath::AssetsRoot = "Assets", EnvPath::ArtWork = "Artwork", EnvPath::Bundled = "GameResources",
              EnvPath::Avatars = "character", EnvPath::CharacterPrefab = "prefab/character",
              EnvPath::AvatarSkeleton = "Avatar_Skeleton", EnvPath::Fonts = "Fonts", EnvPath::GridDataDir = "GridData",
              EnvPath::MaterialDir = "Material", EnvPath::TimelineDir = "Timeline/Prefab",
              EnvPath::LuaDir = "/Dev/Lua/", EnvPath::MetaJsonDir = "Dev/MetaJson",
              EnvPath::LuaEncryptedDir = "/GameResources/Lua_encrypted/", EnvPath::ConfFileDir = "Dev/sqlite",
              EnvPath::CsvFileDir = "Dev/csv", EnvPath::DBFromEditor = "dbFromEditor",
              EnvPath::DBFromExcel = "dbFromExcel", EnvPath::BlockWord = "/Dev/misc/block_word.txt",
              EnvPath::Manifest_DB = "/Dev/sqlite/Manifest_DB.json", EnvPath::VideoDir = "Video",
              EnvPath::TesterFileDir = "Dev/test", EnvPath::AppConfigPath = "/Dev/misc/AppSetting.ini",
              EnvPath::PostProcessResPath = "Assets/Art/Shader/PostEffect/PostProcessResources.asset",
              EnvPath::SpriteOutlineMatPath = "Material/Programmer/sprite_outline.mat",
              EnvPath::SpriteGrayMatPath = "Material/Programmer/sprite_gray.mat",
              EnvPath::SandMapGlowMatPath = "UI/CommonRes/Material/M_UI_OutterGlow.mat",
              EnvPath::StandardCamPath = "Assets/Artwork/postprocessing/standard_Camera Profile.asset",
              EnvPath::StandardLightPath = "Assets/Dev/EditorOtherSetting/RoleEditorDefaultSetting.prefab",
              EnvPath::LifeBarShaderPath, EnvPath::BloomShaderPath;

Hook<std::string()> EnvPath::ConfiguredFont{"the configured font"};

// The defaults let scripts leave arguments out; an empty one then means the folder alone, the
// configured font or a skipped part.
static const auto description =
    Describe<EnvPath>("Quillmark.Framework.Enviornment.EnvPath")
        .Members<&EnvPath::AssetsRoot, &EnvPath::ArtWork, &EnvPath::Bundled, &EnvPath::Avatars,
                 &EnvPath::CharacterPrefab, &EnvPath::AvatarSkeleton, &EnvPath::Fonts, &EnvPath::GridDataDir,
                 &EnvPath::MaterialDir, &EnvPath::TimelineDir, &EnvPath::LuaDir, &EnvPath::MetaJsonDir,
                 &EnvPath::LuaEncryptedDir, &EnvPath::ConfFileDir, &EnvPath::CsvFileDir, &EnvPath::DBFromEditor,
                 &EnvPath::DBFromExcel, &EnvPath::BlockWord, &EnvPath::Manifest_DB, &EnvPath::VideoDir,
                 &EnvPath::TesterFileDir, &EnvPath::AppConfigPath, &EnvPath::PostProcessResPath,
                 &EnvPath::SpriteOutlineMatPath, &EnvPath::SpriteGrayMatPath, &EnvPath::SandMapGlowMatPath,
                 &EnvPath::StandardCamPath, &EnvPath::StandardLightPath, &EnvPath::LifeBarShaderPath,
                 &EnvPath::BloomShaderPath, &EnvPath::PathSepFixed, &EnvPath::PathSepCharFixed>()
        .Members<&EnvPath::ToFixedSep, &EnvPath::AvatarPath, &EnvPath::TroopsAvatarPath, &EnvPath::TimelinePath,
                 &EnvPath::FontPath, &EnvPath::ArtWorkPath, &EnvPath::BundledPath, &EnvPath::GetRelativePath,
                 &EnvPath::GetAssetsRelativePath, &EnvPath::ArtWorkToBundled, &EnvPath::BundledToArtWork,
                 &EnvPath::GetArtWorkRelativePath, &EnvPath::GetBundledRelativePath,
                 &EnvPath::GetArtWorkOrBundledRelativePath>()
        .Defaults<&EnvPath::AvatarPath>({""})
        .Defaults<&EnvPath::TroopsAvatarPath>({""})
        .Defaults<&EnvPath::TimelinePath>({""})
        .Defaults<&EnvPath::FontPath>({""})
        .Defaults<&EnvPath::ArtWorkPath>({"", "", ""})
        .Defaults<&EnvPath::BundledPath>({"", "", ""});

std::string Replaced(std::string_view aText, std::string_view aOld, std::string_view aNew)
{
    // An empty aOld would be found at position 0 again and again without shortening aText, so the
    // loop would never end.
    if (aOld.empty()) return std::string(aText);
    std::string result;
    // aText shrinks past each match, so what aNew brings in is not searched again: "a" to "aa" in
    // "bab" gives "baab".
    for (size_t found; (found = aText.find(aOld)) != std::string_view::npos; aText.remove_prefix(found + aOld.size()))
        result.append(aText.substr(0, found)).append(aNew);
    return result.append(aText);
}

namespace
{
std::string After(std::string_view aPath, const EnvPathString &aFolder)
{
    const std::string path = EnvPath::ToFixedSep(aPath);
    // Only the folder's length counts; the path's beginning is not compared with it.
    // "Assets/Artwork" has 14 characters, plus 1 for the slash, so "Assets/Artwork/ui/a.png" loses
    // 15 and leaves "ui/a.png".
    const size_t length = aFolder.FromAssets().ToString().size() + 1;
    // A path of exactly that length gives an empty text; the bare folder without its slash is one
    // too short and throws.
    if (path.size() < length)
        throw std::out_of_range("\"" + path + "\" is too short to lie in " + aFolder.FromAssets().ToString());
    return path.substr(length);
}
}

std::string EnvPath::AppData() { return ToFixedSep(Folders::App.string()); }
std::string EnvPath::PersistData() { return ToFixedSep(Folders::Persistent.string()); }
std::string EnvPath::StreamingData() { return ToFixedSep(Folders::Package.string()); }

std::string EnvPath::ToFixedSep(std::string_view aPath) { return Replaced(aPath, "\\", "/"); }

std::string EnvPath::AvatarPath(std::string_view aName)
{
    // Append puts no slash before a part that begins with a dot, so "hero" gives "hero/hero" and
    // then "hero/hero.prefab".
    const EnvPathString folder = AssetsRoot.Suffixed(ArtWork.ToString(), Avatars.ToString());
    return aName.empty() ? folder : folder.Suffixed(aName, aName, ".prefab");
}

std::string EnvPath::TimelinePath(std::string_view aName)
{
    const EnvPathString folder = AssetsRoot.Suffixed(ArtWork.ToString(), TimelineDir.ToString());
    return aName.empty() ? folder : folder.Suffixed(aName, ".prefab");
}

std::string EnvPath::FontPath(std::string_view aPath)
{
    // The hook is asked only when no path is given. The result begins at Fonts, without the
    // assets' root.
    return Fonts.Suffixed(aPath.empty() ? ConfiguredFont() : std::string(aPath));
}

std::string EnvPath::ArtWorkPath(std::string_view aPath0, std::string_view aPath1, std::string_view aPath2)
{
    // Blank parts are skipped, so "ui", "", "a.png" gives "Assets/Artwork/ui/a.png" with no
    // doubled slash.
    return AssetsRoot.Suffixed(ArtWork.ToString(), aPath0, aPath1, aPath2);
}

std::string EnvPath::BundledPath(std::string_view aPath0, std::string_view aPath1, std::string_view aPath2)
{
    return AssetsRoot.Suffixed(Bundled.ToString(), aPath0, aPath1, aPath2);
}

std::string EnvPath::GetRelativePath(std::string_view aPath)
{
    // If the app's folder is "/data/app", then "/data/app/ui/a.png" becomes "Assets/ui/a.png"; a
    // path that doesn't contain the folder only gets its slashes changed.
    return Replaced(ToFixedSep(aPath), AppData(), AssetsRoot.ToString());
}

std::string EnvPath::GetAssetsRelativePath(std::string_view aPath)
{
    // Only the folder's own text goes: with "/data/app" the rest keeps its leading slash, as in
    // "/ui/a.png".
    return Replaced(ToFixedSep(aPath), AppData(), "");
}

std::string EnvPath::ArtWorkToBundled(std::string_view aPath)
{
    // Every occurrence changes, in file names as well as folders.
    return Replaced(ToFixedSep(aPath), ArtWork.ToString(), Bundled.ToString());
}

std::string EnvPath::BundledToArtWork(std::string_view aPath)
{
    return Replaced(ToFixedSep(aPath), Bundled.ToString(), ArtWork.ToString());
}

std::string EnvPath::GetArtWorkRelativePath(std::string_view aPath) { return After(aPath, ArtWork); }
std::string EnvPath::GetBundledRelativePath(std::string_view aPath) { return After(aPath, Bundled); }

std::string EnvPath::GetArtWorkOrBundledRelativePath(std::string_view aPath)
{
    // Art work is tried first, so a path with both names is cut as art work. The name may stand
    // anywhere in the path, but the cut is by length from the start, and a path too short for it
    // throws.
    if (aPath.find(ArtWork.ToString()) != std::string_view::npos) return GetArtWorkRelativePath(aPath);
    if (aPath.find(Bundled.ToString()) != std::string_view::npos) return GetBundledRelativePath(aPath);
    return ToFixedSep(aPath);
}
}
