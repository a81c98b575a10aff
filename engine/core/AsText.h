#pragma once

#include "engine/core/Value.h"

#include <string_view>

namespace Engine
{
/// The bytes as a text, where they are.
inline std::string_view AsText(const Bytes &aBytes)
{
    return {reinterpret_cast<const char *>(aBytes.data()), aBytes.size()};
}
}
