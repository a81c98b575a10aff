#pragma once

#include "engine/assets/Asset.h"
#include "engine/core/Value.h"

namespace Engine
{
/// A font's file, TrueType or OpenType.
class Font : public Asset
{
public:
    Font(std::string aName, Bytes aFile) : Asset(std::move(aName)), mFile(std::move(aFile)) {}

    const Bytes &File() const { return mFile; }

private:
    Bytes mFile;
};
}
