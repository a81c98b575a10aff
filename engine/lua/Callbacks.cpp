/*
 * Lets scripts hold, call, compare and change the program's delegates. A box stands for a delegate
 * through a Lua table in one of its user values, which lists the delegate's parts in order: script
 * functions as themselves, others as userdata around a copied AnyDelegate. PushCallback splits a
 * delegate into that list, and ReadCallback joins the list back into one for whatever needs the
 * whole. Add and Remove change the list and also, where the box still finds it, the delegate in
 * the program.
 */
#include "engine/lua/Callbacks.h"

#include "engine/core/Call.h"
#include "engine/core/Console.h"
#include "engine/core/DelegateParts.h"
#include "engine/lua/Crossing.h"
#include "engine/lua/LuaLink.h"

namespace Engine
{
namespace
{
constexpr const char *HOST_FUNCTION = "Engine.HostFunction";

AnyDelegate *HostFunctionAt(lua_State *aState, int aIndex)
{
    return static_cast<AnyDelegate *>(luaL_testudata(aState, aIndex, HOST_FUNCTION));
}

/// Puts a script's function as itself, and another in a userdata.
void PushFunction(lua_State *aState, const AnyDelegate &aFunction)
{
    const std::shared_ptr<const Callable> callable = aFunction.Function();
    if (const auto *function = dynamic_cast<const LuaFunction *>(callable.get()))
    {
        function->Reference()->PushTo(aState);
        if (!lua_isnil(aState, -1)) return;
        lua_pop(aState, 1); // another environment's function can't be handed over as it is
    }
    // Lua frees the memory of a userdata without running a destructor, so the copy needs the __gc
    // below. The metatable is set after the copy is made, so that __gc can't meet raw memory.
    new (lua_newuserdatauv(aState, sizeof(AnyDelegate), 0)) AnyDelegate(aFunction);
    if (luaL_newmetatable(aState, HOST_FUNCTION))
    {
        lua_pushcfunction(aState,
                          [](lua_State *aEnding)
                          {
                              if (AnyDelegate *function = HostFunctionAt(aEnding, 1)) *function = {};
                              return 0;
                          });
        lua_setfield(aState, -2, "__gc");
    }
    lua_setmetatable(aState, -2);
}

/// Puts the callback's functions behind those in the table on top.
void Append(lua_State *aState, const AnyDelegate &aCallback)
{
    // Counting goes on from the present end: behind two functions, new ones get 3 and 4. The list
    // thus has no gaps, which ReadCallback relies on.
    auto last = lua_Integer(lua_rawlen(aState, -1));
    for (const AnyDelegate &function : PartsOf(aCallback))
    {
        PushFunction(aState, function);
        lua_rawseti(aState, -2, ++last);
    }
}

/// Has the box at that place stand for the callback.
void Keep(lua_State *aState, int aIndex, const AnyDelegate &aCallback)
{
    // Made absolute before the table is pushed: PushCallback passes -1, which would mean the table
    // itself afterwards.
    const int box = lua_absindex(aState, aIndex);
    lua_createtable(aState, 1, 0); // most have one function
    Append(aState, aCallback);
    lua_setiuservalue(aState, box, PartBox::FUNCTIONS);
}

PartBox *BoxAt(lua_State *aState, int aIndex)
{
    Box *box = Box::At(aState, aIndex);
    const Type *type = box ? box->ValueType() : nullptr;
    return type && type->Kind == EKind::DELEGATE ? static_cast<PartBox *>(box) : nullptr;
}

/// The one whose metamethod or method runs.
PartBox &Self(lua_State *aState)
{
    if (PartBox *box = BoxAt(aState, 1)) return *box;
    throw std::invalid_argument("this wants a callback, not " + Found(aState, 1));
}

const DelegateOperations &OperationsOf(const Type &aType)
{
    return *static_cast<const DelegateOperations *>(aType.Operations);
}

/// Puts the function of a callback that has no other, and tells whether it is a script's.
bool PushOnly(lua_State *aState, int aIndex)
{
    // Leaves two values whatever the outcome, the list and its first entry on top, which the
    // caller has to clear or use up. A lone host function is a userdata, so it gives false.
    lua_getiuservalue(aState, aIndex, PartBox::FUNCTIONS);
    const bool isOnly = lua_rawlen(aState, -1) == 1;
    return lua_rawgeti(aState, -1, 1) == LUA_TFUNCTION && isOnly;
}

struct Calling
{
    lua_State *State;
    const Type &Callback;

