#pragma once

#include "client/update/UpdateFiles.h"

namespace Quillmark::Game
{
/// What updates have put on the device, so that it can go once no version needs it. Their names alone don't tell, for
/// scripts keep files in the same folders. From any thread.
class UpdateRecord
{
public:
    /// Versions whose files have to stay: the one in force, and last the newest, which may be being fetched.
    using Lists = std::vector<std::shared_ptr<const UpdateFiles::AssetList>>;

    /// Before they are fetched.
    static void Add(const SingleAssets &aFiles, const Lists &aNeeded);
    /// Removes what none of them has, or the package too, unless somebody has changed it.
    static void RemoveOld(const Lists &aNeeded, const UpdateFiles::AssetList &aPackage);
};
}
