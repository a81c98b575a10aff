#pragma once

#include "client/assets/manager/AssetReference.h"

namespace Quillmark::UI
{
/// The assets that were loaded for no page in particular. They are kept until the page closes that is the lowest of the
/// main layer then; `UILuaPage::currentStackBottomPage` is that page.
class OwnerlessAssets
{
public:
    static void Add(const AssetManager::AssetReferencePtr &aReference);
    /// The lowest page closes. What came while it was on its way out, or in this very frame, is for the one that
    /// follows.
    static void GiveBackOld();
    static void GiveBackAll();
};
}
