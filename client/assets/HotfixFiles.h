#pragma once

#include "client/assets/list/AssetListParser.h"

namespace Quillmark::Framework::AssetManager
{
/// The files of one type that updates and asset packs have put on the device, as they were when this was made.
class HotfixFiles
{
public:
    using Info = Quillmark::AssetManager::ResourceProvider::ResFileInfo;

    explicit HotfixFiles(std::string aType);

    /// Where a list's file lies in the updates' folder: sounds without their hash, as the sound engine names them.
    static std::string PathOf(const std::string &aType, const std::string &aName, const std::string &aHash);

    /// Whether the file is there, with the size that it should have.
    bool HasWhole(const std::string &aName, const Info &aInfo) const;
    /// Whether the game finds a list's file, in the package or here. What lies here may be doubted, whatever its size.
    bool IsFound(const std::string &aName, const Info &aInfo, bool aIsInPackage, bool aIsDoubted = false) const;

private:
    std::string mType;
    std::unordered_map<std::string, int64_t> mSizes; // by path
};
}
