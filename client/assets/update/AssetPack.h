#pragma once

#include "engine/core/ZipFile.h"

#include <memory>
#include <optional>

namespace Quillmark::Game
{
/// A pack of the game's files that the app store brings to the device, beside the package: a zip archive. The store
/// goes on with it by itself; the client asks in each frame how far it is.
class AssetPack
{
public:
    /// As the store numbers them.
    enum class EState : int32_t
    {
        NONE, // neither there nor on its way
        PENDING,
        RETRIEVING,
        AVAILABLE,
        LOADING,
        LOADED,
        FAILED,
        WAITING_FOR_WIFI,
    };
    /// What the files' names in the archive begin with.
    static constexpr const char *ROOT = "assets/assetpack/";

    explicit AssetPack(std::string_view aName) : mName(aName) {}

    EState State() const;
    bool IsThere() const;
    /// In bytes. None until the store has told it; throws why it can't.
    std::optional<int64_t> Size() const;

    /// Has it brought, unless it is there.
    void Retrieve();
    bool IsComing() const;
    /// From 0 to 1.
    float Progress() const;
    /// Why it isn't coming.
    std::string Error() const;
    void Remove();
    /// Shows the store's question whether packs may come by mobile data. None until the player has answered.
    static std::optional<bool> AskForMobileData();

    /// Has it brought, and lets the client read bundles and databases from it. Blocks until it is there, but not longer
    /// than so many seconds. Gives the archive's path, or an empty one, which is logged.
    std::string Mount(double aSeconds);

    /// Where the bytes of a file lie.
    struct Place
    {
        std::string Archive;
        uint64_t Offset = 0, Size = 0;
    };
    /// By its name below the root. Throws if there is none, or if it was packed smaller.
    Place Find(const std::string &aFile) const;

private:
    std::string Path() const;

    std::string mName;
    mutable std::unique_ptr<const Engine::ZipFile> mArchive; // once a file was looked for
};
}
