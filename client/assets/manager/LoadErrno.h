#pragma once

#include <cstdint>
#include <string>

namespace Quillmark::AssetManager
{
/// The result of every load.
enum class LoadErrno : int32_t
{
    Ok,
    Unknown,
    AssetNotFound,
    BundleNotFound,
    BundleNotDownloaded,
    BundleNoProvider,
    /// The load ended while the manager was being reset.
    AssetMgrResetting,
    RuntimeBundleNotFound,
    SubAssetNotLoaded,
    SubAssetNotFound,
    AddAssetRefFailed,
};

/// The code's name, as log lines have it.
std::string NameOf(LoadErrno aErrno);
}
