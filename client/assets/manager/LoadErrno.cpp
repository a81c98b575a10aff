/*
 * Describes the load results to the engine by name and looks a code's name up in that description.
 */
#include "client/assets/manager/LoadErrno.h"

#include "engine/core/Describe.h"

namespace Quillmark::AssetManager
{
static const auto description =
    Engine::Describe<LoadErrno>("Quillmark.AssetManager.LoadErrno")
        .Members<LoadErrno::Ok, LoadErrno::Unknown, LoadErrno::AssetNotFound, LoadErrno::BundleNotFound,
                 LoadErrno::BundleNotDownloaded, LoadErrno::BundleNoProvider, LoadErrno::AssetMgrResetting,
                 LoadErrno::RuntimeBundleNotFound, LoadErrno::SubAssetNotLoaded, LoadErrno::SubAssetNotFound,
                 LoadErrno::AddAssetRefFailed>();

std::string NameOf(LoadErrno aErrno)
{
    for (const Engine::Member &member : Engine::ClassOf<LoadErrno>().Members)
        if (member.Number == int64_t(aErrno)) return std::string(member.Name);
    // A code missing from the description comes out as its number, so 42 gives "42" instead of
    // failing.
    return std::to_string(int32_t(aErrno));
}
}
