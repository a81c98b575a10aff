#pragma once

#include "engine/core/Files.h"

#include <zlib.h>

namespace Engine
{
/// Unpacks what a web server has packed as "gzip" or "deflate", piece by piece and in the memory of one.
class Unpacker
{
public:
    Unpacker();
    ~Unpacker() { inflateEnd(&mStream); }
    Unpacker(const Unpacker &) = delete;

    /// Throws if it is damaged.
    void Add(std::string_view aPiece, const Files::Pieces &aTake);

private:
    void Begin(std::string_view aPiece);

    z_stream mStream{};
    bool mMayBeBare = true, mIsBare = false;
};
}
