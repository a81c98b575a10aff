#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>

/// The app store's delivery of asset packs, as the settings describe it: a pack is an archive that is copied into a
/// folder of the device, a piece each time that the game looks. Main thread only.
class PackStore
{
public:
    /// Those of the game's states that occur here, by its numbers.
    enum class EState : int32_t
    {
        NONE = 0, // neither there nor on its way
        RETRIEVING = 2,
        AVAILABLE = 3,
        FAILED = 6,
        WAITING_FOR_WIFI = 7,
    };

    static PackStore &Instance();

    /// -2 if it can't be told: see `Error`.
    int64_t Size(const std::string &aPack);
    void Retrieve(const std::string &aPack);
    /// Copies the next piece first.
    EState State(const std::string &aPack);
    float Progress(const std::string &aPack) const;
    /// On the device.
    std::string File(const std::string &aPack) const { return std::filesystem::absolute(mDevice / (aPack + ".zip")); }
    std::string Error(const std::string &aPack) const;
    void Remove(const std::string &aPack);

    /// 1 if the player allows it, 0 if not.
    int32_t AskForMobileData();

private:
    struct Pack
    {
        EState State = EState::NONE;
        uintmax_t Size = 0, Copied = 0;
        std::string Error;
    };

    PackStore() { ReadSettings(); }
    void ReadSettings();
    std::filesystem::path Archive(const std::string &aPack) const { return mStore / (aPack + ".zip"); }
    std::filesystem::path Draft(const std::string &aPack) const { return File(aPack) + ".part"; }
    bool IsOnDevice(const std::string &aPack) const;
    void CopyPiece(const std::string &aPack, Pack &aState);

    std::filesystem::path mStore, mDevice;
    uintmax_t mPiece = 0;
    std::string mFault;
    bool mWaitsForWifi = false, mAllowsMobileData = false;
    bool mMayUseMobileData = false; // the player has said so
    std::map<std::string, Pack> mPacks;
};
