#pragma once

#include <cstdint>

namespace Quillmark::Framework::UI
{
/// What a source of data is shown as.
enum class EBindType : int32_t
{
    TEXT,
    IMAGE,
    REDDOT,
    TEXT_EFFECT,
};

/// What a bound asset is. (Messages of the protocol know another enumeration of this name.)
enum class EAssetType : int32_t
{
    IMAGE,
    SKELETON,
    EFFECT,
};
}
