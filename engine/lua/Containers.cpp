#include "engine/core/Call.h"
#include "engine/core/Console.h"
#include "engine/lua/Box.h"
#include "engine/lua/Crossing.h"
#include "engine/lua/LuaLink.h"

/// Lists, maps and delegates that the host keeps, as scripts see them.
namespace Engine
{
namespace
{
enum class EUse : uint8_t
{
    READ,
    WRITE,
};

struct Container
{
    explicit Container(lua_State *aState, EUse aUse = EUse::READ, int aIndex = 1)
        : Kind(*static_cast<const Type *>(lua_touserdata(aState, lua_upvalueindex(1))))
    {
        const Box *box = Box::At(aState, aIndex);
        if (!box || box->ValueType() != &Kind)
            throw std::invalid_argument("this wants " + Wanted(Kind) + ", not " + Found(aState, aIndex));
        Value = box->Find();
        if (!Value) throw std::runtime_error("the object that this belonged to has ended");
        if (aUse == EUse::WRITE && box->IsConstant) throw std::logic_error("this can only be read");
    }

    template <class Operations>
    const Operations &As() const
    {
        return *static_cast<const Operations *>(Kind.Operations);
    }

    const Type &Kind;
    void *Value;
};

void ReadInto(lua_State *aState, int aIndex, const Type &aType, void *aTarget)
{
    const bool isHole = lua_isnoneornil(aState, aIndex) && Fit(aState, aIndex, aType) <= EFit::LOOSE;
    if (isHole || !Read(aState, aIndex, aType, aTarget))
        throw std::invalid_argument("an item must be " + Wanted(aType) + ", not " + Found(aState, aIndex));
}

/// Keys are exact: nothing is no key, and 1.5 none among whole numbers.
bool ReadKey(lua_State *aState, int aIndex, const Type &aType, void *aTarget)
{
    const EFit fit = lua_isnoneornil(aState, aIndex) ? EFit::NOT : Fit(aState, aIndex, aType);
    return fit > EFit::LOOSE && fit != EFit::CUT && Read(aState, aIndex, aType, aTarget);
}

void PushItem(lua_State *aState, const Container &aList, size_t aIndex)
{
    const Type &item = *aList.Kind.Item;
    PartBox *box = PushLive(aState, item, 1);
    if (!box) return Push(aState, item, aList.As<ListOperations>().At(aList.Value, aIndex));
    box->Holds = Box::EHolds::ITEM; // found anew each time: lists move their items
    box->Index = aIndex;
}

int IndexList(lua_State *aState)
{
    const Container list(aState);
    int whole = 0;
    const lua_Integer index = lua_tointegerx(aState, 2, &whole);
    if (!whole || index < 1 || size_t(index) > list.As<ListOperations>().Count(list.Value)) return 0;
    PushItem(aState, list, size_t(index - 1));
    return 1;
}

int NewIndexList(lua_State *aState)
{
    const Container list(aState, EUse::WRITE);
    const auto &operations = list.As<ListOperations>();
    const size_t count = operations.Count(list.Value);
    const lua_Integer index = luaL_checkinteger(aState, 2);
    if (index < 1 || size_t(index) > count + 1)
        throw std::out_of_range("the list has " + std::to_string(count) + " items");
    if (lua_isnil(aState, 3) && size_t(index) >= count) // takes the last one away, as from a table
    {
        if (size_t(index) == count) operations.Resize(list.Value, count - 1);
        return 0;
    }

    const Space item(*list.Kind.Item); // a misfit must not leave a half-made item behind
    ReadInto(aState, 3, *list.Kind.Item, item.Get());
    if (size_t(index) > count) operations.Resize(list.Value, count + 1);
    list.Kind.Item->Assign(operations.At(list.Value, size_t(index - 1)), item.Get());
    return 0;
}

int CountList(lua_State *aState)
{
    const Container list(aState);
    lua_pushinteger(aState, lua_Integer(list.As<ListOperations>().Count(list.Value)));
    return 1;
}

int NextInList(lua_State *aState)
{
    const lua_Integer index = luaL_optinteger(aState, 2, 0) + 1;
    lua_settop(aState, 1);
    lua_pushinteger(aState, index);
    if (!IndexList(aState)) return 0;
    return 2;
}

int IndexMap(lua_State *aState)
{
    const Container map(aState);
    const Space key(*map.Kind.Key);
    if (!ReadKey(aState, 2, *map.Kind.Key, key.Get())) return 0;
    void *item = map.As<MapOperations>().Find(map.Value, key.Get(), false);
    if (!item) return 0;
    Push(aState, *map.Kind.Item, item);
    return 1;
}

int NewIndexMap(lua_State *aState)
{
    const Container map(aState, EUse::WRITE);
    const Space key(*map.Kind.Key), item(*map.Kind.Item);
    if (!ReadKey(aState, 2, *map.Kind.Key, key.Get()))
        throw std::invalid_argument("a key must be " + Wanted(*map.Kind.Key) + ", not " + Found(aState, 2));
    if (lua_isnil(aState, 3)) return map.As<MapOperations>().Remove(map.Value, key.Get()), 0;
    ReadInto(aState, 3, *map.Kind.Item, item.Get());
    map.Kind.Item->Assign(map.As<MapOperations>().Find(map.Value, key.Get(), true), item.Get());
    return 0;
}

int CountMap(lua_State *aState)
{
    const Container map(aState);
    lua_pushinteger(aState, lua_Integer(map.As<MapOperations>().Count(map.Value)));
    return 1;
}

int NextInMap(lua_State *aState)
{
    const Container map(aState);
    const Space key(*map.Kind.Key);
    const bool first = lua_isnoneornil(aState, 2);
    if (!first && !ReadKey(aState, 2, *map.Kind.Key, key.Get())) return 0;
    void *item = nullptr;
    const void *next = map.As<MapOperations>().Next(map.Value, first ? nullptr : key.Get(), &item);
    if (!next) return 0;
    Push(aState, *map.Kind.Key, next);
    Push(aState, *map.Kind.Item, item);
    return 2;
}

/// `pairs` for a container whose next function is the upvalue.
int Pairs(lua_State *aState)
{
    lua_pushvalue(aState, lua_upvalueindex(1));
    lua_pushvalue(aState, 1);
    return 2;
}

int CallDelegate(lua_State *aState)
{
    const Container delegate(aState);
    const auto &operations = delegate.As<DelegateOperations>();
    // The call goes to a copy: the function may change the delegate, or end its owner.
    const Space copy(delegate.Kind);
    delegate.Kind.Assign(copy.Get(), delegate.Value);
    const Invoker invoke = [](void *aSelf, void *const *aArguments, void *aResult)
    {
        const auto &[kind, value] = *static_cast<std::pair<const Type *, void *> *>(aSelf);
        static_cast<const DelegateOperations *>(kind->Operations)->Call(value, aArguments, aResult);
    };
    std::pair<const Type *, void *> target(&delegate.Kind, copy.Get());
    const Function function{{operations.Signature, invoke}, {}};
    return CallBest(aState, "this function", {&function, 1}, &target, 2);
}

template <void (AnyDelegate::*Change)(const AnyDelegate &)>
int ChangeDelegate(lua_State *aState)
{
    const Container delegate(aState, EUse::WRITE);
    if (lua_isnoneornil(aState, 2) && Change == &AnyDelegate::Add)
    {
        luaL_where(aState, 1);
        Console::Warn(lua_tostring(aState, -1) + std::string("Add was given nothing: is the function's name right?"));
        lua_pop(aState, 1);
    }
    const Space other(delegate.Kind);
    ReadInto(aState, 2, delegate.Kind, other.Get());
    const auto change = [&](void *aDelegate)
    { (static_cast<AnyDelegate *>(aDelegate)->*Change)(*static_cast<AnyDelegate *>(other.Get())); };
    change(delegate.Value);
    const Box &box = *Box::At(aState, 1);
    if (void *place = box.Holds == Box::EHolds::COPY ? nullptr : static_cast<const PartBox &>(box).FindPart())
        if (place != delegate.Value) change(place); // where it was read
    return 0;
}

int EqualDelegates(lua_State *aState)
{
    const auto &kind = *static_cast<const Type *>(lua_touserdata(aState, lua_upvalueindex(1)));
    const Box *left = Box::At(aState, 1), *right = Box::At(aState, 2);
    const bool comparable = left && right && left->ValueType() == &kind && right->ValueType() == &kind;
    const auto *first = static_cast<const AnyDelegate *>(comparable ? left->Find() : nullptr);
    const auto *second = static_cast<const AnyDelegate *>(comparable ? right->Find() : nullptr);
    lua_pushboolean(aState, first && second && first->Equals(*second));
    return 1;
}

/// Sets functions that find the container's type in their upvalue.
void Set(lua_State *aState, const Type &aType, std::initializer_list<luaL_Reg> aFunctions)
{
    for (const auto &[name, function] : aFunctions)
    {
        lua_pushlightuserdata(aState, const_cast<Type *>(&aType));
        lua_pushcclosure(aState, function, 1);
        lua_setfield(aState, -2, name);
    }
}

void SetPairs(lua_State *aState, const Type &aType, lua_CFunction aNext)
{
    lua_pushlightuserdata(aState, const_cast<Type *>(&aType));
    lua_pushcclosure(aState, aNext, 1);
    lua_pushcclosure(aState, Pairs, 1);
    lua_setfield(aState, -2, "__pairs");
}
}

void PushContainerMeta(lua_State *aState, const Type &aType)
{
    if (lua_rawgetp(aState, LUA_REGISTRYINDEX, &aType) == LUA_TTABLE) return;
    lua_pop(aState, 1);
    lua_newtable(aState);
    lua_pushvalue(aState, -1);
    lua_rawsetp(aState, LUA_REGISTRYINDEX, &aType);

    lua_pushcfunction(aState, LuaEntry<CollectBox>);
    lua_setfield(aState, -2, "__gc");
    lua_pushboolean(aState, false);
    lua_setfield(aState, -2, "__metatable");
    if (aType.Kind == EKind::LIST)
    {
        Set(aState, aType,
            {{"__index", LuaEntry<IndexList>}, {"__newindex", LuaEntry<NewIndexList>}, {"__len", LuaEntry<CountList>}});
        SetPairs(aState, aType, LuaEntry<NextInList>);
    }
    else if (aType.Kind == EKind::MAP)
    {
        Set(aState, aType,
            {{"__index", LuaEntry<IndexMap>}, {"__newindex", LuaEntry<NewIndexMap>}, {"__len", LuaEntry<CountMap>}});
        SetPairs(aState, aType, LuaEntry<NextInMap>);
    }
    else
    {
        Set(aState, aType, {{"__call", LuaEntry<CallDelegate>}, {"__eq", LuaEntry<EqualDelegates>}});
        lua_newtable(aState);
        Set(aState, aType,
            {{"Add", LuaEntry<ChangeDelegate<&AnyDelegate::Add>>},
             {"Remove", LuaEntry<ChangeDelegate<&AnyDelegate::Remove>>}});
        lua_setfield(aState, -2, "__index");
    }
}
}
