#pragma once

#include "client/assets/legacy/Response.h"

namespace Quillmark::Asset
{
/// A way to come by assets. Each that is found is held until it is given back.
class IApproach
{
public:
    virtual ~IApproach() = default;

    /// The first object of that class in the file, or none.
    virtual Engine::Object *RequestSync(const std::string &aKey, const Engine::Class &aType) = 0;
    virtual void RequestAsync(const std::string &aKey, const Response &aResponse) = 0;
    virtual void Return(const std::string &aKey, int32_t aTimes) = 0;
    virtual bool IsAssetExist(const std::string &aKey) = 0;
    /// Soon, all at once; otherwise that takes its time.
    virtual void UnloadUnused() = 0;
    /// Is called once a frame.
    virtual void Update() = 0;

    template <class M>
    M *RequestSyncT(const std::string &aKey)
    {
        return static_cast<M *>(RequestSync(aKey, Engine::ClassOf<M>()));
    }
    template <class M>
    void RequestAsyncT(const std::string &aKey, const Callback<M> &aCallback, const Engine::Value &aState)
    {
        const auto answer = [aCallback](bool aValid, const Result<> &aResult) {
            aCallback(aValid, {aResult.Key, aResult.State, static_cast<M *>(aResult.Asset.Get())});
        };
        RequestAsync(aKey, {aState, answer, &Engine::ClassOf<M>()});
    }
};
}
