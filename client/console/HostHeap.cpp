/*
 * Finds what described things of the client hold and feeds it to a HeapWalk. BeginClass,
 * BeginObject and ParseItem open a thing; Next then looks through those of its fields that may
 * hold more, and ParseItem either opens what a field leads to or just adds its bytes. mOpen runs
 * in step with the walk's stack: a thing that the walk accepts must get one entry here, which Next
 * removes when it returns false. The entries of mTypes stay in place while others are added, so
 * mOpen may point to them.
 */
#include "client/console/HostHeap.h"

#include "client/console/HeldBytes.h"
#include "engine/scene/SceneObject.h"

namespace Quillmark::Framework
{
using namespace Engine;

namespace
{
uint64_t AddressOf(const void *aThing) { return reinterpret_cast<uint64_t>(aThing); }
/// Apart from all addresses, though as far from each other.
uint64_t KeyOf(const Object &aObject) { return uint64_t(1) << 63 | uint64_t(aObject.InstanceId()) << 6; }

std::string_view TypeName(const Class &aClass) { return aClass.IsDescribed() ? aClass.ShortName() : aClass.Label(); }

/// "/Stage/Ship"
void AppendPath(const SceneObject &aObject, std::string &aPath)
{
    std::vector<const SceneObject *> way{&aObject};
    while (const Transform *above = way.back()->Transform().Parent()) way.push_back(&above->Owner());
    for (auto object = way.rbegin(); object != way.rend(); ++object)
    {
        aPath += '/';
        HeapWalk::AppendName(aPath, (*object)->Name());
    }
}
}

bool HostHeap::BeginClass(const Class &aClass)
{
    TypeData &data = mTypes[&aClass.Members]; // another key than that of the class's objects
    data = TypeData::GetStatic(aClass);
    if (!mWalk.Begin(*this, AddressOf(&aClass), data.Size)) return false;
    if (mWithDetail) mWalk.Detail += "static";
    // Address 0 makes Next take a static field's offset as its whole address.
    mOpen.push_back({&data, 0});
    return true;
}

bool HostHeap::BeginObject(Object &aObject)
{
    // Asking for the name may throw. The object is then noted in Errors and left out, so that one
    // failure doesn't end the report.
    try
    {
        HeapWalk::AppendName(mWalk.Path = "[UObj_", aObject.Name());
    }
    catch (const std::exception &error)
    {
        Errors.push_back("[" + std::string(aObject.Type().Label()) + ", " + error.what() + "]");
        return false;
    }
    mWalk.Path += '_';
    HeapWalk::AppendNumber(mWalk.Path, aObject.InstanceId());
    mWalk.Path += ']';
    if (!BeginObject(aObject, "")) return false;
    // Only after Begin, which notes where the thing's detail starts, so that it is cut off again
    // at the end.
    if (!mWithDetail) return true;
    mWalk.Detail += "UObj_"; // the same text as `ToText`, which takes longer
    HeapWalk::AppendName(mWalk.Detail, aObject.Name());
    mWalk.Detail.append(" (").append(aObject.Type().Label()).append(")");
    return true;
}

bool HostHeap::ParseItem(Object *aObject)
{
    if (!aObject || !BeginObject(*aObject, TypeName(aObject->Type()))) return false;
    if (mWithDetail && aObject->Is(ClassOf<Component>()))
        AppendPath(static_cast<Component *>(aObject)->Owner(), mWalk.Detail);
    return true;
}

bool HostHeap::BeginObject(Object &aObject, std::string_view aType)
{
    const TypeData &data = DataOf(aObject.Type());
    if (!mWalk.Begin(*this, KeyOf(aObject), data.Size, aType)) return false;
    mWalk.Add(HeldBytes(aObject));
    mOpen.push_back({&data, AddressOf(&aObject)});
    return true;
}

bool HostHeap::ParseItem(const std::shared_ptr<void> &aRecord, const Class &aClass)
{
    if (!aRecord) return false;
    // A type with operations, such as a list, is handled as a value and leaves no record.
    if (aClass.Self && aClass.Self->Operations) return ParseItem(*aClass.Self, aRecord.get());
    const TypeData &data = DataOf(aClass);
    if (!mWalk.Begin(*this, AddressOf(aRecord.get()), data.Size, TypeName(aClass))) return false;
    // Held weakly, so the report keeps nothing alive, but the next one can tell whether the
    // address still belongs to this record.
    mRecords.push_back({mWalk.Number(), aRecord});
    mOpen.push_back({&data, AddressOf(aRecord.get())});
    return true;
}

// Text and bytes have no line of their own: they add to the thing around them and give false, as
// nothing has begun. Objects, shared records, lists and maps are things themselves, and a Value is
// treated as what is in it.
bool HostHeap::ParseItem(const Type &aType, const void *aValue)
{
    switch (aType.Kind)
    {
    case EKind::TEXT: mWalk.Add(TypeData::Text(static_cast<const std::string *>(aValue)->size())); return false;
    case EKind::BYTES: mWalk.Add(TypeData::List(static_cast<const Bytes *>(aValue)->size(), 1)); return false;
    case EKind::REF: return ParseItem(static_cast<const Handle *>(aValue)->Find());
    case EKind::SHARED: return ParseItem(*static_cast<const std::shared_ptr<void> *>(aValue), *aType.Element);
    case EKind::VALUE:
    {
        const auto &value = *static_cast<const Value *>(aValue);
        if (const auto *text = value.If<std::string>()) return ParseItem(TypeOf<std::string>(), text);
        if (const auto *bytes = value.If<Bytes>()) return ParseItem(TypeOf<Bytes>(), bytes);
        if (const auto *object = value.If<Ref<Object>>()) return ParseItem(object->Get());
        const auto *boxed = value.If<Boxed>();
        return boxed && ParseItem(boxed->Data, *boxed->Type);
    }
    case EKind::LIST:
    case EKind::MAP: return BeginContainer(aType, const_cast<void *>(aValue));
    default: return false;
    }
}

bool HostHeap::BeginContainer(const Type &aType, void *aValue)
{
    const TypeData &item = DataOf(*aType.Item);
    int64_t size;
    if (aType.Kind == EKind::LIST)
        size = TypeData::List(static_cast<const ListOperations *>(aType.Operations)->Count(aValue), item.Size);
    else
    {
        const auto count = int64_t(static_cast<const MapOperations *>(aType.Operations)->Count(aValue));
        // An entry counts as four pointers, a key and an item. With 8-byte pointers, ten entries
        // with keys of 32 and items of 8 bytes add 10 * (32 + 32 + 8) = 720.
        size = aType.Size + count * (int64_t(sizeof(void *[4])) + DataOf(*aType.Key).Size + item.Size);
    }
    // What is first in a thing has the thing's own address.
    if (!mWalk.Begin(*this, AddressOf(aValue) | 1, size, aType.Kind == EKind::LIST ? "List" : "Map", true))
        return false;
    // Starts behind the last field, so that Next fetches the first item before it looks at any.
    mOpen.push_back({&item, 0, item.DynamicSizedFields.size(), &aType, aValue});
    return true;
}

bool HostHeap::FindItem(Open &aContainer)
{
    const Type &type = *aContainer.Container;
    void *item = nullptr;
    if (type.Kind == EKind::LIST)
    {
        const auto &operations = *static_cast<const ListOperations *>(type.Operations);
        // Items without fields that can hold more are fully counted in the list's size, so such a
        // list isn't gone through. Maps are, since their text keys add bytes too.
        const bool isWorthALook = !aContainer.Data->DynamicSizedFields.empty();
        if (isWorthALook && aContainer.NextItem < operations.Count(aContainer.Items))
            item = operations.At(aContainer.Items, aContainer.NextItem);
    }
    else
    {
        const auto &operations = *static_cast<const MapOperations *>(type.Operations);
        aContainer.Key = operations.Next(aContainer.Items, aContainer.Key, &item);
        if (!aContainer.Key) return false;
        if (type.Key->Kind == EKind::TEXT) ParseItem(*type.Key, aContainer.Key);
    }
    aContainer.Address = AddressOf(item);
    aContainer.NextField = 0;
    ++aContainer.NextItem;
    return item;
}

bool HostHeap::Next()
{
    for (Open &open = mOpen.back();;)
    {
        const auto &fields = open.Data->DynamicSizedFields;
        if (open.NextField == fields.size())
        {
            if (open.Container && FindItem(open)) continue;
            mOpen.pop_back();
            return false;
        }
        const TypeData::Field &field = fields[open.NextField++];
        // FindItem has counted on already, hence the - 1: the first item is [0].
        if (open.Container) mWalk.Path.append("[").append(std::to_string(open.NextItem - 1)).append("]");
        mWalk.Path += field.Name;
        // Once this gives true, open must not be used any more, for the new entry may have moved
        // mOpen's memory.
        if (ParseItem(*field.Type, reinterpret_cast<const void *>(open.Address + field.Offset))) return true;
        mWalk.CutPath();
    }
}

template <class T>
const TypeData &HostHeap::DataOf(const T &aType)
{
    const auto found = mTypes.find(&aType);
    return found != mTypes.end() ? found->second : mTypes[&aType] = TypeData::Get(aType);
}
}
