/*
 * Gives an object the component that its figure needs: an `Image` for a canvas, a `SpriteRenderer`
 * for the world. The figure is looked for first, so that an object without one stays unchanged;
 * then the component is added, and last the figure is told which kind to use. One overload needs
 * no figure and puts a given asset straight on a new renderer.
 */
#include "client/world/sprites/SpriteUtils.h"

#include "client/core/Log.h"
#include "client/world/sprites/SpriteOf.h"
#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Framework::SpriteAsset
{
using OfFigure = SpriteAssetBase *(SceneObject *);
using OfAsset = SpriteRenderer *(SceneObject *, Object *, const Vector2 &);
// The casts choose between the two overloads of `GenerateSpriteRenderer`, whose address alone
// would be ambiguous.
static const auto description =
    Describe<SpriteUtils>("Quillmark.Framework.SpriteAsset.SpriteUtils")
        .Members<&SpriteUtils::GenerateSpriteImage, static_cast<OfFigure *>(&SpriteUtils::GenerateSpriteRenderer),
                 static_cast<OfAsset *>(&SpriteUtils::GenerateSpriteRenderer), &SpriteUtils::GenerateSpriteAnimRender,
                 &SpriteUtils::GenerateSpriteStaticRender>();

SpriteAssetBase *SpriteUtils::GenerateSpriteImage(SceneObject *aObject)
{
    auto *figure = aObject ? aObject->Get<SpriteAssetBase>() : nullptr;
    if (!figure) return nullptr;
    // The world's renderer is switched off, not removed, so that the figure does not show twice.
    if (SpriteRenderer *renderer = figure->SpriteRender()) renderer->SetEnabled(false);
    aObject->GetOrAdd<Image>();
    figure->SetRenderType(SpriteAssetBase::ERenderType::IMAGE_RENDER);
    return figure;
}

/// Has the object's figure, of any kind, show in the world.
template <class T>
static T *AddRenderer(SceneObject *aObject)
{
    // `T` decides which figures count: asked for a `SpriteAnim`, an object with only a
    // `SpriteStatic` gets no renderer and the result is null.
    T *figure = aObject ? aObject->Get<T>() : nullptr;
    if (!figure) return nullptr;
    aObject->GetOrAdd<SpriteRenderer>();
    figure->SetRenderType(SpriteAssetBase::ERenderType::SPRITE_RENDER);
    return figure;
}

SpriteAssetBase *SpriteUtils::GenerateSpriteRenderer(SceneObject *aObject)
{
    return AddRenderer<SpriteAssetBase>(aObject);
}

SpriteAnim *SpriteUtils::GenerateSpriteAnimRender(SceneObject *aObject) { return AddRenderer<SpriteAnim>(aObject); }

SpriteStatic *SpriteUtils::GenerateSpriteStaticRender(SceneObject *aObject)
{
    auto *figure = AddRenderer<SpriteStatic>(aObject);
    // Shows the first sprite at once, and sets the section back to 0.
    if (figure) figure->SetSpriteDir(0);
    return figure;
}

SpriteRenderer *SpriteUtils::GenerateSpriteRenderer(SceneObject *aObject, Object *aAsset, const Vector2 &aPivot)
{
    if (!aObject || !aAsset)
    {
        Log::Warn("GenerateSpriteRenderer Err! Object or Asset is null!");
        return nullptr;
    }
    // Adds a renderer without looking for one that is there already, unlike the methods for
    // figures.
    auto *renderer = aObject->Add<SpriteRenderer>();
    const bool isPicture = aAsset->Is(ClassOf<Sprite>()) || aAsset->Is(ClassOf<Texture>());
    // Any other asset is logged, but the caller still gets the renderer, with no sprite set.
    if (isPicture) renderer->Sprite = SpriteOf(aAsset, aPivot);
    else Log::Warn("Object " + aObject->Name() + " SetSprite Err! Invalid Asset.");
    return renderer;
}
}
