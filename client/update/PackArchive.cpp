#include "client/update/PackArchive.h"

#include "engine/core/AsText.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::Game
{
void PackArchive::Read(const std::string &aFile, const Files::Pieces &aTake) const
{
    constexpr uint64_t PIECE = 1 << 18;
    const std::string name = ROOT + aFile;
    const ZipReader::Entry *entry = mEntries.Find(name);
    if (!entry) throw std::runtime_error(mPath + " has no " + name);
    if (entry->IsDeflated) throw std::runtime_error(mPath + " has " + name + " packed smaller: it must be stored");

    const uint64_t begin = mEntries.BeginOf(*entry);
    std::vector<uint8_t> piece;
    for (uint64_t done = 0; done < entry->Size; done += piece.size())
    {
        piece.resize(std::min(PIECE, entry->Size - done));
        Files::Read(mPath, begin + done, piece);
        aTake(AsText(piece));
    }
}
}
