#pragma once

#include "engine/assets/Asset.h"
#include "engine/core/AsText.h"
#include "engine/core/ByteOrderMark.h"
#include "engine/core/Value.h"

namespace Engine
{
/// A file as it is: scripts, tables, and all for which there is no kind of its own.
class TextAsset : public Asset
{
public:
    TextAsset(std::string aName, Bytes aContent) : Asset(std::move(aName)), mContent(std::move(aContent)) {}

    const Bytes &bytes() const { return mContent; }
    std::string text() const { return std::string(WithoutByteOrderMark(AsText(mContent))); }

private:
    Bytes mContent;
};
}
