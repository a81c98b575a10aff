/*
 * Copies, reparents and searches scene objects for screens. Copying and reparenting both end by
 * setting the scale to 1 and the local position to 0, so nothing of a template's or former
 * parent's placing carries over; rotation isn't reset.
 */
#include "client/ui/helper/ScreenObjects.h"

#include "client/ui/tween/TweenPosition.h"
#include "client/ui/tween/ValueTweens.h"
#include "engine/ui/CanvasGroup.h"

using namespace Engine;

namespace Quillmark::UI
{
SceneObject *ScreenObjects::CreateObj(const SceneObject &aTemplate, Transform *aParent, bool aSetOtherCanvas)
{
    SceneObject *copy = SceneObject::Copy(aTemplate, aParent);
    // Added to the copy, not to the template, so other copies of it still block pointers as
    // before.
    if (aSetOtherCanvas) copy->Add<CanvasGroup>()->BlocksPointers = false;
    copy->Transform().SetLocalScale(Vector3(1));
    copy->Transform().SetLocalPosition(Vector3(0));
    return copy;
}

void ScreenObjects::SetParent(Transform &aChild, Transform *aParent)
{
    aChild.SetParent(aParent);
    aChild.SetLocalScale(Vector3(1));
    aChild.SetLocalPosition(Vector3(0));
}

UITweener *ScreenObjects::GetTweener(const SceneObject &aObject, int32_t aTweenType, const std::string &aName)
{
    // A name wins over the kind: if no movement has it, the answer is null, even when one of the
    // given kind exists.
    if (!aName.empty())
    {
        for (Component *component : aObject.Components())
            if (auto *tweener = dynamic_cast<UITweener *>(component); tweener && tweener->tweenName == aName)
                return tweener;
        return nullptr;
    }
    // Kinds without a case, 5 among them, give null.
    switch (aTweenType)
    {
    case 1: return aObject.Get<TweenPosition>();
    case 2: return aObject.Get<TweenAlpha>();
    case 3: return aObject.Get<TweenScale>();
    case 4: return aObject.Get<TweenRotation>();
    case 6: return aObject.Get<TweenSizeDelta>();
    default: return nullptr;
    }
}
}
