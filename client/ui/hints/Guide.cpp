/*
 * Lifts a widget over the tutorial's dark page and puts it back. SetGuidePointLayer gives it a
 * canvas of its own, a raycaster and a click listener; a click runs RestoreLayer, which removes
 * these, and then the script's callback. Whether it is lifted is read from mCanvas alone. The rest
 * gives scripts the paths, numbers and places by which they know it.
 */
#include "client/ui/hints/Guide.h"

#include "client/ui/binding/LuaPart.h"
#include "client/ui/hints/Sight.h"
#include "client/ui/pages/UIItemManager.h"
#include "client/ui/pages/UIProxy.h"
#include "client/ui/widgets/EventTriggerListener.h"
#include "engine/core/Describe.h"

using namespace Engine;
using Quillmark::UI::LuaPart;
using Quillmark::UI::UIItemManager;
using Quillmark::UI::UIPageBase;
using Quillmark::UI::UIProxy;

static const auto description =
    Describe<Guide, Component>("Guide")
        .Members<&Guide::guideType, &Guide::guideGroupID, &Guide::guideID, &Guide::partIndex, &Guide::guid,
                 &Guide::isGuide, &Guide::isPart, &Guide::guideName, &Guide::pageId, &Guide::layer, &Guide::path,
                 &Guide::autoGenerateID>()
        .Members<&Guide::GetLuaTableKey, &Guide::GetGuideFullPath, &Guide::ValueChange, &Guide::GetGuideID,
                 &Guide::GetGuideGroupID, &Guide::GetGuideGuid, &Guide::GetGuideLayId, &Guide::ObjectIsPart,
                 &Guide::GetGuidePointLocalPosition, &Guide::GetGuideScreenPoint, &Guide::SetCallBack,
                 &Guide::SetGuidePointLayer, &Guide::ClickGuideButton, &Guide::JumpGuide, &Guide::RestoreLayer>()
        .Defaults<&Guide::ClickGuideButton>({Value()});

std::string Guide::GetLuaTableKey() { return GetGuideFullPath(Transform()); }

// Walks up and puts each name in front, the one that stops it included. The object's own name
// isn't tested, so for a page itself the walk goes on above it. Without a match the path begins at
// the root.
std::string Guide::GetGuideFullPath(const Engine::Transform &aTransform)
{
    path = aTransform.Name();
    for (const Engine::Transform *above = aTransform.Parent(); above; above = above->Parent())
    {
        const std::string &name = above->Name();
        path = name + "/" + path;
        if (name.ends_with("Section") || name.ends_with("Page")) break;
    }
    return path;
}

// Group 3 with id 12 gives 30000 + 1200 = 31200. Numbers of different groups stay apart while ids
// are from 0 to 99. The sum is unsigned because signed overflow would be undefined.
int32_t Guide::ValueChange()
{
    // Whatever templates say, it is a number.
    autoGenerateID = int32_t(uint32_t(guideGroupID) * 10000 + uint32_t(guideID) * 100);
    return autoGenerateID;
}

bool Guide::ObjectIsPart() const { return Owner().Get<LuaPart>(); }

// A place that can't be seen, or missing pages, gives 0, which is also the answer for the exact
// middle.
Vector3 Guide::GetGuideScreenPoint() const
{
    const UIProxy *root = UIProxy::Instance();
    const RectTransform *pages = root ? root->rootGuider.Get() : nullptr;
    Vector2 place;
    const bool isSeen = pages && Sight::PlaceIn(*pages, Transform().Position(), Canvas::CameraAt(Owner()), place);
    return isSeen ? Vector3(place - pages->Rect().Center(), 0) : Vector3(0);
}

void Guide::SetGuidePointLayer()
{
    // A second lift would add the click handler again, and one click would count twice.
    if (mCanvas) return;
    constexpr int32_t OVER_PAGES = 301;
    // Searched from the parent, so that a canvas on the widget itself isn't taken for the one
    // around it.
    const Engine::Transform *parent = Transform().Parent();
    const auto *around = parent ? parent->Owner().GetAbove<Canvas>() : nullptr;
    if (around) Owner().SetLayer(around->Owner().Layer()); // or the screens' camera wouldn't see it
    mCanvas = Owner().GetOrAdd<Canvas>();
    mCanvas->SetSortedAlone(true);
    mCanvas->SetSortingLayer("Guider");
    mCanvas->Order = OVER_PAGES;
    Owner().GetOrAdd<GraphicRaycaster>();
    // It is to stay there when pages come and go.
    if (auto *page = Owner().GetAbove<UIPageBase>()) page->cannotSortCanvas.try_emplace(mCanvas);
    if (const UIPageBase *page = UIItemManager::Instance().GetPage(pageId)) layer = page->LayId;
    EventTriggerListener::GetListener(Owner()).onPointerClick += Bind(this, &Guide::ClickGuideButton);
}

void Guide::RestoreLayer()
{
    if (!mCanvas) return;
    // Done while mCanvas still refers to a living canvas, since it is the key.
    if (auto *page = Owner().GetAbove<UIPageBase>()) page->cannotSortCanvas.erase(mCanvas);
    DestroyNow(Owner().Get<EventTriggerListener>());
    DestroyNow(Owner().Get<GraphicRaycaster>());
    // mCanvas needn't be reset: a Ref tests as false once its object is destroyed, so the widget
    // can be lifted again.
    DestroyNow(mCanvas);
}

void Guide::ClickGuideButton(SceneObject *)
{
    // Comes before the callback, which may lift this widget again; restoring afterwards would undo
    // that.
    RestoreLayer();
    const auto onClick = mOnClick; // a copy: the script may set the next one
    if (!onClick.IsGone()) onClick();
}

void Guide::JumpGuide()
{
    RestoreLayer();
    // Otherwise a later ClickGuideButton would still call the old function.
    mOnClick = nullptr;
}
