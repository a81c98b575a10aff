/*
 * Moves values between C++ and Lua in both directions, steered at run time by a Type. Push turns
 * the value at an address into a Lua value, Fit ranks how well a Lua value suits a type, Read
 * writes it into prepared memory or returns false, and ReadValue lets the Lua value decide the
 * type. Lists and maps call these again for their items and keys. Objects and shared records go
 * through two weak registry tables, so that the same thing keeps the same userdata while that
 * lives. Wanted and Found word the two halves of an error message.
 */
#include "engine/lua/Crossing.h"

#include "engine/core/Call.h"
#include "engine/lua/Callbacks.h"
#include "engine/lua/LuaFunction.h"
#include "engine/lua/LuaLink.h"
#include "engine/lua/LuaTable.h"

#include <charconv>
#include <cmath>
#include <cstring>
#include <optional>

namespace Engine
{
namespace
{
template <class T>
const T &As(const void *aValue)
{
    return *static_cast<const T *>(aValue);
}

void *PointerAt(const void *aPlace)
{
    void *pointer; // copied as bytes: its real type is a pointer to some class
    std::memcpy(&pointer, aPlace, sizeof pointer);
    return pointer;
}

/// The keys of the tables in which Lua finds the userdata of objects and records again.
const char OBJECTS = 0, SHARES = 0;

/// Finds the userdata that already stands for the thing of that key, or puts one with the given maker. The table's
/// values are weak.
template <class Key, class Make>
void PushOnce(lua_State *aState, const char &aTable, Key aKey, const Class &aClass, Make &&aMake)
{
    // The table stays on the stack below all that follows, and lua_remove drops it at both exits,
    // so that one userdata remains.
    if (lua_rawgetp(aState, LUA_REGISTRYINDEX, &aTable) != LUA_TTABLE)
    {
        lua_pop(aState, 1);
        lua_newtable(aState);
        // Weak values let a userdata be collected although it is listed here; the next push then
        // makes a new one.
        lua_createtable(aState, 0, 1);
        lua_pushliteral(aState, "v");
        lua_setfield(aState, -2, "__mode");
        lua_setmetatable(aState, -2);
        lua_pushvalue(aState, -1);
        lua_rawsetp(aState, LUA_REGISTRYINDEX, &aTable);
    }
    auto get = [&]
    {
        if constexpr (std::is_pointer_v<Key>) return lua_rawgetp(aState, -1, aKey);
        else return lua_rawgeti(aState, -1, aKey);
    };
    if (get() == LUA_TUSERDATA)
    {
        Box &box = *static_cast<Box *>(lua_touserdata(aState, -1));
        if (box.Class != &aClass && aClass.IsObject) // another object has taken the place of the one that it stood for
        {
            box.Class = &aClass;
            PushClassMeta(aState, aClass);
            lua_setmetatable(aState, -2);
        }
        // Two shared things of different classes can have one address, such as a record and its
        // first field. The entry then fails this test, and the newer userdata replaces it in the
        // table.
        if (box.Class == &aClass) return lua_remove(aState, -2);
    }
    lua_pop(aState, 1);
    // aMake must leave exactly one value on top, as the index -3 below counts on the table being
    // right under the new userdata and its copy.
    aMake();
    lua_pushvalue(aState, -1);
    if constexpr (std::is_pointer_v<Key>) lua_rawsetp(aState, -3, aKey);
    else lua_rawseti(aState, -3, aKey);
    lua_remove(aState, -2);
}

void PushObject(lua_State *aState, Object *aObject)
{
    if (!aObject) return lua_pushnil(aState);
    const Ref<Object> handle(aObject);
    PushOnce(aState, OBJECTS, lua_Integer(handle.Key()), aObject->Type(),
             [&]
             {
                 Box::Push(aState, aObject->Type()).Target = handle;
                 // This runs in the maker, so it counts userdata and not pushes: an object pushed
                 // three times while its userdata lives adds 1.
                 if (aObject->Type().CountKeepers) aObject->Type().CountKeepers(aObject, 1);
             });
}

// A script's function comes back as the very Lua function that it was, not as a wrapper. A null
// pointer fails the cast too and gives nil.
void PushFunction(lua_State *aState, const std::shared_ptr<const Callable> &aFunction)
{
    if (const auto *function = dynamic_cast<const LuaFunction *>(aFunction.get()))
        function->Reference()->PushTo(aState);
    else lua_pushnil(aState); // no host function is kept as a bare `Callable`
}

// The order matters: what wraps a Lua value is unwrapped first, then copied kinds cross without
// identity, and only the rest gets a userdata that shares ownership. While it lives, that share
// keeps the address from being used again, which is why the address can serve as the key.
void PushShared(lua_State *aState, std::shared_ptr<void> aShared, const Class &aClass)
{
    if (!aShared) return lua_pushnil(aState);
    if (aClass.Is(ClassOf<LuaTable>())) return Push(aState, TypeOf<LuaTable>(), aShared.get());
    if (aClass.Is(ClassOf<Callable>())) return PushFunction(aState, std::static_pointer_cast<const Callable>(aShared));
    if (aClass.Is(ClassOf<LuaReference>())) return static_cast<const LuaReference *>(aShared.get())->PushTo(aState);
    const bool isCopied = aClass.IsValue || !aClass.IsDescribed(); // vectors and the like, and containers
    if (isCopied && aClass.Self) return Push(aState, *aClass.Self, aShared.get());
    PushOnce(aState, SHARES, static_cast<const void *>(aShared.get()), aClass,
             [&]
             {
                 PartBox &box = PartBox::Push(aState, &aClass, aClass.Self);
                 box.Holds = Box::EHolds::SHARED;
                 // The address must be taken before the move below empties aShared.
                 box.Address = aShared.get();
                 box.Shared = std::move(aShared);
             });
}

void PushCopy(lua_State *aState, const Class *aClass, const Type &aType, const void *aValue)
{
    if (!aType.Copy) throw std::logic_error(std::string(aType.Element->Name) + " can't be copied into a script");
    // Goes through a Boxed value and PushShared, so the copy lives in a shared_ptr. PushShared
    // doesn't copy such a class again, so the two can't call each other forever.
    if (aClass && aClass->IsDescribed() && !aClass->IsValue) // the host may keep it together with the script
        return Push(aState, Value::From(aType, aValue));
    ValueBox &box = ValueBox::Push(aState, aClass, aType);
    aType.Copy(box.Behind(), aValue);
    // Set only once Copy has succeeded, so that it can't name a half-made value.
    box.Address = box.Behind();
}

// Makes a fresh table, so what a script changes in it doesn't reach the host's list. Host item 0
// becomes item 1.
void PushList(lua_State *aState, const Type &aType, const void *aList)
{
    const auto &list = As<ListOperations>(aType.Operations);
    const size_t count = list.Count(aList);
    lua_createtable(aState, int(count), 0);
    for (size_t i = 0; i < count; ++i)
    {
        Push(aState, *aType.Item, list.At(const_cast<void *>(aList), i));
        lua_rawseti(aState, -2, lua_Integer(i + 1));
    }
}

void PushMap(lua_State *aState, const Type &aType, const void *aMap)
{
    const auto &map = As<MapOperations>(aType.Operations);
    lua_createtable(aState, 0, int(map.Count(aMap)));
    void *item = nullptr;
    // Next starts from a null key and returns null at the end, so an empty map skips the loop. The
    // key it returned goes back into it, so the map must not change during the walk.
    for (const void *key = nullptr; (key = map.Next(aMap, key, &item));)
    {
        Push(aState, *aType.Key, key);
        Push(aState, *aType.Item, item);
        // Pops key and item, which leaves the table on top for the next round.
        lua_rawset(aState, -3);
    }
}

// An empty delegate is nil and a script's function comes back as itself; what remains is a host
// function, which needs a callback.
void PushDelegate(lua_State *aState, const Type &aType, const void *aDelegate)
{
    const auto &delegate = As<AnyDelegate>(aDelegate);
    if (!delegate) return lua_pushnil(aState);
    if (const auto function = delegate.Function()) return PushFunction(aState, function);
    PushCallback(aState, aType, aDelegate);
}

bool IsCallable(lua_State *aState, int aIndex)
{
    if (lua_isfunction(aState, aIndex)) return true;
    // luaL_getmetafield pushes nothing when the field is missing, so only the other path has
    // something to pop.
    if (luaL_getmetafield(aState, aIndex, "__call") == LUA_TNIL) return false;
    lua_pop(aState, 1);
    return true;
}

// Works on a copy on top of the stack, so aIndex may be relative and the value stays where it is.
std::shared_ptr<const LuaReference> Refer(lua_State *aState, int aIndex)
{
    lua_pushvalue(aState, aIndex);
    return std::make_shared<const LuaReference>(aState);
}

/// The box there, if its value lives and is of that class.
Box *BoxOf(lua_State *aState, int aIndex, const Class &aClass)
{
    Box *box = Box::At(aState, aIndex);
    return box && box->Class && box->Class->Is(aClass) && box->Find() ? box : nullptr;
}

/// Nothing, or an object of the type's class that has ended.
bool IsNone(lua_State *aState, int aIndex, const Type &aType)
{
    if (lua_isnoneornil(aState, aIndex)) return true;
    const Box *box = Box::At(aState, aIndex);
    // Because of this, an ended object passed for a pointer gives null and no error. A record
    // whose owner has ended gets no such leave.
    return box && box->Holds == Box::EHolds::OBJECT && box->Class->Is(*aType.Element) && !box->Find();
}

/// The number there without its fraction; none if there is no number, or one beyond 64 bits.
std::optional<lua_Integer> WholeAt(lua_State *aState, int aIndex)
{
    int fits = 0;
    // Takes 3, 3.0 and the string "3", but fails on 2.7, which the conversion further down cuts to
    // 2, as it cuts -2.7 to -2.
    if (const lua_Integer whole = lua_tointegerx(aState, aIndex, &fits); fits) return whole;
    // Nothing counts as 0, so callers for whom nil is no number, such as ReadEnum, must test for
    // it first.
    if (lua_isnoneornil(aState, aIndex)) return 0;
    const lua_Number number = lua_tonumberx(aState, aIndex, &fits);
    // 2^63 itself is left out: it is one beyond the largest 64-bit integer, and converting it
    // would be undefined. NaN fails both comparisons.
    if (fits && number >= -0x1p63 && number < 0x1p63) return lua_Integer(number);
    return {};
}

// A range test on 64 bits would refuse the negative numbers that Push makes of large unsigned
// ones.
template <class T>
bool Holds(lua_Integer aNumber)
{
    return sizeof(T) == sizeof aNumber || std::in_range<T>(aNumber); // of 64 bits, scripts see the bits alone
}

// 300 fails for UINT8 and -1 for UINT32. The default serves the 64-bit kinds.
bool Holds(EKind aKind, lua_Integer aNumber)
{
    switch (aKind)
    {
    case EKind::INT8: return Holds<int8_t>(aNumber);
    case EKind::UINT8: return Holds<uint8_t>(aNumber);
    case EKind::INT16: return Holds<int16_t>(aNumber);
    case EKind::UINT16: return Holds<uint16_t>(aNumber);
    case EKind::INT32: return Holds<int32_t>(aNumber);
    case EKind::UINT32: return Holds<uint32_t>(aNumber);
    default: return true;
    }
}

bool ReadWhole(lua_State *aState, int aIndex, const Type &aType, void *aTarget)
{
    const auto number = WholeAt(aState, aIndex);
    if (!number || !Holds(aType.Kind, *number)) return false;
    // Needs a little-endian machine. After the range test, the bytes left out hold only zeros or
    // the sign: -2 for an INT16 writes FE FF and drops six times FF.
    std::memcpy(aTarget, &*number, aType.Size); // the lowest bytes come first
    return true;
}

bool ReadEnum(lua_State *aState, int aIndex, const Type &aType, void *aTarget)
{
    // WholeAt would turn nil into 0, which could then pass as an enumerator. The item type is the
    // whole number that the enum is stored as.
    const auto number = lua_isnoneornil(aState, aIndex) ? std::nullopt : WholeAt(aState, aIndex);
    return number && aType.Element->HasNumber(*number) && ReadWhole(aState, aIndex, *aType.Item, aTarget);
}

template <class T>
bool ReadFloat(lua_State *aState, int aIndex, void *aTarget)
{
    int fits = 0;
    // Gives 0 on failure, which is what nil becomes. A string such as "2.5" is converted.
    const lua_Number number = lua_tonumberx(aState, aIndex, &fits);
    if (!fits && !lua_isnoneornil(aState, aIndex)) return false;
    *static_cast<T *>(aTarget) = T(number);
    return true;
}

/// As people write it. Lua shows 14 digits, as behind them lies what computing has left; but a float of the host's is
/// no more exact than its own few.
std::string Written(lua_Number aNumber)
{
    constexpr int DIGITS = 14;
    // Writes 3.0 as 3. From 2^63 on the cast would overflow, so those numbers take the longer way.
    if (aNumber == std::trunc(aNumber) && std::abs(aNumber) < 0x1p63) return std::to_string(lua_Integer(aNumber));
    char digits[32];
    const char *end = std::to_chars(digits, std::end(digits), aNumber, std::chars_format::general, DIGITS).ptr;
    // Stays the number itself if from_chars can't read the digits back.
    lua_Number rounded = aNumber;
    std::from_chars(digits, end, rounded);
    const float single = float(aNumber);
    // 0.1 + 0.2 is 0.30000000000000004; its 14 digits read back as 0.3, and that is written. The
    // float 0.1f arrives as 0.10000000149011612, which 14 digits don't hold but a float does, so
    // it is written as a float.
    return rounded != aNumber && single == aNumber ? Value(single).ToText() : Value(rounded).ToText();
}

/// A text, a number as one, or nothing: an empty one.
bool ReadText(lua_State *aState, int aIndex, EKind aKind, void *aTarget)
{
    const int kind = lua_type(aState, aIndex);
    if (kind > LUA_TNIL && kind != LUA_TSTRING && kind != LUA_TNUMBER && kind != LUA_TBOOLEAN) return false;
    std::string_view text = ""; // it has an address, unlike an empty view
    if (kind == LUA_TBOOLEAN) text = lua_toboolean(aState, aIndex) ? "true" : "false";
    else if (kind > LUA_TNIL)
    {
        // Whole numbers, and any number read as bytes, are left to lua_tolstring, which itself
        // turns the number on the stack into a string.
        if (kind == LUA_TNUMBER && aKind != EKind::BYTES && !lua_isinteger(aState, aIndex))
        {
            const std::string number = Written(lua_tonumber(aState, aIndex));
            // Taken before the push, after which a relative index would mean another slot.
            const int place = lua_absindex(aState, aIndex);
            lua_pushlstring(aState, number.data(), number.size());
            lua_replace(aState, place); // in place of the number, so that the text lives as long
        }
        size_t length;
        const char *begin = lua_tolstring(aState, aIndex, &length);
        text = {begin, length};
    }
    // Text and bytes are copied. A view points into Lua's own string and holds only while that
    // value stays on the stack.
    if (aKind == EKind::TEXT) *static_cast<std::string *>(aTarget) = text;
    else if (aKind == EKind::BYTES) static_cast<Bytes *>(aTarget)->assign(text.begin(), text.end());
    else *static_cast<std::string_view *>(aTarget) = text;
    return true;
}

/// Copies a container of the very type that the host keeps itself.
bool ReadLive(lua_State *aState, int aIndex, const Type &aType, void *aTarget)
{
    const Box *box = Box::At(aState, aIndex);
    // A box whose value has ended gives false here, and as it is neither a table nor nil, ReadList
    // and ReadMap then refuse it.
    const void *live = box && box->ValueType() == &aType ? box->Find() : nullptr;
    if (live) aType.Assign(aTarget, live);
    return live;
}

// Nil gives an empty list, as its raw length is 0. Items are gathered in a Space and assigned at
// the end, so a misfit leaves aTarget as it was. A hole within the length goes through Read: among
// numbers it becomes 0.
bool ReadList(lua_State *aState, int aIndex, const Type &aType, void *aTarget)
{
    if (ReadLive(aState, aIndex, aType, aTarget)) return true;
    if (!lua_istable(aState, aIndex) && !lua_isnoneornil(aState, aIndex)) return false;

    const auto &list = As<ListOperations>(aType.Operations);
    // Items are pushed above the table, so a negative index must be made absolute first.
    const int table = lua_absindex(aState, aIndex);
    const size_t count = lua_rawlen(aState, table);
    const Space read(aType);
    list.Resize(read.Get(), count);
    for (size_t i = 0; i < count; ++i)
    {
        lua_rawgeti(aState, table, lua_Integer(i + 1));
        const bool fits = Read(aState, -1, *aType.Item, list.At(read.Get(), i));
        lua_pop(aState, 1);
        if (!fits) return false;
    }
    aType.Assign(aTarget, read.Get());
    return true;
}

bool ReadMap(lua_State *aState, int aIndex, const Type &aType, void *aTarget)
{
    if (ReadLive(aState, aIndex, aType, aTarget)) return true;
    const bool isNone = lua_isnoneornil(aState, aIndex);
    if (!lua_istable(aState, aIndex) && !isNone) return false;

    const auto &map = As<MapOperations>(aType.Operations);
    const int table = lua_absindex(aState, aIndex);
    const Space read(aType);
    for (lua_pushnil(aState); !isNone && lua_next(aState, table); lua_pop(aState, 1))
    {
        const Space key(*aType.Key);
        lua_pushvalue(aState, -2); // reading must not change the key that the walk goes by
        const bool fits = Read(aState, -1, *aType.Key, key.Get());
        lua_pop(aState, 1);
        // The item is read straight into its new entry, since only the scratch map can be left
        // incomplete. Keys that read alike share an entry: among text keys, 1 and "1" both become
        // "1", and the one met last wins.
        if (fits && Read(aState, -1, *aType.Item, map.Find(read.Get(), key.Get(), true))) continue;
        // Takes away the key and item of the walk that is broken off.
        lua_pop(aState, 2);
        return false;
    }
    aType.Assign(aTarget, read.Get());
    return true;
}

bool ReadClass(lua_State *aState, int aIndex, const Type &aType, void *aTarget)
{
    // A LuaTable refers to the script's table and copies nothing, so later changes show on both
    // sides. Nil gives an empty one.
    if (aType.Element == &ClassOf<LuaTable>())
    {
        const bool isTable = lua_istable(aState, aIndex);
        if (!isTable && !lua_isnoneornil(aState, aIndex)) return false;
        *static_cast<LuaTable *>(aTarget) = isTable ? LuaTable(Refer(aState, aIndex)) : LuaTable();
        return true;
    }
    Box *box = BoxOf(aState, aIndex, *aType.Element);
    if (!box || !aType.Assign) return false;
    if (!aType.Element->Self && box->ValueType() != &aType) return false; // an event with other arguments
    aType.Assign(aTarget, box->Find());
    return true;
}

bool ReadShared(lua_State *aState, int aIndex, const Type &aType, void *aTarget)
{
    std::shared_ptr<void> share;
    if (!lua_isnoneornil(aState, aIndex))
    {
        Box *box = BoxOf(aState, aIndex, *aType.Element);
        if (!box) return false;
        // A box that can share gives the host the very same record. Otherwise the host gets a
        // copy, whose later changes don't reach the original. The copy is made by the box's own
        // class and not by the wanted one, so a derived record stays whole.
        share = box->Share();
        const Type *type = box->Class->Self;
        if (!share && type && type->Copy)
            share = Value::From(*type, box->Find()).If<Boxed>()->Data; // a part of its owner
        if (!share) return false;
    }
    *static_cast<std::shared_ptr<void> *>(aTarget) = std::move(share);
    return true;
}
}

// Puts one value on the stack or throws. aValue must point at the C++ type that the kind stands
// for, as nothing checks the casts.
void Push(lua_State *aState, const Type &aType, const void *aValue)
{
    switch (aType.Kind)
    {
    case EKind::NONE: return lua_pushnil(aState);
    case EKind::BOOL: return lua_pushboolean(aState, As<bool>(aValue));
    case EKind::INT8: return lua_pushinteger(aState, As<int8_t>(aValue));
    case EKind::UINT8: return lua_pushinteger(aState, As<uint8_t>(aValue));
    case EKind::INT16: return lua_pushinteger(aState, As<int16_t>(aValue));
    case EKind::UINT16: return lua_pushinteger(aState, As<uint16_t>(aValue));
    case EKind::INT32: return lua_pushinteger(aState, As<int32_t>(aValue));
    case EKind::UINT32: return lua_pushinteger(aState, As<uint32_t>(aValue));
    case EKind::INT64: return lua_pushinteger(aState, As<int64_t>(aValue));
    // Keeps the bits: 2^64 - 1 shows as -1, and ReadWhole takes that back as the same number.
    case EKind::UINT64: return lua_pushinteger(aState, lua_Integer(As<uint64_t>(aValue)));
    case EKind::FLOAT: return lua_pushnumber(aState, As<float>(aValue));
    case EKind::DOUBLE: return lua_pushnumber(aState, As<double>(aValue));
    case EKind::ENUM: return Push(aState, *aType.Item, aValue);
    case EKind::TEXT: lua_pushlstring(aState, As<std::string>(aValue).data(), As<std::string>(aValue).size()); return;
    case EKind::TEXT_VIEW:
        lua_pushlstring(aState, As<std::string_view>(aValue).data(), As<std::string_view>(aValue).size());
        return;
    case EKind::BYTES:
        lua_pushlstring(aState, reinterpret_cast<const char *>(As<Bytes>(aValue).data()), As<Bytes>(aValue).size());
        return;
    case EKind::VALUE: return Push(aState, As<Value>(aValue));
    case EKind::TYPE: return Push(aState, As<const Class *>(aValue) ? Value(As<const Class *>(aValue)->Name) : Value());
    case EKind::REF: return PushObject(aState, As<Handle>(aValue).Find());
    case EKind::POINTER:
        // A bare pointer carries no ownership. An Object is reached through a handle instead,
        // while a userdata for anything else could not keep it alive.
        if (aType.Element->IsObject) return PushObject(aState, static_cast<Object *>(PointerAt(aValue)));
        throw std::logic_error(std::string(aType.Element->Name) + " can reach scripts only in a shared_ptr");
    case EKind::SHARED: return PushShared(aState, As<std::shared_ptr<void>>(aValue), *aType.Element);
    case EKind::LIST: return PushList(aState, aType, aValue);
    case EKind::MAP: return PushMap(aState, aType, aValue);
    case EKind::DELEGATE: return PushDelegate(aState, aType, aValue);
    case EKind::FUNCTION: return PushFunction(aState, As<std::shared_ptr<const Callable>>(aValue));
    case EKind::CLASS:
        if (aType.Element != &ClassOf<LuaTable>()) return PushCopy(aState, aType.Element, aType, aValue);
        if (const auto &reference = As<LuaTable>(aValue).Reference()) reference->PushTo(aState);
        else lua_pushnil(aState);
    }
}

void Push(lua_State *aState, const Value &aValue)
{
    // A Boxed knows its class only at run time. The other contents have a static type, so TypeOf
    // can send them to the other Push.
    std::visit(
        [aState](const auto &aContent)
        {
            using T = std::decay_t<decltype(aContent)>;
            if constexpr (std::is_same_v<T, std::monostate>) lua_pushnil(aState);
            else if constexpr (!std::is_same_v<T, Boxed>) Push(aState, TypeOf<T>(), &aContent);
            else PushShared(aState, aContent.Data, *aContent.Type);
        },
        aValue.Inside());
}

// Counts the entries of both weak tables, so a userdata that nothing uses any more still counts
// until Lua collects it. Copies in a ValueBox are not listed there.
size_t CountHeld(lua_State *aState)
{
    const LuaStack stack(aState);
    size_t count = 0;
    for (const char *table : {&OBJECTS, &SHARES})
    {
        if (lua_rawgetp(aState, LUA_REGISTRYINDEX, table) != LUA_TTABLE) continue; // nothing has crossed yet
        for (lua_pushnil(aState); lua_next(aState, -2); lua_pop(aState, 1)) ++count;
    }
    return count;
}

// Stricter than Read: for a number, nil and a string of digits are NOT, though Read makes 0 of the
// one and converts the other. Callers that must refuse such values, such as ReadKey, ask here
// before they read.
EFit Fit(lua_State *aState, int aIndex, const Type &aType)
{
    const int kind = lua_type(aState, aIndex);
    const bool isNone = kind <= LUA_TNIL;
    // The first test wins, then the second with the rank aHow. For a DOUBLE, 3.5 is EXACT and the
    // integer 3 is CONVERTED.
    auto fits = [](bool aExact, bool aOtherwise = false, EFit aHow = EFit::CONVERTED) {
        return aExact ? EFit::EXACT : aOtherwise ? aHow : EFit::NOT;
    };
    switch (aType.Kind)
    {
    case EKind::BOOL: return fits(kind == LUA_TBOOLEAN, !isNone, EFit::LOOSE);
    case EKind::FLOAT:
    case EKind::DOUBLE: return fits(kind == LUA_TNUMBER && !lua_isinteger(aState, aIndex), kind == LUA_TNUMBER);
    case EKind::TEXT:
    case EKind::TEXT_VIEW:
    case EKind::BYTES:
        return fits(kind == LUA_TSTRING, isNone || kind == LUA_TNUMBER || kind == LUA_TBOOLEAN,
                    kind == LUA_TNUMBER ? EFit::SPELLED : EFit::LOOSE);
    case EKind::VALUE: return EFit::ANY;
    case EKind::TYPE: return fits(isNone || ClassAt(aState, aIndex));
    case EKind::REF:
    case EKind::POINTER: return fits(!isNone && BoxOf(aState, aIndex, *aType.Element), IsNone(aState, aIndex, aType));
    // Takes only a real nil as an empty pointer. An ended object is no fit here, unlike for REF
    // and POINTER.
    case EKind::SHARED: return fits(!isNone && BoxOf(aState, aIndex, *aType.Element), isNone);
    case EKind::CLASS:
        if (aType.Element == &ClassOf<LuaTable>()) return fits(kind == LUA_TTABLE, isNone);
        return fits(BoxOf(aState, aIndex, *aType.Element));
    case EKind::LIST:
    case EKind::MAP:
        return fits(Box::At(aState, aIndex) && Box::At(aState, aIndex)->ValueType() == &aType,
                    kind == LUA_TTABLE || isNone, isNone ? EFit::LOOSE : EFit::CONVERTED);
    case EKind::DELEGATE:
    case EKind::FUNCTION: return fits(kind == LUA_TFUNCTION, isNone || IsCallable(aState, aIndex));
    case EKind::NONE: return EFit::NOT;
    default:
    {
        if (kind != LUA_TNUMBER) return EFit::NOT;
        const auto number = WholeAt(aState, aIndex);
        const bool holds =
            number && (aType.Kind == EKind::ENUM ? aType.Element->HasNumber(*number) : Holds(aType.Kind, *number));
        // For an INT32, 3 and 3.0 are EXACT and 3.7 is CUT, as it would be read as 3. For a UINT8,
        // 300 is NOT.
        return fits(holds && lua_Number(*number) == lua_tonumber(aState, aIndex), holds, EFit::CUT);
    }
    }
}

// Returns false for a misfit and leaves the message to the caller. aTarget must already hold a
// living value of the type, since texts, lists and handles are assigned and not constructed.
bool Read(lua_State *aState, int aIndex, const Type &aType, void *aTarget)
{
    const int kind = std::max(lua_type(aState, aIndex), LUA_TNIL); // a missing value is none

    switch (aType.Kind)
    {
    case EKind::NONE: return false;
    // Goes by Lua's truth: nil and false give false, so 0 and an empty string give true.
    case EKind::BOOL: *static_cast<bool *>(aTarget) = lua_toboolean(aState, aIndex); return true;
    case EKind::FLOAT: return ReadFloat<float>(aState, aIndex, aTarget);
    case EKind::DOUBLE: return ReadFloat<double>(aState, aIndex, aTarget);
    case EKind::ENUM: return ReadEnum(aState, aIndex, aType, aTarget);
    case EKind::TEXT:
    case EKind::TEXT_VIEW:
    case EKind::BYTES: return ReadText(aState, aIndex, aType.Kind, aTarget);
    case EKind::VALUE:
    {
        *static_cast<Value *>(aTarget) = ReadValue(aState, aIndex);
        return true;
    }
    case EKind::TYPE:
    {
        const Class *type = ClassAt(aState, aIndex);
        if (!type && kind != LUA_TNIL) return false;
        *static_cast<const Class **>(aTarget) = type;
        return true;
    }
    case EKind::REF:
    case EKind::POINTER:
    {
        Box *box = BoxOf(aState, aIndex, *aType.Element);
        if (!box && !IsNone(aState, aIndex, aType)) return false;
        // For nil and for an ended object there is no box, so the host gets an empty handle or a
        // null pointer.
        void *found = box ? box->Find() : nullptr;
        const Handle reference = box ? box->Target : Handle();
        if (aType.Kind == EKind::REF) aType.Assign(aTarget, &reference);
        else std::memcpy(aTarget, &found, sizeof found);
        return true;
    }
    case EKind::SHARED: return ReadShared(aState, aIndex, aType, aTarget);
    case EKind::CLASS: return ReadClass(aState, aIndex, aType, aTarget);
    case EKind::LIST: return ReadList(aState, aIndex, aType, aTarget);
    case EKind::MAP: return ReadMap(aState, aIndex, aType, aTarget);
    case EKind::DELEGATE:
        // Comes first, since a callback's userdata may be callable too and would then be wrapped
        // in a LuaFunction.
        if (ReadCallback(aState, aIndex, aType, aTarget)) return true;
        [[fallthrough]];
    case EKind::FUNCTION:
    {
        if (kind != LUA_TNIL && !IsCallable(aState, aIndex)) return false;
        std::shared_ptr<const Callable> function;
        if (kind != LUA_TNIL) function = std::make_shared<LuaFunction>(Refer(aState, aIndex));
        // For nil, function is still empty here.
        if (aType.Kind == EKind::DELEGATE) As<DelegateOperations>(aType.Operations).Set(aTarget, std::move(function));
        else *static_cast<std::shared_ptr<const Callable> *>(aTarget) = std::move(function);
        return true;
    }
    default: return ReadWhole(aState, aIndex, aType, aTarget);
    }
}

Value ReadValue(lua_State *aState, int aIndex)
{
    switch (lua_type(aState, aIndex))
    {
    case LUA_TNONE:
    case LUA_TNIL: return {};
    case LUA_TBOOLEAN: return bool(lua_toboolean(aState, aIndex));
    case LUA_TNUMBER:
    {
        if (!lua_isinteger(aState, aIndex)) return double(lua_tonumber(aState, aIndex));
        const int64_t number = lua_tointeger(aState, aIndex);
        // 5 becomes an int32_t and 3000000000 an int64_t. A Lua float stays a double even when it
        // is whole.
        return std::in_range<int32_t>(number) ? Value(int32_t(number)) : Value(number);
    }
    case LUA_TSTRING:
    {
        size_t length;
        // The length goes along, as a Lua string can hold zero bytes.
        const char *text = lua_tolstring(aState, aIndex, &length);
        return std::string(text, length);
    }
    case LUA_TTABLE: return std::make_shared<LuaTable>(Refer(aState, aIndex));
    case LUA_TFUNCTION: return std::make_shared<LuaFunction>(Refer(aState, aIndex));
    case LUA_TUSERDATA:
    {
        Box *box = Box::At(aState, aIndex);
        if (!box) break;
        // Comes before Find, so that the handle of an ended object is passed on and not turned
        // into an empty value.
        if (box->Holds == Box::EHolds::OBJECT) return box->Target;
        if (box->ValueType() && box->ValueType()->Kind == EKind::DELEGATE)
        {
            const Space callback(*box->ValueType());
            ReadCallback(aState, aIndex, *box->ValueType(), callback.Get());
            return Value::From(*box->ValueType(), callback.Get());
        }
        void *found = box->Find();
        if (!found) return {};
        // Sharing is tried before copying: a share keeps one record for both sides, while a copy
        // parts them.
        if (std::shared_ptr<void> share = box->Share()) return Boxed{std::move(share), box->Class};
        const Type *type = box->Class ? box->Class->Self : box->ValueType();
        // Copy is tested before the cast: PushCopy makes a ValueBox only for types that have one,
        // and Owner belongs to PartBox.
        const bool isLone = type && !type->Copy && !static_cast<PartBox *>(box)->Owner;
        if (isLone) // there is one of it, which stays as long as the program
            return Boxed{std::shared_ptr<void>(std::shared_ptr<void>(), found), box->Class};
        if (type && type->Copy) return Value::From(*type, found);
        break;
    }
    }
    // What only scripts know, such as a coroutine or a file, or something of the host's that can't be copied.
    return std::const_pointer_cast<LuaReference>(Refer(aState, aIndex));
}

namespace
{
// Goes by the first letter, as in "an Event" and "a Door". The name must not be empty, as front
// needs a character.
std::string OneOf(std::string_view aKind)
{
    const bool isVowel = std::string_view("AEIOUaeiou").find(aKind.front()) != std::string_view::npos;
    return std::string(isVowel ? "an " : "a ").append(aKind);
}
}

// Calls itself for items and keys, so a list of lists of numbers reads "a list, each item a list,
// each item a number".
std::string Wanted(const Type &aType)
{
    switch (aType.Kind)
    {
    case EKind::NONE: return "nothing";
    case EKind::BOOL: return "a boolean";
    case EKind::FLOAT:
    case EKind::DOUBLE: return "a number";
    case EKind::TEXT:
    case EKind::TEXT_VIEW:
    case EKind::BYTES: return "a string";
    case EKind::VALUE: return "any value";
    case EKind::TYPE: return "a class";
    case EKind::ENUM: return "one of " + std::string(aType.Element->Name);
    case EKind::CLASS:
        if (aType.Element == &ClassOf<LuaTable>()) return "a table";
        if (aType.Element->IsDescribed() && !aType.Element->Self)
            return OneOf(aType.Element->Name) + " of the same arguments";
        [[fallthrough]];
    case EKind::POINTER:
    case EKind::REF:
    case EKind::SHARED: return OneOf(aType.Element->IsDescribed() ? aType.Element->Name : "class unknown to scripts");
    case EKind::LIST: return "a list, each item " + Wanted(*aType.Item);
    case EKind::MAP: return "a table from " + Wanted(*aType.Key) + " to " + Wanted(*aType.Item);
    case EKind::DELEGATE:
    case EKind::FUNCTION: return "a function";
    // Size is in bytes, so 2 gives "a whole number of 16 bits".
    default: return "a whole number of " + std::to_string(aType.Size * 8) + " bits";
    }
}

// A number is shown by its value, since the word "number" alone would not tell why 300 is refused
// for 8 bits.
std::string Found(lua_State *aState, int aIndex)
{
    const Box *box = Box::At(aState, aIndex);
    if (box && box->Class) return box->Find() ? OneOf(box->Class->Name) : "an ended " + std::string(box->Class->Name);
    if (lua_type(aState, aIndex) == LUA_TNUMBER) return ReadValue(aState, aIndex).ToText();
    return lua_isnoneornil(aState, aIndex) ? "nothing" : OneOf(luaL_typename(aState, aIndex));
}
}
