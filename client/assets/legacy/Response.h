#pragma once

#include "client/assets/legacy/AssetCache.h"
#include "engine/core/Delegate.h"

namespace Quillmark::Asset
{
/// What a request has found.
template <class M = Engine::Object>
struct Result
{
    std::string Key;
    /// Whatever came with the request.
    Engine::Value State;
    /// None if the file has nothing of that class.
    Engine::Ref<M> Asset;

    /// Gives the asset back.
    void Dispose() const
    {
        if (const auto asset = AssetCache::TryGet(Key)) asset->Return(1);
    }
};

/// Hears whether there is such a file, and if so, what was found in it.
template <class M = Engine::Object>
using Callback = Engine::Delegate<void(bool aValid, const Result<M> &aResult)>;

/// Whom to answer when an asset is there.
struct Response
{
    Engine::Value State;
    Asset::Callback<> Callback;
    /// What is wanted of the file.
    const Engine::Class *Type = &Engine::ClassOf<Engine::Object>();
};
}
