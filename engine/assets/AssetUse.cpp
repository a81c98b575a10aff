/*
 * Walks from the loaded scenes and the static fields to the assets they lead to, and notes these
 * in mSeen. The constructor does the whole walk, so Has answers for that moment only. LookThrough
 * goes down a tree of scene objects, LookInto over the members of one thing, LookAt takes a value
 * apart by the kind of its type, and Follow decides whether an object is entered; they call each
 * other until nothing new turns up. MayLead sorts out beforehand the types that can't lead
 * anywhere, so that their members cost nothing in the walk.
 */
#include "engine/assets/AssetUse.h"

#include "engine/assets/Asset.h"
#include "engine/core/Call.h"
#include "engine/scene/Scene.h"

namespace Engine
{
namespace
{
/// Whether such a value may lead to an asset. Components are found in their scenes.
bool MayLead(const Type &aType)
{
    static std::unordered_map<const Type *, bool> known;
    const auto [entry, isNew] = known.emplace(&aType, true); // until that is known: a record may hold its own kind
    if (!isNew) return entry->second;

    const auto hasLeadingField = [](const Class *aRecord)
    {
        for (const Class *type = aRecord; type; type = type->Base)
            for (const Member &member : type->Members)
                if (member.Kind == EMember::FIELD && MayLead(*member.Type)) return true;
        return false;
    };
    bool leads = false;
    switch (aType.Kind)
    {
    case EKind::VALUE: leads = true; break;
    // A scene object still counts here, as it may be a template; Follow tells these apart.
    case EKind::REF: leads = !aType.Element->Is(ClassOf<Component>()); break;
    case EKind::POINTER: leads = aType.Element->IsObject && !aType.Element->Is(ClassOf<Component>()); break;
    case EKind::SHARED:
    case EKind::CLASS: leads = !aType.Element->IsObject && hasLeadingField(aType.Element); break;
    case EKind::LIST: leads = MayLead(*aType.Item); break;
    case EKind::MAP: leads = MayLead(*aType.Key) || MayLead(*aType.Item); break;
    default: break;
    }
    // Looked up anew, since the calls above may have added entries, and a rehash makes the
    // iterator from emplace invalid.
    return known[&aType] = leads;
}

/// The members of a class that may; worked out once.
const std::vector<const Member *> &LeadingMembers(const Class &aType)
{
    static std::unordered_map<const Class *, std::vector<const Member *>> known;
    const auto [entry, isNew] = known.try_emplace(&aType);
    if (isNew)
        for (const Class *type = &aType; type && type != &ClassOf<Component>(); type = type->Base)
            for (const Member &member : type->Members)
                if ((member.Kind == EMember::FIELD || (member.Kind == EMember::PROPERTY && member.Stored)) &&
                    MayLead(*member.Type))
                    entry->second.push_back(&member);
    return entry->second;
}

const std::vector<const Member *> &LeadingStatics()
{
    // Gathered at the first call: the statics of a class that becomes known later are not among
    // them.
    static const auto all = []
    {
        std::vector<const Member *> members;
        for (const auto &[name, type] : Class::Known())
            for (const Member &member : type->Members)
                if (member.Kind == EMember::STATIC_FIELD && MayLead(*member.Type)) members.push_back(&member);
        return members;
    }();
    return all;
}
}

AssetUse::AssetUse()
{
    for (const Scene *scene : Scene::Loaded())
        for (const Transform *root : scene->Roots()) LookThrough(root->Owner());
    for (const Member *member : LeadingStatics()) LookAt(*member->Type, member->Address);
}

void AssetUse::LookThrough(const SceneObject &aTree)
{
    for (const Component *component : aTree.Components()) LookInto(component->Type(), component);
    for (const Transform *child : aTree.Transform().Children()) LookThrough(child->Owner());
}

void AssetUse::LookInto(const Class &aType, const void *aThing)
{
    for (const Member *member : LeadingMembers(aType))
        if (member->Kind == EMember::FIELD)
            LookAt(*member->Type, static_cast<const std::byte *>(aThing) + member->Offset);
        else
            Guard([&] { return "reading " + std::string(aType.Label()) + "." + std::string(member->Name); },
                  [&]
                  {
                      // A property has no place in the object to read from, so its function is
                      // called and the value it gives is looked at instead.
                      const Result read(member->Functions[0], const_cast<void *>(aThing), nullptr);
                      LookAt(read.Type(), read.Get());
                  });
}

void AssetUse::LookAt(const Type &aType, const void *aValue)
{
    switch (aType.Kind)
    {
    case EKind::REF: return Follow(static_cast<const Handle *>(aValue)->Find());
    case EKind::POINTER:
        if (aType.Element->IsObject) Follow(*static_cast<Object *const *>(aValue));
        return;
    case EKind::VALUE:
    {
        const auto &value = *static_cast<const Value *>(aValue);
        if (const auto *reference = value.If<Ref<Object>>()) Follow(reference->Get());
        // A boxed value whose type has no Self can't be taken apart and is passed over. The others
        // go by the address of their data, so one that two values share is entered once.
        if (const auto *boxed = value.If<Boxed>())
            if (boxed->Type->Self && mSeen.insert(boxed->Data.get()).second)
                LookAt(*boxed->Type->Self, boxed->Data.get());
        return;
    }
    case EKind::SHARED:
    {
        const auto &record = *static_cast<const std::shared_ptr<void> *>(aValue);
        // The insert comes before the descent, so a ring of records ends: from a to b and back to
        // a, the second insert of a fails.
        if (record && mSeen.insert(record.get()).second) LookInto(*aType.Element, record.get());
        return;
    }
    case EKind::LIST:
    {
        const auto &list = *static_cast<const ListOperations *>(aType.Operations);
        auto *items = const_cast<void *>(aValue);
        for (size_t i = 0; i < list.Count(items); ++i) LookAt(*aType.Item, list.At(items, i));
        return;
    }
    case EKind::MAP:
    {
        const auto &map = *static_cast<const MapOperations *>(aType.Operations);
        void *item = nullptr;
        // Next gives the key after the one it is handed, and its item by the last argument; null
        // starts the round and null ends it.
        for (const void *key = nullptr; (key = map.Next(aValue, key, &item));)
        {
            LookAt(*aType.Key, key);
            LookAt(*aType.Item, item);
        }
        return;
    }
    case EKind::CLASS: return LookInto(*aType.Element, aValue);
    default: return;
    }
}

// Only templates and assets lead on. Other scene objects are left alone, since those of loaded
// scenes are reached from their roots.
void AssetUse::Follow(const Object *aObject)
{
    if (!aObject) return;
    if (aObject->Is(ClassOf<SceneObject>()))
    {
        const auto &object = static_cast<const SceneObject &>(*aObject);
        if (object.IsTemplate() && mSeen.insert(aObject).second) LookThrough(object);
    }
    else if (aObject->Is(ClassOf<Asset>()) && mSeen.insert(aObject).second) LookInto(aObject->Type(), aObject);
}
}
