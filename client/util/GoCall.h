#pragma once

#include "client/core/Hook.h"
#include "client/util/IPoolObject.h"

#include "engine/scene/Component.h"

namespace Quillmark::Pool
{
/// Gives its scene object back to where such objects are pooled.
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

    static Hook<void(Engine::SceneObject *aObject, const Engine::Value &aState)> Recycler;

private:
    bool mHasMask = false;
};
}
