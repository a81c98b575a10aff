#include "client/ui/widgets/TouchPenetrate.h"

#include "engine/core/Describe.h"
#include "engine/ui/EventSystem.h"

#include <algorithm>

namespace Engine
{
static const auto description =
    Describe<TouchPenetrate, Component>("Engine.TouchPenetrate").Members<&TouchPenetrate::PenetrateOneLayer>();

/// Whatever hears of clicks there, from front to back; the world lies behind the screens.
static std::vector<Ref<SceneObject>> ClickedAt(const Vector2 &aPoint)
{
    std::vector<Ref<SceneObject>> found;
    const auto add = [&](SceneObject *aHit)
    {
        SceneObject *object = EventSystem::FindAbove<&IPointerClick::OnPointerClick>(aHit);
        if (object && std::ranges::find(found, Ref(object)) == found.end()) found.push_back(object);
    };
    for (const Graphic *graphic : EventSystem::Hits(aPoint)) add(&graphic->Owner());
    for (const Raycaster *raycaster : std::vector(Raycaster::Active())) add(raycaster->Find(aPoint).Object);
    return found;
}

void TouchPenetrate::OnPointerClick(PointerEvent &aEvent)
{
    // Others below may pass the same click on, too: each object hears of it once.
    static std::vector<Ref<SceneObject>> told;
    struct Round
    {
        const bool IsFirst = told.empty();
        ~Round()
        {
            if (IsFirst) told.clear();
        }
    };
    const Round round;
    told.push_back(&Owner());
    const bool isOneLayer = PenetrateOneLayer;
    for (const Ref<SceneObject> &object : ClickedAt(aEvent.Position))
    {
        if (!EventSystem::Current()) return; // one has switched all input off
        if (!object || std::ranges::find(told, object) != told.end()) continue;
        told.push_back(object);
        object->Tell<&IPointerClick::OnPointerClick>(aEvent);
        if (isOneLayer) return;
    }
}
}
