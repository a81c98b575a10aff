#pragma once

#include "client/assets/AssetList.h"

#include <memory>

namespace Quillmark::Framework::AssetManager
{
/// The list to put in force when the game starts: the package's, which is loaded, or that of an update that was
/// installed for this package. An update for another one is left alone, merged or deleted, as its kind of package wants
/// it.
std::shared_ptr<AssetList> ChooseList(const std::shared_ptr<AssetList> &aPackage);

/// What came with the package, whatever is in force.
std::shared_ptr<AssetList> LoadPackageList();
/// The installed update's, as it fits this package. None, which is logged, if it can't be used.
std::shared_ptr<AssetList> LoadHotfixList(const AssetList &aPackage);
/// The list in a file, loaded; none, which is logged, if it can't be.
std::shared_ptr<AssetList> ReadList(const std::string &aFile);
}
