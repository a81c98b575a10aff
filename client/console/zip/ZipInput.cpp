/*
 * Reads a zip archive strictly forwards, from the local header of each entry, without the list at
 * the end. Next passes over an unread entry, takes the next header and fills mEntry and mAbout;
 * Read then decrypts, inflates and checks the content while handing it on in pieces. Every byte
 * comes through Ahead, which refills mBuffer, and counts as used only when mPlace moves past it.
 * Next has to come before Read, and each entry can be read once.
 */
#include "client/console/zip/ZipInput.h"

#include "client/console/zip/ZipCipher.h"
#include "engine/core/AsText.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <zlib.h>

using namespace Engine;

namespace
{
constexpr size_t PIECE = 2048;

[[noreturn]] void Fail(const std::string &aReason) { throw std::runtime_error(aReason); }

/// Unpacks deflated bytes as they come.
class Inflater
{
public:
    explicit Inflater(const std::string &aName) : mName(aName)
    {
        // Negative window bits mean raw deflate data, without the zlib header and checksum, which
        // is how zip entries store it.
        if (inflateInit2(&mStream, -MAX_WBITS) != Z_OK) throw std::bad_alloc();
    }
    ~Inflater() { inflateEnd(&mStream); }
    Inflater(const Inflater &) = delete;

    bool IsAtEnd() const { return mState == Z_STREAM_END; }
    /// Gives how many of them it took: behind the end, none.
    size_t Add(std::span<uint8_t> aPacked, const Files::Pieces &aTake)
    {
        mStream.next_in = aPacked.data();
        mStream.avail_in = uInt(aPacked.size());
        // A full output piece may mean that more is waiting, so it asks again. If exactly 2048
        // bytes came out, the second round may yield nothing and report Z_BUF_ERROR, which is
        // harmless.
        do
        {
            char piece[PIECE];
            mStream.next_out = reinterpret_cast<Bytef *>(piece);
            mStream.avail_out = sizeof piece;
            mState = inflate(&mStream, Z_NO_FLUSH);
            if (mState != Z_OK && mState != Z_STREAM_END && mState != Z_BUF_ERROR) Fail(mName + " is damaged");
            aTake({piece, sizeof piece - mStream.avail_out});
        } while (mStream.avail_out == 0 && !IsAtEnd());
        return aPacked.size() - mStream.avail_in;
    }

private:
    const std::string &mName;
    z_stream mStream{};
    int mState = Z_OK;
};
}

ZipInput::ZipInput(std::istream &aSource, std::string aPassword) : mSource(aSource), mPassword(std::move(aPassword)) {}

bool ZipInput::Next()
{
    // The next header can only be found behind this entry's content.
    if (!mIsRead) Skip();
    uint32_t mark;
    Take(&mark, sizeof mark);
    // The list of entries or, in an empty archive, the end record follows the last entry. Its mark
    // is used up now, so Next must not be called again after false.
    if (mark == Zip::Listed::MARK || mark == Zip::End::MARK) return false;
    if (mark != Zip::Local::MARK) Fail("the archive is damaged, or none");

    Take(&mAbout, sizeof mAbout);
    mEntry.Name.resize(mAbout.NameLength);
    Take(mEntry.Name.data(), mEntry.Name.size());
    std::ranges::replace(mEntry.Name, '\\', '/');
    std::string extra(mAbout.ExtraLength, 0);
    Take(extra.data(), extra.size());

    mEntry.Size = mAbout.Size;
    mEntry.Time = {};
    // Time packs hours, minutes and half seconds into 5, 6 and 5 bits: 27439 is 13:25:30, as 13 *
    // 2048 + 25 * 32 + 15.
    mEntry.Time.tm_sec = mAbout.Time % 32 * 2;
    mEntry.Time.tm_min = mAbout.Time / 32 % 64;
    mEntry.Time.tm_hour = mAbout.Time >> 11;
    // Day packs the years since 1980, month and day: 22629 is 44 * 512 + 3 * 32 + 5, the 5th of
    // March 2024. Months count from 0 in tm, and years from 1900.
    mEntry.Time.tm_mday = mAbout.Day % 32;
    mEntry.Time.tm_mon = mAbout.Day / 32 % 16 - 1;
    mEntry.Time.tm_year = (mAbout.Day >> 9) + 80;
    mEntry.Time.tm_isdst = -1;
    mIsRead = false;
    return true;
}

