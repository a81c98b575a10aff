#pragma once

#include "client/console/zip/ZipEntry.h"
#include "engine/coding/ZipRecords.h"
#include "engine/core/Files.h"

#include <istream>

/// A zip archive that is read from its beginning to its end, whatever its size and wherever it comes from. Damage
/// throws.
class ZipInput
{
public:
    ZipInput(std::istream &aSource, std::string aPassword);

    /// Goes on to the next entry. False behind the last one.
    bool Next();
    const ZipEntry &Current() const { return mEntry; }
    /// What the current entry holds; once.
    void Read(const Engine::Files::Pieces &aTake);

private:
    bool IsLengthKnown() const;
    void Skip();
    uint32_t ChecksumBehind();

    /// Those of the archive's bytes that come next: at least one.
    std::span<const uint8_t> Ahead();
    void Take(void *aTarget, size_t aCount);

    std::istream &mSource;
    std::string mPassword;
    std::vector<uint8_t> mBuffer;
    size_t mPlace = 0; // in it

    ZipEntry mEntry;
    Engine::Zip::About mAbout;
    bool mIsRead = true;
};
