/*
 * Small helpers that switch objects of a screen on and off, find or make their children and copy a
 * rectangle's layout. They keep no state, and those that take a pointer accept null: they then do
 * nothing or return null.
 */
#include "client/objects/UITools.h"

#include "client/objects/EngineExtension.h"

using namespace Engine;

namespace Quillmark::UI
{
void UITools::Show(Transform *aTrans)
{
    if (aTrans) aTrans->Owner().SetActive(true);
}

void UITools::Hide(Transform *aTrans)
{
    if (aTrans) aTrans->Owner().SetActive(false);
}

Transform *UITools::GetChild(Transform *aTrans, const std::string &aSubnode)
{
    return aTrans ? aTrans->Find(aSubnode) : nullptr;
}

SceneObject *UITools::GetChild(SceneObject *aObj, const std::string &aSubnode)
{
    Transform *child = aObj ? aObj->Transform().Find(aSubnode) : nullptr;
    return child ? &child->Owner() : nullptr;
}

Transform &UITools::GetMissingTransform(Transform &aTrans, const std::string &aSubnode)
{
    if (Transform *child = aTrans.Find(aSubnode)) return *child;
    // Only reached when Find has nothing, so a second call with the same plain name returns the
    // child made here.
    Transform &made = SceneObject::Make(aSubnode)->Transform();
    made.SetParent(&aTrans);
    return made;
}

std::string UITools::GetPath(const Transform &aTransform)
{
    return EngineExtension::FullPath(aTransform, nullptr) + "/";
}

// Copies these five values only: aCur keeps its own parent, rotation and scale.
void UITools::SetRectTransform(RectTransform &aCur, const RectTransform &aTemplate)
{
    aCur.SetAnchorMin(aTemplate.AnchorMin());
    aCur.SetAnchorMax(aTemplate.AnchorMax());
    aCur.SetPivot(aTemplate.Pivot());
    aCur.SetSizeDelta(aTemplate.SizeDelta());
    aCur.SetAnchoredPosition3D(aTemplate.AnchoredPosition3D()); // the offsets follow from these
}
}
