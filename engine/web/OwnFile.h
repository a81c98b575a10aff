#pragma once

#include "engine/core/Value.h"

#include <optional>
#include <string>

namespace Engine
{
/// Files of the app's own, which have addresses as those of web servers do.
class OwnFile
{
public:
    /// None if the address is a server's. Throws if there is no such file, or if it has more bytes than that. From any
    /// thread.
    static std::optional<Bytes> Read(const std::string &aAddress, int64_t aMostBytes);
};
}
