#pragma once

#include "engine/core/Value.h"
#include "engine/scene/Template.h"

#include <string_view>

namespace Engine
{
/// A file of a bundle.
struct AssetFile
{
    /// Complete, as it was in the content's folder: "Assets/GameResources/Ship/hull.png".
    std::string Path;
    Bytes Content;
    /// What lies beside it as "hull.png.settings": JSON that tells how to read it. Empty if there is none.
    Bytes Settings;
    /// How urgent it is, for tasks that go on with it.
    int32_t Priority = 0;

    std::string_view Name() const { return std::string_view(Path).substr(Path.rfind('/') + 1); }
    /// "hull": what its asset is called.
    std::string_view Stem() const { return Name().substr(0, Name().rfind('.')); }
};

/// An asset that has been read and decoded: what is left to do is the main thread's.
struct AssetDraft
{
    /// Paths of the assets that it refers to. They are loaded first.
    std::vector<std::string> References;
    /// Makes the asset, then its sub-assets in their order. The finder gives what it refers to, or none.
    std::function<std::vector<Object *>(const AssetFinder &aFinder)> Make;
    /// Of its sub-assets.
    std::vector<std::string> Names{};
    /// What goes on beside the main thread. Whoever waits for the asset gets it before, all others once this is done:
    /// tells whether it is, or waits for it. Throws what is wrong with it.
    std::function<bool(bool aWaiting)> Rest{};
};

/// Something is wrong in the settings beside a file, and not in the file itself.
class SettingsError : public std::runtime_error
{
public:
    explicit SettingsError(const JsonError &aError)
        : std::runtime_error(std::string("in its settings: ") + aError.what()), Inside(aError)
    {
    }
    const JsonError Inside;
};

/// What the files of some extensions become. Each kind makes itself known, in the source of its class:
///
///   static const AssetKind pictures({".png", ".jpg"}, &ReadPicture);
class AssetKind
{
public:
    /// Runs on any thread. Throws `std::runtime_error` that says what is wrong with the file.
    using Reader = AssetDraft (*)(AssetFile aFile);

    AssetKind(std::initializer_list<std::string_view> aExtensions, Reader aReader);

    static AssetDraft Read(AssetFile aFile);
};
}
