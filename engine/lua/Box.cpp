/*
 * Builds the userdata through which Lua holds host values, finds the value behind each one, and
 * ends it when Lua collects it. The Push functions leave a box with its metatable on the stack for
 * the caller to fill in. A part keeps its owner's box alive and asks it for its address at each
 * use, so a chain of parts is followed up to its root.
 */
#include "engine/lua/Box.h"

#include "engine/lua/Callbacks.h"

#include <functional>
#include <utility>

namespace Engine
{
// Its address tells our boxes from foreign userdata; the value doesn't matter.
const char Box::MARK = 0;

static void SetMeta(lua_State *aState, const Class *aClass, const Type *aType)
{
    if (aClass) PushClassMeta(aState, *aClass);
    else PushContainerMeta(aState, *aType);
    lua_setmetatable(aState, -2);
}

Box &Box::Push(lua_State *aState, const Engine::Class &aClass)
{
    Box &box = *new (lua_newuserdatauv(aState, sizeof(Box), 0)) Box;
    box.Class = &aClass;
    SetMeta(aState, &aClass, nullptr);
    return box;
}

ValueBox &ValueBox::Push(lua_State *aState, const Engine::Class *aClass, const Engine::Type &aType)
{
    // The copy lies right behind the box, in the same block. Address stays null until the caller
    // has built it there, and CollectBox then destroys nothing.
    ValueBox &box = *new (lua_newuserdatauv(aState, sizeof(ValueBox) + aType.Size, 0)) ValueBox;
    box.Class = aClass;
    box.Holds = EHolds::COPY;
    box.Type = &aType;
    SetMeta(aState, aClass, &aType);
    return box;
}

PartBox &PartBox::Push(lua_State *aState, const Engine::Class *aClass, const Engine::Type *aType, int aOwner)
{
    // Made absolute, as the pushes below would shift an index counted from the top.
    const int owner = aOwner ? lua_absindex(aState, aOwner) : 0;
    // The number of slots, not one slot: FUNCTIONS is 2, which leaves room for OWNER at 1 as well.
    const int references = aType && aType->Kind == EKind::DELEGATE ? FUNCTIONS : owner ? OWNER : 0;
    PartBox &box = *new (lua_newuserdatauv(aState, sizeof(PartBox), references)) PartBox;
    box.Class = aClass;
    box.Holds = EHolds::PART;
    box.Type = aType;
    if (owner)
    {
        lua_pushvalue(aState, owner);
        lua_setiuservalue(aState, -2, OWNER); // the owner's box stays as long as this one points to it
        box.Owner = Box::At(aState, owner);
        box.IsConstant = box.Owner->IsConstant;
    }
    SetMeta(aState, aClass, aType);
    return box;
}

const Type *Box::ValueType() const
{
    return Holds == EHolds::OBJECT ? nullptr : static_cast<const ValueBox *>(this)->Type;
}

std::shared_ptr<void> Box::Share() const
{
    return Holds == EHolds::SHARED ? static_cast<const PartBox *>(this)->Shared : nullptr;
}

void PartBox::ShowPart(void *aPart)
{
    Holds = EHolds::PART;
    Address = aPart;
    const auto *owner = Owner ? static_cast<std::byte *>(Owner->Find()) : nullptr;
    const size_t size = !owner ? 0 : Owner->Class ? Owner->Class->Size : Owner->ValueType()->Size;
    // std::less orders pointers even into unrelated blocks, which a plain < needn't. With an owner
    // of 24 bytes, a part at byte 8 becomes a FIELD, and one at byte 24 stays a PART.
    if (std::less<>()(aPart, owner) || !std::less<>()(aPart, owner + size)) return;
    Holds = EHolds::FIELD; // found anew each time, since the owner may be an item of a list
    Index = size_t(static_cast<std::byte *>(aPart) - owner);
}

void *PartBox::Find() const
{
    if (!Owner) return Address;
    void *owner = Owner->Find();
    if (!owner || Holds == EHolds::PART) return owner ? Address : nullptr;
    if (Holds == EHolds::FIELD) return static_cast<std::byte *>(owner) + Index;
    const auto &operations = *static_cast<const ListOperations *>(Owner->ValueType()->Operations);
    // Checked at each use, since the list may have become shorter since the box was made.
    return Index < operations.Count(owner) ? operations.At(owner, Index) : nullptr;
}

PartBox *PushLive(lua_State *aState, const Type &aType, const void *aValue, int aOwner)
{
    if (aType.Kind == EKind::DELEGATE) return &PushCallback(aState, aType, aValue, aOwner);
    const bool isRecord = aType.Kind == EKind::CLASS && aType.Element->IsDescribed() && !aType.Element->IsValue;
    const bool isContainer = aType.Kind == EKind::LIST || aType.Kind == EKind::MAP;
    if (!isRecord && !isContainer) return nullptr;
    return &PartBox::Push(aState, isRecord ? aType.Element : nullptr, &aType, aOwner);
}

int CollectBox(lua_State *aState)
{
    Box *box = Box::At(aState, 1);
    if (!box) return 0; // `debug` has put the metatable on something else
    if (box->Holds == Box::EHolds::OBJECT)
    {
        if (box->Class->CountKeepers) box->Class->CountKeepers(box->Target.Get(), -1);
        return 0;
    }
    auto &value = static_cast<ValueBox &>(*box);
    // Lua frees the block without running destructors, so what it holds is ended here. The address
    // is cleared first, so that a second call destroys no copy twice and later lookups of a copy
    // find none.
    void *address = std::exchange(value.Address, nullptr);
    if (box->Holds != Box::EHolds::COPY) static_cast<PartBox &>(value).Shared.reset();
    else if (address) value.Type->Destruct(address);
    return 0;
}
}
