#pragma once

#include "client/core/TypedPool.h"

#include "engine/scene/Component.h"

namespace Quillmark::Pool
{
/// Gives its scene object back to where such objects are pooled, by `Extension::Recycle`.
class GoCall : public Engine::Component, public IPoolObject
{
public:
    bool HasMask() const { return mHasMask; }
    void SetHasMask(bool aHasMask) { mHasMask = aHasMask; }

    using Component::OnCreate;
    void OnCreate(const Engine::Value & /*aState*/) override {}
    void OnRecycle(const Engine::Value & /*aState*/) override {}
    /// Does nothing if the object has ended.
    void Recycle(const Engine::Value &aState) override;

private:
    bool mHasMask = false;
};
}
