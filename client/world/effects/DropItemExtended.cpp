/*
 * Sets up and changes the look of an item whose parts are found by their place among its children:
 * 0 a sprite, 1 a mesh, 2 a second sprite. OnCreate makes sure of a collider and warns if the
 * first sprite is missing. SetSprite and Scale look the children up anew at each call and skip
 * those that aren't there.
 */
#include "client/world/effects/DropItemExtended.h"

#include "client/assets/AssetMgr.h"
#include "client/core/Log.h"
#include "engine/core/Describe.h"
#include "engine/physics/SphereCollider.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/SpriteRenderer.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::Framework::SceneEx
{
static const auto description =
    Describe<DropItemExtended, Component>("Quillmark.Framework.SceneEx.DropItemExtended")
        .Members<&DropItemExtended::SetSprite, &DropItemExtended::LoadSprite, &DropItemExtended::Scale,
                 &DropItemExtended::SetPosition, &DropItemExtended::Stop, &DropItemExtended::OnDestory,
                 &DropItemExtended::mCollider>();

template <class T>
T *DropItemExtended::Find(int32_t aChild) const
{
    const Engine::Transform *child = Transform().Child(aChild);
    return child ? child->Owner().Get<T>() : nullptr;
}

void DropItemExtended::OnCreate()
{
    constexpr float RADIUS = 0.7f;
    // A collider that is set already keeps its radius.
    if (!mCollider)
    {
        mCollider = Owner().Add<SphereCollider>();
        mCollider->SetRadius(RADIUS);
    }
    if (!Find<SpriteRenderer>(0)) Log::Warn(CallName("OnCreate") + ": its first child shows no sprite");
}

void DropItemExtended::SetSprite(Object *aAsset)
{
    if (auto *renderer = Find<SpriteRenderer>(0))
        renderer->Sprite = aAsset && aAsset->Is(ClassOf<Sprite>()) ? static_cast<Sprite *>(aAsset) : nullptr;
}

void DropItemExtended::LoadSprite(const std::string &aPath)
{
    if (Sprite *sprite = AssetMgr::GetAssetSprite(aPath, nullptr)) SetSprite(sprite);
}

void DropItemExtended::Scale(float x, float y)
{
    constexpr float WITHIN_FRAME = 0.55f;
    const auto stretch = [&](Drawable *aDrawable, float aPart)
    {
        if (!aDrawable) return;
        // Written to a material of the drawable's own, so that others with the same material keep
        // their scale.
        Material &material = *aDrawable->OwnMaterial();
        material.Floats["_ScaleX"] = x * aPart;
        material.Floats["_ScaleY"] = y * aPart;
    };
    auto *second = Find<SpriteRenderer>(2);
    // Scale(2, 1) gives the first sprite 1.1 and 0.55 if there is a second one, and 2 and 1 if
    // not.
    stretch(Find<SpriteRenderer>(0), second ? WITHIN_FRAME : 1);
    stretch(Find<MeshRenderer>(1), 1);
    stretch(second, 1);
}

void DropItemExtended::SetPosition(const Vector3 &aPos) { Transform().SetLocalPosition(aPos); }

void DropItemExtended::OnDestory() { Owner().SetActive(false); }
}
