#include "engine/lua/Box.h"

#include <functional>

namespace Engine
{
const char Box::MARK = 0;

Box &Box::Push(lua_State *aState, const Engine::Class *aClass, const Engine::Type *aType, size_t aRoom, int aOwner)
{
    const int owner = aOwner ? lua_absindex(aState, aOwner) : 0;
    Box &box = *new (lua_newuserdatauv(aState, aRoom ? ROOM_AT + aRoom : sizeof(Box), owner ? 1 : 0)) Box;
    box.Class = aClass;
    box.Type = aType;
    if (owner)
    {
        lua_pushvalue(aState, owner);
        lua_setiuservalue(aState, -2, 1); // the owner's box stays as long as this one points to it
        box.Owner = Box::At(aState, owner);
        box.IsConstant = box.Owner->IsConstant;
    }
    if (aClass) PushClassMeta(aState, *aClass);
    else PushContainerMeta(aState, *aType);
    lua_setmetatable(aState, -2);
    return box;
}

void Box::ShowPart(void *aPart)
{
    Holds = EHolds::PART;
    Address = aPart;
    const auto *owner = Owner ? static_cast<std::byte *>(Owner->Find()) : nullptr;
    const size_t size = !owner ? 0 : Owner->Class ? Owner->Class->Size : Owner->Type->Size;
    if (std::less<>()(aPart, owner) || !std::less<>()(aPart, owner + size)) return;
    Holds = EHolds::FIELD; // found anew each time, since the owner may be an item of a list
    Index = size_t(static_cast<std::byte *>(aPart) - owner);
}

void *Box::FindInOwner() const
{
    void *owner = Owner->Find();
    if (!owner || Holds == EHolds::PART) return owner ? Address : nullptr;
    if (Holds == EHolds::FIELD) return static_cast<std::byte *>(owner) + Index;
    const auto &operations = *static_cast<const ListOperations *>(Owner->Type->Operations);
    return Index < operations.Count(owner) ? operations.At(owner, Index) : nullptr;
}

Box *PushLive(lua_State *aState, const Type &aType, int aOwner)
{
    const bool isRecord = aType.Kind == EKind::CLASS && aType.Element->IsDescribed() && !aType.Element->IsValue;
    const bool isContainer = aType.Kind == EKind::LIST || aType.Kind == EKind::MAP || aType.Kind == EKind::DELEGATE;
    if (!isRecord && !isContainer) return nullptr;
    return &Box::Push(aState, isRecord ? aType.Element : nullptr, &aType, 0, aOwner);
}

int CollectBox(lua_State *aState)
{
    Box *box = Box::At(aState, 1);
    if (!box) return 0; // `debug` has put the metatable on something else
    if (box->Holds == Box::EHolds::COPY && box->Address) box->Type->Destruct(box->Address);
    box->Address = nullptr;
    box->Share.reset();
    return 0;
}
}
