#pragma once

#include "engine/physics/Touch.h"
#include "engine/scene/Component.h"

struct btDbvtNode;

namespace Engine
{
/// Something solid for rays to meet. Its shape belongs to the object's space: it moves, turns and is scaled with that.
class Collider : public Component
{
public:
    /// In the object's space, as the ray.
    virtual std::optional<Touch> Meet(const Ray &aRay) const = 0;
    virtual Bounds Extent() const = 0;

    void OnEnable() override;
    void OnDisable() override;

protected:
    /// Writes a field that the shape depends on.
    template <class T>
    void Store(T &aField, T aValue)
    {
        aField = std::move(aValue);
        Reshape();
    }

private:
    friend class Physics;

    void Reshape();

    btDbvtNode *mLeaf = nullptr; // in the tree of all bounds; none without a real place
    Matrix mFromWorld{1};
};
}
