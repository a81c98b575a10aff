/*
 * Registers the version numbers and joins them with dots, major first: 1, 2 and 3 would give
 * "1.2.3".
 */
#include "client/objects/Version.h"

#include "engine/core/Describe.h"

namespace Quillmark::Game
{
static const auto description =
    Engine::Describe<Version>("Quillmark.Game.Version")
        .Members<&Version::mMajor, &Version::mMinor, &Version::mRevision, &Version::GetVersion>();

std::string Version::GetVersion()
{
    return std::to_string(mMajor) + "." + std::to_string(mMinor) + "." + std::to_string(mRevision);
}
}
