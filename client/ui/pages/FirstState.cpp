/*
 * Takes a snapshot of scene objects and puts it back later. Remember notes an object, its direct
 * children, and the stored, writable, non-static members of its components and of the object
 * itself. Restore first removes what has been added since, then writes the values back in the
 * order in which they were taken.
 */
#include "client/ui/pages/FirstState.h"

#include "engine/core/Call.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::UI
{
void FirstState::Remember(SceneObject &aObject)
{
    mObjects.emplace_back(&aObject);
    for (Transform *child : aObject.Transform().Children()) mChildren.emplace_back(&child->Owner());
    for (Component *component : aObject.Components()) Take(*component, component->Type());
    Take(aObject, aObject.Type());
}

/// The base first: where a rect lies, its own fields tell better.
void FirstState::Take(Object &aThing, const Class &aType)
{
    if (aType.Base) Take(aThing, *aType.Base);
    for (const Member &member : aType.Members)
        if (member.Stored && member.CanWrite() && member.Kind != EMember::STATIC_FIELD)
            mFields.push_back({&aThing, &member, ReadMember(member, &aThing)});
}

void FirstState::Restore() const
{
    for (const Ref<SceneObject> &object : mObjects)
    {
        if (!object) continue;
        // The loop runs over a copy, because destroying a component at once changes the object's
        // own list.
        for (Component *component : std::vector(object->Components()))
            if (std::ranges::find(mFields, component, &Field::Of) == mFields.end()) DestroyNow(component);
        for (const Transform *child : object->Transform().Children())
            if (std::ranges::find(mChildren, &child->Owner()) == mChildren.end()) Destroy(&child->Owner());
    }
    // Things that have ended in the meantime are skipped.
    for (const auto &[thing, member, content] : mFields)
        if (thing) WriteMember(*member, thing.Get(), content);
}
}
