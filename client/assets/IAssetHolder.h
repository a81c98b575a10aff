#pragma once

#include "client/assets/manager/AssetReference.h"

namespace Quillmark::Framework::AssetManager
{
/// A component that keeps references to what is loaded for it, and gives them back when it closes: a page, for
/// instance.
class IAssetHolder
{
public:
    virtual void baseAddAssetRef(const Quillmark::AssetManager::AssetReferencePtr &aReference) = 0;

protected:
    ~IAssetHolder() = default;
};
}
