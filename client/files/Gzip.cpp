/*
 * Packs and unpacks gzip files with zlib, in pieces, so that memory use doesn't grow with the
 * file. Both directions run inside the callback of `Files::Write`, and what goes wrong there is
 * thrown through it, so that a half-written result doesn't replace the target.
 */
#include "client/files/Gzip.h"

#include "engine/core/Files.h"

#include <cerrno>
#include <memory>
#include <stdexcept>
#include <vector>
#include <zlib.h>

using namespace Engine;
namespace fs = std::filesystem;

namespace Quillmark
{
namespace
{
// 262144 bytes, for the packed output, for zlib's read buffer and for the unpacked pieces.
constexpr size_t PIECE = 1 << 18;

class Packer
{
public:
    explicit Packer(const Files::Pieces &aWrite) : mWrite(aWrite)
    {
        constexpr int GZIP = 16, MOST_MEMORY = 8; // zlib's numbers for the gzip format, and for speed by memory
        if (deflateInit2(&mStream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, MAX_WBITS + GZIP, MOST_MEMORY,
                         Z_DEFAULT_STRATEGY) != Z_OK)
            throw std::bad_alloc();
    }
    ~Packer() { deflateEnd(&mStream); }
    Packer(const Packer &) = delete;

    void Add(std::string_view aPiece, int aFlush)
    {
        mStream.next_in = reinterpret_cast<Bytef *>(const_cast<char *>(aPiece.data()));
        mStream.avail_in = uInt(aPiece.size());
        // A full output buffer means that `deflate` may hold more, so it is called again; space
        // left over shows that the piece is used up.
        do
        {
            mStream.next_out = reinterpret_cast<Bytef *>(mPacked.data());
            mStream.avail_out = uInt(mPacked.size());
            deflate(&mStream, aFlush);
            mWrite({mPacked.data(), mPacked.size() - mStream.avail_out});
        } while (mStream.avail_out == 0);
    }

private:
    // Only a reference, so the callback must outlive the packer.
    const Files::Pieces &mWrite;
    z_stream mStream{};
    std::vector<char> mPacked = std::vector<char>(PIECE);
};
}

void Compress(const fs::path &aSource, const fs::path &aTarget)
{
    Files::Write(aTarget,
                 [&](const Files::Pieces &aWrite)
                 {
                     Packer packer(aWrite);
                     Files::Read(aSource, [&](std::string_view aPiece) { packer.Add(aPiece, Z_NO_FLUSH); });
                     // Writes what `deflate` still holds back and the gzip trailer; without it the
                     // file would be cut off.
                     packer.Add({}, Z_FINISH);
                 });
}

void Decompress(const fs::path &aSource, const fs::path &aTarget)
{
    const std::unique_ptr<gzFile_s, int (*)(gzFile)> file(gzopen(aSource.c_str(), "rb"), gzclose_r);
    if (!file) throw fs::filesystem_error("can't open", aSource, {errno, std::generic_category()});
    gzbuffer(file.get(), PIECE);
    // zlib hands on a file without a gzip header unchanged, so this is asked before the target is
    // touched.
    if (gzdirect(file.get())) throw std::runtime_error(aSource.string() + " is no gzip file");

    Files::Write(aTarget,
                 [&](const Files::Pieces &aWrite)
                 {
                     std::vector<char> piece(PIECE);
                     int count;
                     // 0 is the end and a negative count an error. Both end the loop, and
                     // `gzerror` tells them apart.
                     while ((count = gzread(file.get(), piece.data(), uint32_t(piece.size()))) > 0)
                         aWrite({piece.data(), size_t(count)});
                     int error = Z_OK;
                     const char *reason = gzerror(file.get(), &error); // also of a file that was cut off
                     if (error != Z_OK) throw std::runtime_error("can't unpack " + std::string(reason));
                 });
}
}
