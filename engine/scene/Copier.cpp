/*
 * Copies a tree of scene objects so that references within it lead to the copies. `Build` first
 * makes the objects and empty components and notes the pairs; only then are components filled, as
 * one may refer to another that comes later in the tree. `mCopies` is sorted between these passes,
 * because `CopyOf` does a binary search in it. A `Plan`, made once for a class, keeps fields that
 * can be copied cheaply apart from those that need `Assign` and `Redirect`. `mRecords` sees to it
 * that what originals share is shared by their copies too.
 */
#include "engine/scene/Copier.h"

#include "engine/core/Call.h"
#include "engine/scene/Event.h"
#include "engine/scene/RectTransform.h"

#include <algorithm>
#include <cstring>

namespace Engine
{
namespace
{
/// What makes up a record, or a component beyond what all components have; that of the base first.
std::vector<const Member *> StoredMembers(const Class &aType)
{
    // The pointers lead into the class descriptions, and plans keep them, so a description must
    // not change once its class has been copied.
    std::vector<const Member *> members;
    if (aType.Base && aType.Base != &ClassOf<Component>()) members = StoredMembers(*aType.Base);
    for (const Member &member : aType.Members)
        if (member.Stored && member.CanWrite() && member.Kind != EMember::STATIC_FIELD) members.push_back(&member);
    return members;
}

/// Shared records are copied with what holds them, unless a copy could lose a derived class's part.
bool IsOwnRecord(const Class &aType)
{
    return aType.Self && aType.Self->Construct && aType.Self->Copy && !aType.IsObject && !aType.IsPolymorphic;
}

/// Whether a copy of such a value may share something with the original that is to be its own.
bool NeedsRedirecting(const Type &aType)
{
    static std::unordered_map<const Type *, bool> known;
    const auto [entry, isNew] = known.emplace(&aType, true); // until that is known: a record may hold its own kind
    if (!isNew) return entry->second;

    bool needs = false;
    switch (aType.Kind)
    {
    case EKind::REF:
    // What a `Value` holds is known only at run time, so each one has to be looked into.
    case EKind::VALUE: needs = true; break;
    case EKind::POINTER: needs = aType.Element->IsObject; break;
    case EKind::SHARED: needs = IsOwnRecord(*aType.Element); break;
    case EKind::LIST: needs = NeedsRedirecting(*aType.Item); break;
    case EKind::MAP: needs = NeedsRedirecting(*aType.Key) || NeedsRedirecting(*aType.Item); break;
    case EKind::CLASS:
        for (const Member *member : StoredMembers(*aType.Element)) needs |= NeedsRedirecting(*member->Type);
        break;
    default: break;
    }
    // Looked up again, as nested calls may have added entries, and a rehash makes `entry` invalid.
    return known[&aType] = needs;
}

/// What code has connected while running stays with the original.
bool IsWiring(const Type &aType) { return aType.Kind == EKind::DELEGATE || aType.Kind == EKind::FUNCTION; }

// Checks nothing: the caller must know the type from its description.
template <class T>
T &As(void *aValue)
{
    return *static_cast<T *>(aValue);
}
}

class Copier::Plan
{
public:
    // Plans are kept for good. An unordered_map leaves its elements in place when others are
    // added, so the returned references stay valid.
    static const Plan &Of(const Class &aType)
    {
        static std::unordered_map<const Class *, Plan> plans;
        const auto found = plans.find(&aType);
        return found != plans.end() ? found->second : plans.emplace(&aType, Plan(aType)).first->second;
    }

