/*
 * Gives Lua scripts live access to lists and maps that stay in host memory, through one metatable
 * per container type. PushContainerMeta builds that table once, keeps it in the registry and hands
 * the metamethods their type as a light userdata upvalue. A metamethod first makes a Container,
 * which checks the userdata at index 1 against that type and finds the value anew, then works
 * through the type's operations. So no host pointer is kept between calls, not even during
 * `pairs`.
 */
#include "engine/core/Call.h"
#include "engine/lua/Callbacks.h"
#include "engine/lua/Crossing.h"
#include "engine/lua/LuaLink.h"

/// Lists and maps that the host keeps, as scripts see them.
namespace Engine
{
namespace
{
// Whether the container is about to be changed; WRITE makes Container refuse a box that is
// constant.
enum class EUse : uint8_t
{
    READ,
    WRITE,
};

// Lives for one metamethod call. Value points into host memory, so it must not outlast that call.
struct Container
{
    explicit Container(lua_State *aState, EUse aUse = EUse::READ, int aIndex = 1)
        : Kind(*static_cast<const Type *>(lua_touserdata(aState, lua_upvalueindex(1))))
    {
        const Box *box = Box::At(aState, aIndex);
        // Types are compared by address, so a list of another item type is refused before its
        // memory could be taken for this one.
        if (!box || box->ValueType() != &Kind)
            throw std::invalid_argument("this wants " + Wanted(Kind) + ", not " + Found(aState, aIndex));
        Value = box->Find();
        if (!Value) throw std::runtime_error("the object that this belonged to has ended");
        if (aUse == EUse::WRITE && box->IsConstant) throw std::logic_error("this can only be read");
    }

    // The cast is unchecked. It holds because PushContainerMeta gives list functions to lists and
    // map functions to the rest.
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
    // Read alone would take nil as 0, false or an empty text, so nil is refused where Fit ranks it
    // no better than LOOSE.
    const bool isHole = lua_isnoneornil(aState, aIndex) && Fit(aState, aIndex, aType) <= EFit::LOOSE;
    if (isHole || !Read(aState, aIndex, aType, aTarget))
        throw std::invalid_argument("an item must be " + Wanted(aType) + ", not " + Found(aState, aIndex));
}

/// Keys are exact: nothing is no key, and 1.5 none among whole numbers.
bool ReadKey(lua_State *aState, int aIndex, const Type &aType, void *aTarget)
{
    // Nil is ruled out by hand, since Fit accepts it for some types, such as a shared pointer.
    const EFit fit = lua_isnoneornil(aState, aIndex) ? EFit::NOT : Fit(aState, aIndex, aType);
    return fit > EFit::LOOSE && fit != EFit::CUT && Read(aState, aIndex, aType, aTarget);
}

// aIndex counts from 0, unlike the script's index. Where PushLive gives no box, the item crosses
// as a plain value.
void PushItem(lua_State *aState, const Container &aList, size_t aIndex)
{
    const Type &item = *aList.Kind.Item;
    const void *value = aList.As<ListOperations>().At(aList.Value, aIndex);
    PartBox *box = PushLive(aState, item, value, 1);
    if (!box) return Push(aState, item, value);
    box->Holds = Box::EHolds::ITEM; // found anew each time: lists move their items
    box->Index = aIndex;
}

int IndexList(lua_State *aState)
{
    const Container list(aState);
    int whole = 0;
    const lua_Integer index = lua_tointegerx(aState, 2, &whole);
    // The test against 1 must stay: 0 would pass the second test and become a huge position once 1
    // is taken off.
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
    // With 3 items, 1 to 3 replace, 4 appends and 5 throws, so no gap can arise.
    if (index < 1 || size_t(index) > count + 1)
        throw std::out_of_range("the list has " + std::to_string(count) + " items");
    // With 3 items, nil at 3 leaves 2 and nil at 4 changes nothing. Nil at 2 goes on as an
    // ordinary item.
    if (lua_isnil(aState, 3) && size_t(index) >= count) // takes the last one away, as from a table
    {
        if (size_t(index) == count) operations.Resize(list.Value, count - 1);
        return 0;
    }

    const Space item(*list.Kind.Item); // a misfit must not leave a half-made item behind
    ReadInto(aState, 3, *list.Kind.Item, item.Get());
    // At is asked only after this, as growing may move the items.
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

// The last index is the only memory of the walk: after 2 it returns 3 and the third item.
// IndexList runs inside this closure and so finds the same upvalue, but it needs the container at
// 1 and the index at 2.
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
    // The false keeps Find from adding an entry for a key that is only looked up.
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
    // Read before Find adds the entry, so that a misfit leaves the map as it was.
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
    // Next goes by the last key, and a null key asks for the first entry.
    const void *next = map.As<MapOperations>().Next(map.Value, first ? nullptr : key.Get(), &item);
    if (!next) return 0;
    Push(aState, *map.Kind.Key, next);
    Push(aState, *map.Kind.Item, item);
    return 2;
}

/// `pairs` for a container whose next function is the upvalue.
int Pairs(lua_State *aState)
{
    // With two results, Lua fills the control value with nil, which both next functions take as
    // the start.
    lua_pushvalue(aState, lua_upvalueindex(1));
    lua_pushvalue(aState, 1);
    return 2;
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

// Two closures are nested: the next function holds the type, and Pairs holds the next function.
void SetPairs(lua_State *aState, const Type &aType, lua_CFunction aNext)
{
    lua_pushlightuserdata(aState, const_cast<Type *>(&aType));
    lua_pushcclosure(aState, aNext, 1);
    lua_pushcclosure(aState, Pairs, 1);
    lua_setfield(aState, -2, "__pairs");
}
}

// Leaves the metatable on the stack. The type's address is the registry key and the functions'
// upvalue, so a Type must outlive the Lua state.
void PushContainerMeta(lua_State *aState, const Type &aType)
{
    if (lua_rawgetp(aState, LUA_REGISTRYINDEX, &aType) == LUA_TTABLE) return;
    lua_pop(aState, 1);
    lua_newtable(aState);
    lua_pushvalue(aState, -1);
    lua_rawsetp(aState, LUA_REGISTRYINDEX, &aType);

    // Scripts get false from getmetatable, and setmetatable raises an error.
    lua_pushboolean(aState, false);
    lua_setfield(aState, -2, "__metatable");
    if (aType.Kind == EKind::DELEGATE) return FillCallbackMeta(aState);
    // Must be set before a userdata gets this table, as Lua marks it for finalizing at that
    // moment.
    lua_pushcfunction(aState, LuaEntry<CollectBox>);
    lua_setfield(aState, -2, "__gc");
    if (aType.Kind == EKind::LIST)
    {
        Set(aState, aType,
            {{"__index", LuaEntry<IndexList>}, {"__newindex", LuaEntry<NewIndexList>}, {"__len", LuaEntry<CountList>}});
        SetPairs(aState, aType, LuaEntry<NextInList>);
    }
    else
    {
        Set(aState, aType,
            {{"__index", LuaEntry<IndexMap>}, {"__newindex", LuaEntry<NewIndexMap>}, {"__len", LuaEntry<CountMap>}});
        SetPairs(aState, aType, LuaEntry<NextInMap>);
    }
}
}
