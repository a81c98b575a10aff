/*
 * Makes an object ready for its next user. EndUse calls one method of IReused on those components,
 * on the object and below it, that implement it. RemoveListeners deals with the given object
 * alone: it takes the added functions out of its events and delegates, which it finds by the class
 * descriptions and remembers for each class.
 */
#include "engine/scene/IReused.h"

#include "engine/core/DelegateParts.h"
#include "engine/core/Describe.h"
#include "engine/core/InterfaceOf.h"
#include "engine/scene/Event.h"
#include "engine/scene/SceneObject.h"

namespace Engine
{
namespace
{
/// The members by which an object tells others. Where it asks them, such as what may be written in a field, that is a
/// rule of its own, and stays.
std::vector<const Member *> FindListeners(const Class &aType)
{
    const auto tells = [](const Member &aMember)
    {
        // The kind comes first, since Operations may be read as DelegateOperations only for a
        // delegate.
        return aMember.Kind == EMember::FIELD && aMember.Type->Kind == EKind::DELEGATE &&
               static_cast<const DelegateOperations *>(aMember.Type->Operations)->Signature->Result.Type->Kind ==
                   EKind::NONE;
    };
    // These include the events of the bases already; the loop below adds the delegates.
    std::vector<const Member *> found = EventsOf(aType);
    for (const Class *type = &aType; type; type = type->Base)
        for (const Member &member : type->Members)
            if (tells(member)) found.push_back(&member);
    return found;
}

void RemoveFunctions(AnyDelegate &aDelegate)
{
    if (!aDelegate.HasFunctions()) return;
    std::vector<AnyDelegate> parts = PartsOf(aDelegate);
    // Emptying the whole delegate would also drop the parts that hold no functions, so it is
    // joined again from those.
    std::erase_if(parts, [](const AnyDelegate &aPart) { return aPart.HasFunctions(); });
    aDelegate = Join(parts);
}
}

void EndUse(const SceneObject &aObject, void (IReused::*aHow)())
{
    for (Component *component : aObject.GetAllBelow(ClassOf<Component>(), true))
        if (auto *reused = InterfaceOf<IReused>(*component)) (reused->*aHow)();
}

void RemoveListeners(Object &aObject)
{
    // Lists clear their rows while they scroll.
    static std::unordered_map<const Class *, std::vector<const Member *>> known;
    const auto [entry, isNew] = known.try_emplace(&aObject.Type());
    if (isNew) entry->second = FindListeners(aObject.Type());
    for (const Member *member : entry->second)
    {
        // What isn't a delegate in this list came from EventsOf, so it can be read as an event.
        if (member->Type->Kind != EKind::DELEGATE)
        {
            EventOf(aObject, *member).Clear();
            continue;
        }
        RemoveFunctions(*reinterpret_cast<AnyDelegate *>(reinterpret_cast<std::byte *>(&aObject) + member->Offset));
    }
}
}
