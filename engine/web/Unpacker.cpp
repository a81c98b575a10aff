#include "engine/web/Unpacker.h"

#include <array>

namespace Engine
{
Unpacker::Unpacker()
{
    constexpr int ANY_HEADER = 32; // has zlib take what begins as gzip or as zlib
    if (inflateInit2(&mStream, MAX_WBITS + ANY_HEADER) != Z_OK) throw std::bad_alloc();
}

void Unpacker::Begin(std::string_view aPiece)
{
    mStream.next_in = reinterpret_cast<Bytef *>(const_cast<char *>(aPiece.data()));
    mStream.avail_in = uInt(aPiece.size());
}

void Unpacker::Add(std::string_view aPiece, const Files::Pieces &aTake)
{
    std::array<char, 32 << 10> unpacked;
    Begin(aPiece);
    while (mStream.avail_in > 0 || mStream.avail_out == 0)
    {
        mStream.next_out = reinterpret_cast<Bytef *>(unpacked.data());
        mStream.avail_out = uInt(unpacked.size());
        const int result = inflate(&mStream, Z_NO_FLUSH);
        if (result == Z_DATA_ERROR && mStream.total_out == 0 && std::exchange(mMayBeBare, false))
        {
            mIsBare = true;
            inflateReset2(&mStream, -MAX_WBITS); // some servers leave out the header of "deflate"
            Begin(aPiece);
            continue;
        }
        if (result != Z_OK && result != Z_STREAM_END && result != Z_BUF_ERROR)
            throw std::runtime_error("the answer can't be unpacked");
        aTake({unpacked.data(), unpacked.size() - mStream.avail_out});
        if (result != Z_STREAM_END) continue;
        mMayBeBare = false;
        if (mIsBare) mStream.avail_in = 0; // only a checksum can follow, which it doesn't read
        else inflateReset(&mStream);       // files of gzip may be joined to one
    }
}
}