    // Properties come in the last group, so a setter finds the plain fields and references already
    // filled in.
    void Copy(Copier &aCopier, void *aFrom, void *aTo) const
    {
        auto *from = static_cast<std::byte *>(aFrom), *to = static_cast<std::byte *>(aTo);
        for (const auto &[offset, size] : mBytes) std::memcpy(to + offset, from + offset, size);
        for (const Member *member : mReferences)
            As<Handle>(to + member->Offset) = Handle(aCopier.CopyOf(As<Handle>(from + member->Offset).Find()));
        for (const Member *member : mOthers)
            if (member->Kind == EMember::PROPERTY) aCopier.CopyProperty(*member, aFrom, aTo);
            else
            {
                // After this the copy still refers to the originals; `Redirect` then exchanges
                // that in place.
                member->Type->Assign(to + member->Offset, from + member->Offset);
                aCopier.Redirect(*member->Type, to + member->Offset);
            }
    }

private:
    // Picks the cheapest way for each member. Wiring, and fields whose type has no `Assign`, are
    // left as the new object's constructor made them.
    explicit Plan(const Class &aType)
    {
        for (const Member *member : StoredMembers(aType))
        {
            const Type &type = *member->Type;
            if (IsWiring(type) || (member->Kind == EMember::FIELD && !type.Assign)) continue;
            if (member->Kind == EMember::FIELD && type.Kind == EKind::REF && type.IsPlain)
                mReferences.push_back(member);
            else if (member->Kind == EMember::FIELD && type.IsPlain && !NeedsRedirecting(type))
                AddBytes(member->Offset, type.Size);
            else mOthers.push_back(member);
        }
    }

    // Joins neighbours: 4 bytes at 16 and 4 at 20 become one run of 8. A field at 28 begins
    // another, so the gap at 24 is not touched.
    void AddBytes(size_t aOffset, size_t aSize)
    {
        if (!mBytes.empty() && mBytes.back().first + mBytes.back().second == aOffset) mBytes.back().second += aSize;
        else mBytes.emplace_back(aOffset, aSize);
    }

