/*
 * Answers what lies under a pointer by asking the current event system, which may be missing.
 */
#include "client/ui/helper/UnderPointer.h"

#include "engine/render/Screen.h"

using namespace Engine;

namespace Quillmark::UI
{
std::vector<Ref<Graphic>> UnderPointer::RaycastResultArr;

bool UnderPointer::IsPointerOnUI()
{
    const EventSystem *system = EventSystem::Current();
    return system && system->IsOverUI(-1);
}

bool UnderPointer::IsOverUI()
{
    // This way out leaves RaycastResultArr as it was, so it may still hold the hits of an earlier
    // call.
    if (!EventSystem::Current()) return true;
    const std::vector<Graphic *> hits = EventSystem::Hits(Input::MousePosition());
    // Kept as Refs, since graphics may be destroyed before a script reads the list.
    RaycastResultArr.assign(hits.begin(), hits.end());
    return !hits.empty();
}

SceneObject *UnderPointer::GetPointerUISceneNode(const PointerEvent *aEvent)
{
    if (!aEvent || !EventSystem::Current()) return nullptr;
    // Takes the event's own position, as the mouse may have moved on since.
    const std::vector<Graphic *> hits = EventSystem::Hits(aEvent->Position);
    return hits.empty() ? nullptr : &hits.front()->Owner();
}

bool UnderPointer::IsMouseInScreen()
{
    const Vector2 place = Input::MousePosition(), screen = Screen::Size();
    return place.x >= 0 && place.y >= 0 && place.x <= screen.x && place.y <= screen.y;
}
}
