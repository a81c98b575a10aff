#pragma once

#include "engine/physics/SphereCollider.h"
#include "engine/scene/SceneObject.h"

namespace Quillmark::Framework::SceneEx
{
/// Something that lies about to be picked up. Its first child shows what it is, as a sprite; the second may be a mesh
/// that frames it, and the third another sprite. Rays meet it.
class DropItemExtended : public Engine::Component
{
public:
    /// The collider by which rays meet the item. Copies have theirs already.
    Engine::Ref<Engine::SphereCollider> mCollider;

    /// Anything but a sprite takes away the one that is there.
    void SetSprite(Engine::Object *aAsset);
    /// Shows the sprite of that path. Without such a one, all stays as it is.
    void LoadSprite(const std::string &aPath);
    /// For shaders that take "_ScaleX" and "_ScaleY". Of two sprites, the first is about half as large.
    void Scale(float x, float y);
    /// Sets the place in the parent.
    void SetPosition(const Engine::Vector3 &aPos);

    /// Does nothing.
    void Stop() {}
    /// Hides it.
    void OnDestory();

    void OnCreate() override;

private:
    template <class T>
    T *Find(int32_t aChild) const;
};
}