    std::vector<std::pair<size_t, size_t>> mBytes; // runs of plain fields: offset and size
    std::vector<const Member *> mReferences;
    std::vector<const Member *> mOthers;
};

SceneObject *Copier::Copy(const SceneObject &aOriginal)
{
    SceneObject &copy = Build(aOriginal);
    // By the address of the original. From here on, whatever is added must keep this order.
    std::sort(mCopies.begin(), mCopies.end());
    for (const auto &[from, to] : mComponents) Plan::Of(from->Type()).Copy(*this, from, to);
    return &copy;
}

SceneObject &Copier::Build(const SceneObject &aOriginal)
{
    Transform &place = aOriginal.Transform();
    Transform *transform = place.AsRect() ? New<RectTransform>() : New<Transform>();
    transform->Take(place);
    SceneObject &copy = *Objects::Adopt(new SceneObject(*transform));
    copy.mName = aOriginal.mName;
    copy.mActive = aOriginal.mActive;
    mCopies.emplace_back(&aOriginal, &copy);
    mCopies.emplace_back(&place, transform);

    for (Component *component : aOriginal.Components())
    {
        // The transform is listed among the components, but `Take` has dealt with it.
        if (component == &place) continue;
        auto *twin = static_cast<Component *>(component->Type().Create());
        twin->mEnabled = component->mEnabled;
        copy.Attach(*twin);
        mCopies.emplace_back(component, twin);
        mComponents.emplace_back(component, twin);
    }
    for (const Transform *child : place.Children()) Build(child->Owner()).Transform().Attach(transform);
    return copy;
}

// Gives an object of the tree its twin and leaves others to `ForCopies`. If that returns another
// object, the pair is inserted where the search ended, which keeps the order, and later references
// get the same copy. One that stands for itself isn't noted.
Object *Copier::CopyOf(Object *aObject)
{
    if (!aObject) return nullptr;
    const auto place = std::ranges::lower_bound(mCopies, aObject, std::less<>(), &decltype(mCopies)::value_type::first);
    if (place != mCopies.end() && place->first == aObject) return place->second;
    Object *copy = ForCopies(*aObject, *this);
    if (copy != aObject) mCopies.emplace(place, aObject, copy);
    return copy;
}

// The value is redirected before it is written, so the setter meets only the final one. It is read
// completely first, and so `aFrom` and `aTo` may be the same. If getter and setter differ in type,
// a `Value` converts between them.
void Copier::CopyProperty(const Member &aMember, void *aFrom, void *aTo)
{
    auto copy = [&]
    {
        const Result read(aMember.Functions[0], aFrom, nullptr);
        const Type &type = aMember.Takes();
        const Space value(type);
        const Value between = &type == &read.Type() ? Value() : Value::From(read.Type(), read.Get());
        if (&type == &read.Type()) type.Assign(value.Get(), read.Get());
        else if (!between.To(type, value.Get()))
            throw std::logic_error("the setter does not take what the getter gives");
        Redirect(type, value.Get());
        aMember.Write(aTo, value.Get());
    };
    Guard([&] { return "copying " + std::string(aMember.Owner->Name) + "." + std::string(aMember.Name); }, copy);
}

// Works in place, on a value that has been copied already but still refers to the originals.
void Copier::Redirect(const Type &aType, void *aValue)
{
    if (!NeedsRedirecting(aType)) return;
    switch (aType.Kind)
    {
    case EKind::REF:
    {
        const Handle reference(CopyOf(As<Handle>(aValue).Find()));
        aType.Assign(aValue, &reference);
        break;
    }
    case EKind::POINTER:
    {
        Object *object;
        // The slot is declared as a pointer to some class derived from Object. Copying its bytes
        // avoids reading it as another pointer type, but relies on Object lying at the start of
        // that class.
        std::memcpy(&object, aValue, sizeof object);
        object = CopyOf(object);
        std::memcpy(aValue, &object, sizeof object);
        break;
    }
    case EKind::VALUE:
        if (const auto *reference = As<Value>(aValue).If<Ref<Object>>()) As<Value>(aValue) = CopyOf(reference->Get());
        break;
    case EKind::SHARED:
        // Only records that `IsOwnRecord` accepts get here. For others `NeedsRedirecting` is
        // false, and the copy goes on sharing them with the original.
        if (auto &record = As<std::shared_ptr<void>>(aValue)) record = CopyOfRecord(*aType.Element->Self, record);
        break;
    case EKind::LIST:
    {
        const auto &list = *static_cast<const ListOperations *>(aType.Operations);
        for (size_t i = 0; i < list.Count(aValue); ++i) Redirect(*aType.Item, list.At(aValue, i));
        break;
    }
    case EKind::MAP:
    {
        const auto &map = *static_cast<const MapOperations *>(aType.Operations);
        const Space redirected(aType); // a new map, as keys that refer to copied objects change
        void *item = nullptr;
        // A null key begins the walk and ends it. The old map stays untouched meanwhile and is
        // replaced as a whole afterwards.
        for (const void *key = nullptr; (key = map.Next(aValue, key, &item));)
        {
            const Space newKey(*aType.Key);
            aType.Key->Assign(newKey.Get(), key);
            Redirect(*aType.Key, newKey.Get());
            void *newItem = map.Find(redirected.Get(), newKey.Get(), true);
            aType.Item->Assign(newItem, item);
            Redirect(*aType.Item, newItem);
        }
        aType.Assign(aValue, redirected.Get());
        break;
    }
    case EKind::CLASS:
        if (aType.Element->Is(ClassOf<EventBase>())) As<EventBase>(aValue).Clear(); // like other wiring
        // The record is source and target at once: its properties are read, redirected and written
        // back.
        for (const Member *member : StoredMembers(*aType.Element))
            if (member->Kind == EMember::FIELD)
                Redirect(*member->Type, static_cast<std::byte *>(aValue) + member->Offset);
            else if (NeedsRedirecting(*member->Type)) CopyProperty(*member, aValue, aValue);
        break;
    default: break;
    }
}

// Makes one copy of a record however many fields hold it: two components with a common record get
// copies with a common one.
std::shared_ptr<void> Copier::CopyOfRecord(const Type &aType, const std::shared_ptr<void> &aRecord)
{
    const auto [entry, isNew] = mRecords.try_emplace(aRecord.get());
    if (!isNew) return entry->second;
    // Its fields still lead to the originals until `Redirect` has gone through them.
    std::shared_ptr<void> copy = Value::From(aType, aRecord.get()).If<Boxed>()->Data;
    entry->second = copy; // before its fields, which may lead back to it
    Redirect(aType, copy.get());
    return copy;
}
}