bool ZipInput::IsLengthKnown() const { return mAbout.PackedSize != 0 || !(mAbout.Flags & Zip::TOLD_BEHIND); }

void ZipInput::Read(const Files::Pieces &aTake)
{
    mIsRead = true;
    if (mAbout.Method != Zip::STORED && mAbout.Method != Zip::DEFLATED)
        Fail(mEntry.Name + " is packed in an unknown way");
    const bool isDeflated = mAbout.Method == Zip::DEFLATED; // only then the bytes themselves tell where they end
    // Without a known length the limit is out of reach, and the end of the deflated data ends the
    // loop.
    uint64_t left = isDeflated && !IsLengthKnown() ? std::numeric_limits<uint64_t>::max() : mAbout.PackedSize;

    std::optional<ZipCipher> cipher;
    if (mAbout.Flags & Zip::LOCKED)
    {
        uint8_t head[ZipCipher::HEAD];
        Take(head, sizeof head);
        // The packed size includes the head: of 112 bytes, 100 are content.
        left -= std::min<uint64_t>(left, sizeof head);
        cipher.emplace(mPassword);
        cipher->Decrypt(head);
        // The checksum's top byte, or that of the time if the checksum only follows the content.
        // One wrong password in 256 passes here.
        const uint32_t last = mAbout.Flags & Zip::TOLD_BEHIND ? mAbout.Time >> 8 : mAbout.Checksum >> 24;
        if (head[sizeof head - 1] != last) Fail(mEntry.Name + " has another password");
    }

    uint32_t checksum = 0;
    const auto take = [&](std::string_view aPiece)
    {
        checksum = uint32_t(crc32_z(checksum, reinterpret_cast<const Bytef *>(aPiece.data()), aPiece.size()));
        aTake(aPiece);
    };
    Inflater inflater(mEntry.Name);
    while (isDeflated ? !inflater.IsAtEnd() : left > 0)
    {
        if (left == 0) Fail(mEntry.Name + " is damaged");
        const auto ahead = Ahead();
        // A copy, for the piece may reach beyond the deflated data. Decrypting the buffer itself
        // would spoil the plain bytes that follow the entry.
        std::vector<uint8_t> piece(ahead.begin(), ahead.begin() + ptrdiff_t(std::min<uint64_t>(ahead.size(), left)));
        if (cipher) cipher->Decrypt(piece);
        size_t taken = piece.size();
        if (isDeflated) taken = inflater.Add(piece, take);
        else take(AsText(piece));
        mPlace += taken;
        left -= taken;
    }
    // By now the receiver has all pieces, so it may rely on them only once Read has returned.
    if (checksum != (mAbout.Flags & Zip::TOLD_BEHIND ? ChecksumBehind() : mAbout.Checksum))
        Fail(mEntry.Name + " is damaged");
}

void ZipInput::Skip()
{
    // Only unpacking shows where such an entry ends.
    if (!IsLengthKnown()) return Read([](std::string_view) {});
    for (uint64_t left = mAbout.PackedSize; left > 0;)
    {
        const size_t count = std::min<uint64_t>(Ahead().size(), left);
        mPlace += count;
        left -= count;
    }
    if (mAbout.Flags & Zip::TOLD_BEHIND) ChecksumBehind();
}

uint32_t ZipInput::ChecksumBehind()
{
    constexpr uint32_t MARK = 0x08074b50; // some leave it out
    uint32_t checksum, sizes[2];
    Take(&checksum, sizeof checksum);
    if (checksum == MARK) Take(&checksum, sizeof checksum);
    Take(sizes, sizeof sizes);
    return checksum;
}

// The span holds until the next call that refills the buffer. Since it is never empty, each round
// of the callers' loops gets further.
std::span<const uint8_t> ZipInput::Ahead()
{
    if (mPlace == mBuffer.size())
    {
        mBuffer.resize(PIECE);
        mSource.read(reinterpret_cast<char *>(mBuffer.data()), PIECE);
        mBuffer.resize(size_t(mSource.gcount()));
        mPlace = 0;
        if (mBuffer.empty()) Fail("the archive is cut off");
    }
    return std::span(mBuffer).subspan(mPlace);
}

void ZipInput::Take(void *aTarget, size_t aCount)
{
    for (auto *target = static_cast<uint8_t *>(aTarget); aCount > 0;)
    {
        const auto ahead = Ahead();
        const size_t count = std::min(ahead.size(), aCount);
        target = std::copy_n(ahead.begin(), count, target);
        mPlace += count;
        aCount -= count;
    }
}
