#pragma once

#include <string>

namespace Quillmark::Game
{
/// Lets the client read the files that came in the asset pack "respack" beside the package. Only packages with the file
/// "OBBSUBCheck" have one.
class AndroidAppBundleHandleSub
{
public:
    static constexpr const char *platformName = "Android";

    static void CheckObbPath();

    /// Where the pack's files begin, for those who read them by address: "jar:file:///packs/respack.zip!/assets/..."
    static std::string AssetPackPath;
};
}
