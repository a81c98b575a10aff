#pragma once

#include "engine/assets/Asset.h"

namespace Engine
{
/// Pictures, meshes and the like that scripts make themselves. They end with the scripts at the latest: nobody else
/// would know of them.
class ScriptAssets
{
public:
    template <class T, class... Args>
    static T *Make(Args &&...aArgs)
    {
        return Take(New<T>(std::forward<Args>(aArgs)...));
    }
    /// One that was made for them.
    template <class T>
    static T *Take(T *aAsset)
    {
        Add(*aAsset);
        return aAsset;
    }

    /// All that are left.
    static void End();

private:
    static void Add(Asset &aAsset);
};
}
