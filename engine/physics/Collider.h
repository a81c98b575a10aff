#pragma once

#include "engine/physics/Solid.h"
#include "engine/physics/Touch.h"
#include "engine/scene/Component.h"

#include <functional>

struct btDbvtNode;

namespace Engine
{
/// Something solid, which rays and characters meet. Its shape belongs to the object's space: it moves, turns and is
/// scaled with that.
class Collider : public Component
{
public:
    /// In the object's space, as the ray.
    virtual std::optional<Touch> Meet(const Ray &aRay) const = 0;
    virtual Bounds Extent() const = 0;
    /// Hands over the convex parts of which it is made, at least all those within the bounds.
    virtual void Visit(const Bounds &aNear, const std::function<void(const Solid &)> &aVisit) const = 0;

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
