#pragma once

#include "engine/core/Value.h"

#include <cstdint>
#include <optional>
#include <string>

namespace Quillmark::Game
{
/// A pack of the game's files that the app store brings to the device, beside the package: a zip archive. The store
/// goes on with it by itself; the client asks in each frame how far it is.
class AssetPack
{
public:
    /// The states of a pack, as the store numbers them.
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

    explicit AssetPack(std::string_view aName) : mName(aName) {}

    EState State() const;
    bool IsThere() const;
    /// Bytes to fetch. `ASKED` until the store has told it, `UNKNOWN` if it can't.
    int64_t Size() const;
    static constexpr int64_t ASKED = -1, UNKNOWN = -2;

    /// Asks the store for the pack, unless it is there.
    void Retrieve() const;
    bool IsComing() const;
    /// How much of the pack has come, from 0 to 1.
    float Progress() const;
    /// Why it isn't there, or its size unknown.
    std::string Error() const;
    void Remove() const;
    /// Shows the store's question whether packs may come by mobile data. None until the player has answered.
    static std::optional<bool> AskForMobileData();

    /// Asks the store for the pack, and lets the client read its files in place. Blocks until the pack is there, but
    /// not longer than so many seconds: the system ends apps that stand still. Gives the archive's path, or an empty
    /// one if there is none or it failed, which is logged.
    std::string Mount(double aSeconds = 4) const;

    /// The archive on the device. None if the app itself has the files.
    std::string Path() const;

private:
    Engine::Value mName; // a text, as the platform's library takes it
};
}
