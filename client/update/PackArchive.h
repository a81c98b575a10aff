#pragma once

#include "engine/core/Files.h"
#include "engine/core/ZipFile.h"

namespace Quillmark::Game
{
/// The files of an asset pack that is on the device: a zip archive in which they lie as they are. From any thread.
class PackArchive
{
public:
    /// What the files' names in the archive begin with.
    static constexpr const char *ROOT = "assets/assetpack/";

    /// Throws if it can't be read.
    explicit PackArchive(std::string aPath) : mPath(std::move(aPath)), mEntries(mPath) {}

    bool Has(const std::string &aFile) const { return mEntries.Find(ROOT + aFile); }
    /// However large it is. Throws if there is none, or if it was packed smaller.
    void Read(const std::string &aFile, const Engine::Files::Pieces &aTake) const;

private:
    std::string mPath;
    Engine::ZipFile mEntries;
};
}
