#pragma once

#include "engine/core/Files.h"

#include <zlib.h>

namespace Engine
{
/// Unpacks what a web server has packed, piece by piece and in the memory of one.
class Unpacker
{
public:
    /// Whether it can, by the name that an answer gives the way.
    static bool Knows(const std::string &aEncoding);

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
