#pragma once

#include "client/update/UpdateFiles.h"

namespace Quillmark::Game
{
/// What the client itself has put into the updates' folder, out of updates and asset packs, so that it goes once no
/// version needs it. Names alone don't tell, for scripts keep files in the same folders. From any thread.
class UpdateRecord
{
public:
    /// Notes a version's files, before any of them is put into the client's folder.
    static void Add(const UpdateFiles::AssetList &aVersion);
    /// Removes what none of these versions needs, unless somebody has changed it. It looks at no file if they are those
    /// of the last time, and nothing has been added since.
    static void RemoveOld(const std::vector<std::shared_ptr<const UpdateFiles::AssetList>> &aNeeded);
};
}