    /// What is called is the callback as it was read. It may change that meanwhile.
    static void Run(void *aSelf, void *const *aArguments, void *aResult)
    {
        const auto &[state, type] = *static_cast<Calling *>(aSelf);
        const DelegateOperations &operations = OperationsOf(type);
        const LuaStack stack(state, int(operations.Signature->Parameters.size()) + LUA_MINSTACK);
        if (PushOnly(state, 1)) return LuaFunction::CallTop(state, *operations.Signature, aArguments, aResult);
        const Space callback(type);
        ReadCallback(state, 1, type, callback.Get());
        operations.Call(callback.Get(), aArguments, aResult);
    }
};

// Dresses the callback up as a described function, so that arguments and results go through the
// same conversions as for a method. Arguments begin at 2, and the callback has to stay at 1, where
// Run looks for it.
int Call(lua_State *aState)
{
    const Type &type = *Self(aState).Type;
    Calling calling{aState, type};
    const Function function{{OperationsOf(type).Signature, &Calling::Run}, {}};
    return CallBest(aState, "this function", {&function, 1}, &calling, 2);
}

template <void (AnyDelegate::*Change)(const AnyDelegate &)>
int ChangeBy(lua_State *aState)
{
    const PartBox &box = Self(aState);
    if (box.IsConstant) throw std::logic_error("this can only be read");
    if (lua_isnoneornil(aState, 2) && Change == &AnyDelegate::Add) Console::MissFunction("Add");
    const Space callback(*box.Type), other(*box.Type);
    // Read before anything is changed, so a refused argument leaves both the delegate and the list
    // as they were.
    if (!Read(aState, 2, *box.Type, other.Get()))
        throw std::invalid_argument("this wants a function, not " + Found(aState, 2));
    const auto &change = *static_cast<AnyDelegate *>(other.Get());
    // Also where it was read, if that is still there.
    if (void *place = box.Find()) (static_cast<AnyDelegate *>(place)->*Change)(change);
    if (Change == &AnyDelegate::Add)
    {
        lua_getiuservalue(aState, 1, PartBox::FUNCTIONS);
        Append(aState, change);
        return 0;
    }
    // Removing is left to AnyDelegate, so the list is joined, reduced and then split into a new
    // table.
    ReadCallback(aState, 1, *box.Type, callback.Get());
    static_cast<AnyDelegate *>(callback.Get())->Remove(change);
    Keep(aState, 1, *static_cast<AnyDelegate *>(callback.Get()));
    return 0;
}

// Both are joined back into delegates, whose own Equals decides. Lua also comes here when just one
// side is a callback, and then the answer is false without reading.
int Equal(lua_State *aState)
{
    const PartBox *left = BoxAt(aState, 1), *right = BoxAt(aState, 2);
    bool isEqual = left && right && left->Type == right->Type;
    if (isEqual)
    {
        const Space first(*left->Type), second(*left->Type);
        ReadCallback(aState, 1, *left->Type, first.Get());
        ReadCallback(aState, 2, *left->Type, second.Get());
        isEqual = static_cast<AnyDelegate *>(first.Get())->Equals(*static_cast<AnyDelegate *>(second.Get()));
    }
    lua_pushboolean(aState, isEqual);
    return 1;
}
}

PartBox &PushCallback(lua_State *aState, const Type &aType, const void *aCallback, int aOwner)
{
    PartBox &box = PartBox::Push(aState, nullptr, &aType, aOwner);
    Keep(aState, -1, *static_cast<const AnyDelegate *>(aCallback));
    return box;
}

bool ReadCallback(lua_State *aState, int aIndex, const Type &aType, void *aTarget)
{
    const PartBox *box = BoxAt(aState, aIndex);
    if (!box || box->Type != &aType) return false;
    const Space function(aType);
    std::vector<AnyDelegate> functions;
    lua_getiuservalue(aState, aIndex, PartBox::FUNCTIONS);
    for (lua_Integer i = 1; lua_rawgeti(aState, -1, i) != LUA_TNIL; ++i)
    {
        const AnyDelegate *host = HostFunctionAt(aState, -1);
        if (!host)
        {
            // The reference takes this copy off the stack, and the function itself stays for the
            // pop at the end of the round.
            lua_pushvalue(aState, -1);
            OperationsOf(aType).Set(function.Get(),
                                    std::make_shared<LuaFunction>(std::make_shared<LuaReference>(aState)));
        }
        functions.push_back(host ? *host : *static_cast<AnyDelegate *>(function.Get()));
        lua_pop(aState, 1);
    }
    lua_pop(aState, 2);
    *static_cast<AnyDelegate *>(aTarget) = Join(functions);
    return true;
}

void FillCallbackMeta(lua_State *aState)
{
    const luaL_Reg operators[] = {{"__call", LuaEntry<Call>}, {"__eq", LuaEntry<Equal>}, {nullptr, nullptr}};
    const luaL_Reg methods[] = {{"Add", LuaEntry<ChangeBy<&AnyDelegate::Add>>},
                                {"Remove", LuaEntry<ChangeBy<&AnyDelegate::Remove>>},
                                {nullptr, nullptr}};
    // Operators must be in the metatable itself, where Lua looks for them, and methods in a table
    // behind __index, where callback:Add(f) finds them.
    luaL_setfuncs(aState, operators, 0);
    luaL_newlib(aState, methods);
    lua_setfield(aState, -2, "__index");
}
}
