#pragma once

#include "engine/assets/Kept.h"
#include "engine/core/Maths.h"
#include "engine/render/Lighting.h"
#include "engine/render/Material.h"
#include "engine/render/SortingLayer.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Camera;
class Painter;

/// What cameras can see: the base of all components that draw something where their object is.
class Drawable : public Component
{
public:
    /// Without one, it is drawn as its picture is. Others may show the same one.
    Engine::Material *Material() const { return mMaterial.Get(); }
    void SetMaterial(Engine::Material *aMaterial);
    /// For this drawable alone: a copy that takes the place of an asset, or of what others show too, and then always
    /// the same one.
    Engine::Material *OwnMaterial();

    /// Within the sorting layer, higher ones are drawn over lower ones, equal ones from far to near.
    int32_t Order = 0;
    const std::string &SortingLayer() const { return mLayer.Name(); }
    void SetSortingLayer(const std::string &aName) { mLayer = Engine::SortingLayer(aName); }
    /// The place in that order: lower ones first. All solid things come before all others.
    uint64_t Rank() const;
    static bool IsSolid(uint64_t aRank) { return aRank < FIRST_CLEAR_RANK; }
    /// The rank of what says nothing about its place in that order.
    static const uint64_t USUAL_RANK;

    /// The box around it, in the world.
    virtual Engine::Bounds Bounds() const = 0;
    /// Whether that camera draws it, if it is in its view. None stands for the screen itself, over all cameras.
    virtual bool IsFor(const Camera *aCamera) const { return aCamera != nullptr; }
    /// How far it is from a camera is told by that point of the world.
    virtual Vector3 Place() const;
    /// Of those that are equally far, equal kinds come together: fewer draw calls.
    virtual int32_t Kind() const { return 0; }
    /// The queue of materials that don't say another one.
    virtual int32_t UsualQueue() const { return Engine::Material::CLEAR_QUEUE; }
    virtual void Draw(Painter &aPainter) = 0;

    /// How light falls on it, for shaders that ask.
    virtual Engine::Reception Reception() const;
    virtual bool CastsShadow() const { return false; }

    /// Whether it can lie over all cameras, as screens do.
    virtual bool IsForScreens() const { return false; }
    /// The active ones that can, or can't. Mesh renderers are found by `MeshRenderer::Find`.
    static const std::vector<Drawable *> &Active(bool aForScreens);

    void OnEnable() override;
    void OnDisable() override;

protected:
    void OnEnd() override;

private:
    static constexpr uint64_t FIRST_CLEAR_RANK = uint64_t(1) << 63;

    Kept<Engine::Material> mMaterial;
    Engine::SortingLayer mLayer;
    size_t mPlace = 0; // in its list of active ones
};
}
