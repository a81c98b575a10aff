#include "PackStore.h"

#include "Settings.h"
#include "StandIn.h"

#include <algorithm>
#include <fstream>

namespace fs = std::filesystem;

PackStore &PackStore::Instance()
{
    static PackStore instance;
    return instance;
}

void PackStore::ReadSettings()
{
    const StandIn::Json settings = StandIn::Instance().Setting("packs");
    const auto read = [&]<class T>(const char *aName, T aDefault) -> T
    { return settings.is_object() ? settings.value(aName, aDefault) : aDefault; };
    mStore = LibraryFolder() / fs::path(read("store", std::string()));
    mDevice = LibraryFolder() / fs::path(read("device", std::string()));
    mPiece = read("piece", uintmax_t(0));
    mFault = read("fails", std::string());
    mWaitsForWifi = read("waitsForWifi", false);
    mAllowsMobileData = read("allowsMobileData", true);
}

/// A copy that is older than the store's archive is another version's.
bool PackStore::IsOnDevice(const std::string &aPack) const
{
    std::error_code error;
    const auto copied = fs::last_write_time(File(aPack), error);
    if (error) return false;
    const auto made = fs::last_write_time(Archive(aPack), error);
    return error || copied >= made;
}

int64_t PackStore::Size(const std::string &aPack)
{
    ReadSettings();
    Pack &pack = mPacks[aPack];
    std::error_code error;
    const uintmax_t size = fs::file_size(Archive(aPack), error);
    pack.Error = error ? Archive(aPack).string() + ": " + error.message() : mFault;
    return pack.Error.empty() ? int64_t(size) : -2;
}

void PackStore::Retrieve(const std::string &aPack)
{
    ReadSettings();
    Pack &pack = mPacks[aPack];
    pack = {};
    if (IsOnDevice(aPack)) return;
    std::error_code error;
    pack = {EState::RETRIEVING, fs::file_size(Archive(aPack), error), 0, {}};
    if (!error) fs::create_directories(mDevice, error);
    if (!error) std::ofstream{Draft(aPack), std::ios::trunc};
    if (error) pack = {EState::FAILED, 0, 0, Archive(aPack).string() + ": " + error.message()};
    else if (mWaitsForWifi && !mMayUseMobileData) pack.State = EState::WAITING_FOR_WIFI;
}

PackStore::EState PackStore::State(const std::string &aPack)
{
    Pack &pack = mPacks[aPack];
    if (pack.State == EState::RETRIEVING) CopyPiece(aPack, pack);
    return pack.State == EState::NONE && IsOnDevice(aPack) ? EState::AVAILABLE : pack.State;
}

void PackStore::CopyPiece(const std::string &aPack, Pack &aState)
{
    const uintmax_t end = mPiece ? std::min(aState.Copied + mPiece, aState.Size) : aState.Size;
    std::ifstream archive(Archive(aPack), std::ios::binary);
    std::ofstream copy(Draft(aPack), std::ios::binary | std::ios::app);
    archive.seekg(std::streamoff(aState.Copied));
    std::string buffer;
    while (aState.Copied < end && archive && copy)
    {
        buffer.resize(std::min<uintmax_t>(end - aState.Copied, 1 << 20));
        archive.read(buffer.data(), std::streamsize(buffer.size()));
        copy.write(buffer.data(), archive.gcount());
        aState.Copied += uintmax_t(archive.gcount());
    }
    copy.close();
    if (!archive || !copy) aState.Error = "can't copy " + Archive(aPack).string() + " to " + mDevice.string();
    else if (!mFault.empty() && aState.Copied >= aState.Size / 2) aState.Error = mFault;
    if (!aState.Error.empty()) aState.State = EState::FAILED;
    else if (aState.Copied == aState.Size)
    {
        fs::rename(Draft(aPack), File(aPack));
        aState.State = EState::NONE; // from now on, the device has it
    }
}

float PackStore::Progress(const std::string &aPack) const
{
    const auto pack = mPacks.find(aPack);
    return pack == mPacks.end() || !pack->second.Size ? 0 : float(pack->second.Copied) / float(pack->second.Size);
}

std::string PackStore::Error(const std::string &aPack) const
{
    const auto pack = mPacks.find(aPack);
    return pack == mPacks.end() ? "" : pack->second.Error;
}

void PackStore::Remove(const std::string &aPack)
{
    mPacks.erase(aPack);
    std::error_code ignored;
    fs::remove(Draft(aPack), ignored);
    fs::remove(File(aPack), ignored);
}

int32_t PackStore::AskForMobileData()
{
    ReadSettings();
    return mMayUseMobileData = mAllowsMobileData;
}
