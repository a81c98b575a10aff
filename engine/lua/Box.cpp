#include "engine/lua/Box.h"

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

void *Box::FindItem() const
{
    void *list = Owner->Find();
    const auto &operations = *static_cast<const ListOperations *>(Owner->Type->Operations);
    return list && Index < operations.Count(list) ? operations.At(list, Index) : nullptr;
}
}
