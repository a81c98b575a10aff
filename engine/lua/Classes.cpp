/*
 * Turns descriptions of classes into what Lua works with: a table per class, reached through the
 * globals, and a metatable per class for the boxes of its things. OpenClasses sets up the tables,
 * whose metamethods find static members and constructors; PushClassMeta builds a metatable when it
 * is first wanted, and its closures read and write members. Calls of described functions mostly
 * pass through CallBest or CallFitting to Call, which reads the arguments, runs the function and
 * pushes what it gives. Lua holds classes and members as bare addresses, so the descriptions must
 * stay in place while the state lives.
 */
#include "engine/core/Call.h"
#include "engine/lua/Box.h"
#include "engine/lua/Crossing.h"
#include "engine/lua/LuaLink.h"

#include <algorithm>
#include <cstring>
#include <optional>

namespace Engine
{
namespace
{
const char CLASS = 0; // the key under which a class's table holds the class

std::string NameOf(const Member &aMember) { return std::string(aMember.Owner->Name) + "." + std::string(aMember.Name); }

/// The values of one call, made as the arguments are read and ended with the call.
class Arguments
{
public:
    Arguments() = default;
    Arguments(const Arguments &) = delete;
    ~Arguments()
    {
        // Backwards, as C++ ends locals. It runs as well when a later argument is refused, and
        // then ends those made so far.
        for (; mToEnd; --mToEnd) mTypes[mToEnd - 1]->Destruct(mEnds[mToEnd - 1]);
    }

    void *Make(const Type &aType)
    {
        // Rounds up to a multiple of 16, which keeps the next place aligned as well: 20 bytes take
        // 32, and 16 stay 16.
        const size_t size = (aType.Size + 15) & ~size_t(15);
        if (mUsed + size > sizeof mPlace)
            throw std::length_error("the arguments of this call are too large for scripts");
        void *place = mPlace + mUsed;
        mUsed += size;
        // Plain values start as zeros, so an out parameter that the function leaves alone gives
        // zero rather than leftovers.
        if (aType.IsPlain) std::memset(place, 0, aType.Size);
        else
        {
            if (!aType.Construct) throw std::logic_error(Wanted(aType) + " can't be given by scripts");
            aType.Construct(place);
            // Noted after the constructor has returned, so a value whose constructor throws isn't
            // destructed.
            mTypes[mToEnd] = &aType;
            mEnds[mToEnd++] = place;
        }
        return place;
    }

    void *Addresses[Signature::MOST];

private:
    alignas(16) std::byte mPlace[1024];
    size_t mUsed = 0;
    size_t mToEnd = 0;
    const Type *mTypes[Signature::MOST];
    void *mEnds[Signature::MOST];
};

/// The value that a missing argument takes, or none.
const Value *DefaultOf(const Function &aFunction, size_t aParameter)
{
    // Defaults belong to the last parameters: with four parameters and one default, first is 3,
    // and parameter 3 takes Defaults[0]. Without defaults, first lies behind the last parameter
    // and the result is null.
    const size_t first = aFunction.Signature->Parameters.size() - aFunction.Defaults.size();
    return aParameter >= first ? &aFunction.Defaults[aParameter - first] : nullptr;
}

/// The thing itself where scripts use it in place, otherwise a copy. The owner is on the stack (0: the program itself).
void PushPart(lua_State *aState, const Type &aType, void *aValue, int aOwner, bool aIsConstant = false)
{
    if (aType.Kind == EKind::DELEGATE && static_cast<const AnyDelegate *>(aValue)->IsGone())
        return lua_pushnil(aState); // scripts ask whether a callback is set
    PartBox *box = PushLive(aState, aType, aValue, aOwner);
    if (!box) return Push(aState, aType, aValue);
    box->ShowPart(aValue);
    box->IsConstant |= aIsConstant;
}

void PushResult(lua_State *aState, const Result &aResult, const Parameter &aKind, int aOwner)
{
    const Type &type = *aKind.Type;
    const bool isRecord = type.Kind == EKind::POINTER && !type.Element->IsObject;
    if (aKind.Pass != EPass::VIEW && !isRecord) return Push(aState, type, aResult.Get());

    // A record pointer lies inside the result and has to be followed once, while a view already is
    // the address of the thing. The const that is cast away here is carried on by
    // aKind.IsConstant.
    void *address = isRecord ? *static_cast<void *const *>(aResult.Get()) : const_cast<void *>(aResult.Get());
    if (!address) return lua_pushnil(aState);
    if (isRecord && !type.Element->Self)
        throw std::logic_error(std::string(type.Element->Label()) + " is not described to scripts");
    PushPart(aState, isRecord ? *type.Element->Self : type, address, aOwner, aKind.IsConstant);
}

/// As `Read`, without a detour for the commonest numbers.
bool ReadQuickly(lua_State *aState, int aIndex, const Type &aType, void *aTarget)
{
    // Stays 0 for other kinds and for values that are no number, which then go to Read. Lua's
    // conversion also takes numeric text, so "1.5" counts as 1.5.
    int fits = 0;
    if (aType.Kind == EKind::FLOAT) *static_cast<float *>(aTarget) = float(lua_tonumberx(aState, aIndex, &fits));
    if (aType.Kind == EKind::DOUBLE) *static_cast<double *>(aTarget) = lua_tonumberx(aState, aIndex, &fits);
    return fits || Read(aState, aIndex, aType, aTarget);
}

// Reads the arguments from aFirst on, calls the function and returns how many results it pushed.
// For parameters in, out, in and a call with (5, 6), the places get 5, nothing and 6, and the
// script receives the function's result, if it has one, followed by the out value. Arguments left
// over are ignored.
int Call(lua_State *aState, const Function &aFunction, void *aSelf, int aFirst, std::string_view aName)
{
    const Signature &signature = *aFunction.Signature;
    Arguments arguments;
    const int given = lua_gettop(aState);
    int argument = aFirst;
    for (size_t i = 0; i < signature.Parameters.size(); ++i)
    {
        const Parameter &parameter = signature.Parameters[i];
        void *place = arguments.Addresses[i] = arguments.Make(*parameter.Type);
        if (parameter.Pass == EPass::OUT) continue;
        if (parameter.Pass == EPass::REST)
        {
            for (; argument <= given; ++argument) static_cast<Rest *>(place)->push_back(ReadValue(aState, argument));
            continue;
        }

        const int index = argument++;
        const Value *missing = aFunction.Defaults.empty() ? nullptr : DefaultOf(aFunction, i);
        // An explicit nil counts as left out where there is a default; without one, nil is read
        // like another value.
        const bool fits = missing && lua_isnoneornil(aState, index)
                              ? missing->To(*parameter.Type, place)
                              : ReadQuickly(aState, index, *parameter.Type, place);
        // The place holds a pointer, but the function wants the thing behind it. A null pointer is
        // caught by the check below, so a reference never reaches the function empty.
        if (parameter.Pass == EPass::REFERENCE) arguments.Addresses[i] = *static_cast<void **>(place);
        if (!fits || !arguments.Addresses[i])
            throw std::invalid_argument(std::string(aName) + ": argument " + std::to_string(index - aFirst + 1) +
                                        " must be " + Wanted(*parameter.Type) + ", not " + Found(aState, index));
    }

    const Result result(aFunction, aSelf, arguments.Addresses);
    int results = 0;
    if (signature.Result.Type->Kind != EKind::NONE)
    {
        // With a self, the thing at 1 is named as owner, since a viewed result may lie inside it.
        PushResult(aState, result, signature.Result, aSelf ? 1 : 0);
        ++results;
    }
    for (size_t i = 0; i < signature.Parameters.size(); ++i)
        if (signature.Parameters[i].Pass == EPass::OUT)
        {
            Push(aState, *signature.Parameters[i].Type, arguments.Addresses[i]);
            ++results;
        }
    return results;
}

/// How well the arguments from aFirst on fit the function; less than any others if some are left out or left over, and
/// none if they can't be its arguments, or if it would take none of them.
std::optional<int> FitAll(lua_State *aState, const Function &aFunction, int aFirst)
{
    constexpr int MISCOUNTED = -100;
    const auto parameters = aFunction.Signature->Parameters;
    const int given = lua_gettop(aState);
    int argument = aFirst, score = 0;
    for (size_t i = 0; i < parameters.size(); ++i)
    {
        if (parameters[i].Pass == EPass::OUT) continue;
        if (parameters[i].Pass == EPass::REST)
        {
            argument = std::max(argument, given + 1);
            continue;
        }
        const int index = argument++;
        const Type &type = *parameters[i].Type;
        const bool missing = lua_type(aState, index) <= LUA_TNIL;
        if (missing && DefaultOf(aFunction, i)) continue;
        const EFit fit = Fit(aState, index, type);
        const bool isNumber = type.Kind >= EKind::INT8 && type.Kind <= EKind::DOUBLE;
        // A number beyond the last argument is dealt with before NOT can rule the function out,
        // and costs 100 instead: of two numbers with one given, the score is the first one's fit
        // less 100.
        if (index > given && (isNumber || fit == EFit::LOOSE)) score += MISCOUNTED;
        else if (fit == EFit::NOT || (missing && parameters[i].Pass == EPass::REFERENCE)) return {};
        else if (!missing) score += int(fit);
        else if (fit == EFit::LOOSE) --score; // one that knows nil fits better than one that makes an empty text of it
    }
    if (argument > given) return score;
    // Something is left over. Lua hands a unary operator its operand twice, so a free one with a
    // single parameter gets here with argument 2 and given 2, and is still usable at its fit less
    // 100.
    return argument > aFirst ? std::optional(score + MISCOUNTED) : std::nullopt;
}

const Function *FindBest(lua_State *aState, std::span<const Function> aFunctions, int aFirst)
{
    const Function *best = nullptr;
    int most = 0;
    // The first candidate is taken whatever its score, even a negative one; later ones must beat
    // it, so of equals the one described first wins.
    for (const Function &function : aFunctions)
        if (const auto score = FitAll(aState, function, aFirst); score && (!best || *score > most))
        {
            best = &function;
            most = *score;
        }
    return best;
}

/// Of several overloads, or where nothing may be converted into the only one.
int CallFitting(lua_State *aState, std::string_view aName, std::span<const Function> aFunctions, void *aSelf,
                int aFirst)
{
    if (const Function *best = FindBest(aState, aFunctions, aFirst)) return Call(aState, *best, aSelf, aFirst, aName);
    if (aName == "__eq")
    {
        lua_pushboolean(aState, false); // things of different kinds are never equal
        return 1;
    }

    std::string arguments;
    for (int i = aFirst; i <= lua_gettop(aState); ++i) arguments += (i > aFirst ? ", " : "") + Found(aState, i);
    throw std::invalid_argument(std::string(aName) + " can't be called with (" + arguments + ")");
}

[[noreturn]] void RefuseSelf(lua_State *aState, const Member &aMember)
{
    // SelfOf refuses for two reasons: if the class is right, the box no longer finds its thing;
    // otherwise something else stands first, as when a dot is written for a colon.
    const Box *box = Box::At(aState, 1);
    if (box && box->Class && box->Class->Is(*aMember.Owner))
        throw std::runtime_error(NameOf(aMember) + ": this " + std::string(box->Class->Name) + " has ended");
    throw std::invalid_argument(NameOf(aMember) + " was called on " + Found(aState, 1) +
                                ": is it written with a colon?");
}

/// What stands first, if it is a box: all userdata begin with some address.
const Box *FirstBox(lua_State *aState)
{
    const auto *box = static_cast<const Box *>(lua_touserdata(aState, 1));
    return box && box->Mark == &Box::MARK ? box : nullptr;
}

/// The value that a method or field is used on.
void *SelfOf(lua_State *aState, const Member &aMember, const Box *aBox)
{
    void *self = aBox && aBox->Class && aBox->Class->Is(*aMember.Owner) ? aBox->Find() : nullptr;
    if (!self) RefuseSelf(aState, aMember);
    return self;
}
void *SelfOf(lua_State *aState, const Member &aMember) { return SelfOf(aState, aMember, FirstBox(aState)); }

int CallMethod(lua_State *aState)
{
    const auto &member = *static_cast<const Member *>(lua_touserdata(aState, lua_upvalueindex(1)));
    void *self = SelfOf(aState, member);
    return member.Functions.size() == 1 ? Call(aState, member.Functions[0], self, 2, member.Name)
                                        : CallBest(aState, member.Name, member.Functions, self, 2);
}

/// A static function of a class may be called with a colon too, on the class or on one of its things: then that is no
/// argument, unless the function takes such a thing first.
int FirstArgument(lua_State *aState, const Member &aMember)
{
    // ClassAt would also take a string as the name of a class, so only tables are put to it: text
    // in front is an ordinary argument.
    const int kind = lua_type(aState, 1);
    const Box *box = kind == LUA_TUSERDATA ? Box::At(aState, 1) : nullptr;
    const Class *type = kind == LUA_TTABLE ? ClassAt(aState, 1) : box ? box->Class : nullptr;
    if (!type || !type->Is(*aMember.Owner)) return 1;
    const int given = lua_gettop(aState);
    for (const Function &function : aMember.Functions)
    {
        const auto parameters = function.Signature->Parameters;
        const auto first =
            std::ranges::find_if(parameters, [](const Parameter &aParameter) { return aParameter.Pass != EPass::OUT; });
        const bool takesAll = !parameters.empty() && parameters.back().Pass == EPass::REST;
        // With more given than the function has parameters, the first can't be an argument of it:
        // Name:Make(5) gives two to a Make with one parameter, so the class is skipped and 2 is
        // returned.
        if (first == parameters.end() || (given > int(parameters.size()) && !takesAll)) continue;
        // A thing counts as an argument if it fits better than loosely, and a class only where a
        // type is wanted.
        if (box ? Fit(aState, 1, *first->Type) > EFit::LOOSE : first->Type->Kind == EKind::TYPE) return 1;
    }
    return 2;
}

int CallStatic(lua_State *aState)
{
    const auto &member = *static_cast<const Member *>(lua_touserdata(aState, lua_upvalueindex(1)));
    const auto &parameters = member.Functions[0].Signature->Parameters;
    if (lua_gettop(aState) == 0 && !parameters.empty() && parameters[0].Type->Element == member.Owner &&
        !DefaultOf(member.Functions[0], 0))
        SelfOf(aState, member); // says that it lacks its thing, as for a method
    return CallBest(aState, member.Name, member.Functions, nullptr, FirstArgument(aState, member));
}

/// Operators don't convert: `place * speeed` is a slip.
int CallOperator(lua_State *aState)
{
    const auto &member = *static_cast<const Member *>(lua_touserdata(aState, lua_upvalueindex(1)));
    const bool isFree = member.Kind == EMember::STATIC_METHOD;
    void *self = isFree ? nullptr : SelfOf(aState, member);
    return CallFitting(aState, member.Name, member.Functions, self, isFree ? 1 : 2);
}

void PushMethod(lua_State *aState, const Member &aMember)
{
    lua_pushlightuserdata(aState, const_cast<Member *>(&aMember));
    lua_pushcclosure(aState,
                     aMember.Name.starts_with("__")    ? LuaEntry<CallOperator>
                     : aMember.Kind == EMember::METHOD ? LuaEntry<CallMethod>
                                                       : LuaEntry<CallStatic>,
                     1);
}

/// A record's or object's field, or anything else that Lua reads where it stands.
void PushField(lua_State *aState, const Type &aType, void *aAddress, int aOwner)
{
    // These numbers and booleans become Lua values at once. Other kinds go to PushPart, which can
    // leave a record where it is, so that a write to one of its fields reaches the owner.
    switch (aType.Kind)
    {
    case EKind::FLOAT: return lua_pushnumber(aState, *static_cast<float *>(aAddress));
    case EKind::DOUBLE: return lua_pushnumber(aState, *static_cast<double *>(aAddress));
    case EKind::INT32: return lua_pushinteger(aState, *static_cast<int32_t *>(aAddress));
    case EKind::BOOL: return lua_pushboolean(aState, *static_cast<bool *>(aAddress));
    default: return PushPart(aState, aType, aAddress, aOwner);
    }
}

int ReadStatic(lua_State *aState, const Member &aMember)
{
    // Both ways here have two values on the stack, so 3 lies behind them and the getter is given
    // no arguments.
    if (aMember.Kind == EMember::STATIC_PROPERTY) return Call(aState, aMember.Functions[0], nullptr, 3, aMember.Name);
    PushField(aState, *aMember.Type, aMember.Address, 0);
    return 1;
}

/// Of the box at 1, which has the member.
int ReadMember(lua_State *aState, const Member &aMember)
{
    // Asked for before the kind is looked at, so even a static member can't be read through a
    // thing that has ended.
    void *self = SelfOf(aState, aMember);
    if (aMember.Kind == EMember::FIELD)
    {
        PushField(aState, *aMember.Type, static_cast<std::byte *>(self) + aMember.Offset, 1);
        return 1;
    }
    if (aMember.Kind != EMember::PROPERTY) return ReadStatic(aState, aMember);

    const Function &getter = aMember.Functions[0];
    // The short way below lets the getter write straight into eight bytes, which holds for small
    // plain values returned by value. Views, pointers and larger values need what Call and
    // PushResult do for them.
    if (!aMember.Type->IsPlain || aMember.Type->Size > sizeof(double) ||
        getter.Signature->Result.Pass != EPass::VALUE || aMember.Type->Kind == EKind::POINTER)
        return Call(aState, getter, self, 2, aMember.Name);
    alignas(8) std::byte place[sizeof(double)];
    getter.Invoker(self, nullptr, place);
    PushField(aState, *aMember.Type, place, 0);
    return 1;
}

/// Of a thing, or of the class where there is none.
int WriteMember(lua_State *aState, const Member &aMember, void *aSelf)
{
    const bool isProperty = !aMember.Functions.empty();
    if (isProperty ? aMember.Functions.size() < 2 : aMember.IsConstant)
        throw std::logic_error(NameOf(aMember) + " can only be read");
    if (isProperty)
    {
        const Function &setter = aMember.Functions[1];
        const Parameter &value = setter.Signature->Parameters[0];
        alignas(16) std::byte place[16]; // numbers, vectors and colours
        void *argument = place;
        // If the value can't be read here, Call tries again and, if that fails too, throws with
        // the name of the member and the type wanted.
        if (value.Type->IsPlain && value.Type->Size <= sizeof place && value.Pass == EPass::VALUE &&
            ReadQuickly(aState, 3, *value.Type, place))
            setter.Invoker(aSelf, &argument, nullptr);
        else Call(aState, setter, aSelf, 3, aMember.Name);
        return 0;
    }
    void *place = aMember.Kind == EMember::FIELD ? static_cast<std::byte *>(aSelf) + aMember.Offset : aMember.Address;
    if (!Read(aState, 3, *aMember.Type, place))
        throw std::invalid_argument(NameOf(aMember) + " must be " + Wanted(*aMember.Type) + ", not " +
                                    Found(aState, 3));
    return 0;
}

int Index(lua_State *aState)
{
    // The entry takes the key's place on the stack. FillMembers stored methods as functions, which
    // are returned as they are, and members with a type as light userdata, which are read now.
    if (lua_rawget(aState, lua_upvalueindex(1)) != LUA_TLIGHTUSERDATA) return 1; // a method, or nothing of that name
    const auto *member = static_cast<const Member *>(lua_touserdata(aState, -1));
    return ReadMember(aState, *member);
}

/// Of a class that describes an "__index" of its own, which is asked for what is no member.
int IndexFurther(lua_State *aState)
{
    // A copy is looked up because rawget would replace the key, which Index or the class's own
    // function still needs. Members come first, and the own "__index" gets the names that are
    // none.
    lua_pushvalue(aState, 2);
    const bool isMember = lua_rawget(aState, lua_upvalueindex(1)) != LUA_TNIL;
    lua_settop(aState, 2);
    if (isMember) return Index(aState);
    const auto &further = *static_cast<const Member *>(lua_touserdata(aState, lua_upvalueindex(2)));
    const bool isFree = further.Kind == EMember::STATIC_METHOD; // which takes the thing as an argument
    return Call(aState, further.Functions[0], isFree ? nullptr : SelfOf(aState, further), isFree ? 1 : 2, further.Name);
}

int NewIndex(lua_State *aState)
{
    const Box *box = FirstBox(aState);
    lua_pushvalue(aState, 2);
    const int kind = lua_rawget(aState, lua_upvalueindex(1));
    if (kind == LUA_TLIGHTUSERDATA)
    {
        const auto &member = *static_cast<const Member *>(lua_touserdata(aState, -1));
        // Throws if box is null, so box can be followed on the next line.
        void *self = SelfOf(aState, member, box);
        if (box->IsConstant) throw std::logic_error(NameOf(member) + " can only be read");
        return WriteMember(aState, member, self);
    }
    // Methods are stored as functions and so end up here too: assigning to one is refused like an
    // unknown name.
    luaL_argexpected(aState, box && box->Class, 1, "object");
    throw std::invalid_argument(std::string(box->Class->Name) + " has no field \"" + ReadValue(aState, 2).ToText() +
                                "\" to write");
}

int SameBox(lua_State *aState)
{
    const Box *left = Box::At(aState, 1), *right = Box::At(aState, 2);
    // A record can begin where its owner does, so the address alone tells objects only.
    const bool comparable = left && right && left->Class && right->Class &&
                            (left->Class == right->Class || (left->Class->IsObject && right->Class->IsObject));
    const void *first = comparable ? left->Find() : nullptr, *second = comparable ? right->Find() : nullptr;
    const auto equal = comparable ? left->Class->Equal : nullptr; // of plain values, scripts have copies
    // Both must still be there: two ended things are not equal, even of one class. Different
    // addresses can still be equal where the class has an Equal, which is then asked.
    lua_pushboolean(aState, first && second && (first == second || (equal && equal(first, second))));
    return 1;
}

int TextOf(lua_State *aState)
{
    const Box *box = Box::At(aState, 1);
    luaL_argexpected(aState, box && box->Class, 1, "object");
    void *found = box->Find();
    std::string text(box->Class->Name);
    if (!found) text += " (ended)";
    else if (box->Class->IsObject) text = static_cast<Object *>(found)->ToText();
    else if (box->Holds == Box::EHolds::COPY)
    {
        // Opens the bracket before the first field and becomes a comma afterwards: fields a and b
        // give Name(a, b).
        const char *gap = "(";
        for (const Member &member : box->Class->Members)
            if (member.Kind == EMember::FIELD)
            {
                text += gap + Value::From(*member.Type, static_cast<std::byte *>(found) + member.Offset).ToText();
                gap = ", ";
            }
        text += ")";
    }
    lua_pushlstring(aState, text.data(), text.size());
    return 1;
}

void FillMembers(lua_State *aState, const Class &aClass, int aMembers, int aMeta)
{
    // The base goes first, so a member of the same name in the derived class takes its place.
    if (aClass.Base) FillMembers(aState, *aClass.Base, aMembers, aMeta);
    for (const Member &member : aClass.Members)
    {
        if (member.Kind == EMember::CONSTANT) continue; // reached through the class
        lua_pushlstring(aState, member.Name.data(), member.Name.size());
        // A member with a type is stored as its description, because its value has to be fetched
        // at each access; a method is made a closure once.
        if (member.Type) lua_pushlightuserdata(aState, const_cast<Member *>(&member));
        else PushMethod(aState, member);
        // Lua looks for operators in the metatable itself. A class's own __eq or __tostring
        // replaces the general one, which FillClassMeta set before.
        lua_rawset(aState, member.Name.starts_with("__") ? aMeta : aMembers);
    }
}

void FillClassMeta(lua_State *aState, const Class &aClass)
{
    const int meta = lua_gettop(aState);
    auto set = [&](const char *aName, lua_CFunction aFunction)
    {
        lua_pushcfunction(aState, aFunction);
        lua_setfield(aState, meta, aName);
    };
    set("__eq", LuaEntry<SameBox>);
    set("__tostring", LuaEntry<TextOf>);
    // A plain value has nothing to end, and is collected much faster without being asked. Other records can be shared.
    const bool hasEnd = aClass.IsObject ? bool(aClass.CountKeepers) : !aClass.IsValue || !aClass.Self->IsPlain;
    // Lua runs __gc only for a userdata whose metatable had it when it was set, so this has to be
    // in place before the first box gets the metatable.
    if (hasEnd) set("__gc", LuaEntry<CollectBox>);
    lua_pushlstring(aState, aClass.Name.data(), aClass.Name.size());
    lua_setfield(aState, meta, "__name");
    lua_pushboolean(aState, false);
    lua_setfield(aState, meta, "__metatable");

    lua_newtable(aState);
    const int members = lua_gettop(aState);
    FillMembers(aState, aClass, members, meta);
    // Both closures share this one table: the copy becomes an upvalue of __index, the original one
    // of __newindex, which leaves the metatable on top.
    lua_pushvalue(aState, members);
    const Member *further = aClass.Find("__index");
    if (further) lua_pushlightuserdata(aState, const_cast<Member *>(further));
    lua_pushcclosure(aState, further ? LuaEntry<IndexFurther> : LuaEntry<Index>, further ? 2 : 1);
    // Set after FillMembers, which may have put the class's own "__index" there; that one is
    // called through IndexFurther instead.
    lua_setfield(aState, meta, "__index");
    lua_pushcclosure(aState, LuaEntry<NewIndex>, 1);
    lua_setfield(aState, meta, "__newindex");
}

// The table that stands for a class. What is asked of it is looked up in the description once, and constants and
// functions are then kept in the table itself.

/// Of the table whose metamethod runs.
const Class &ClassOfTable(lua_State *aState)
{
    return *static_cast<const Class *>(lua_touserdata(aState, lua_upvalueindex(1)));
}

int IndexClass(lua_State *aState)
{
    luaL_checktype(aState, 1, LUA_TTABLE);
    size_t length = 0;
    const char *name = lua_type(aState, 2) == LUA_TSTRING ? lua_tolstring(aState, 2, &length) : "";
    const Member *member = ClassOfTable(aState).Find({name, length});
    if (!member || member->Kind == EMember::FIELD || member->Kind == EMember::PROPERTY) return 0;
    // Static fields and properties are read afresh each time and not kept, as their value may
    // change.
    if (member->Type) return ReadStatic(aState, *member);
    if (member->Kind == EMember::CONSTANT) lua_pushinteger(aState, member->Number);
    else PushMethod(aState, *member);
    lua_pushvalue(aState, 2);
    lua_pushvalue(aState, -2);
    // Stored raw, past __newindex. Lua finds the entry in the table from now on and doesn't come
    // here for it again.
    lua_rawset(aState, 1);
    return 1;
}

int NewIndexClass(lua_State *aState)
{
    const Class &type = ClassOfTable(aState);
    const std::string name = ReadValue(aState, 2).ToText();
    const Member *member = type.Find(name);
    if (!member || (member->Kind != EMember::STATIC_FIELD && member->Kind != EMember::STATIC_PROPERTY))
        throw std::invalid_argument(std::string(type.Name) + " has no static field \"" + name + "\" to write");
    return WriteMember(aState, *member, nullptr);
}

int Make(lua_State *aState, const Class &aClass)
{
    if (aClass.Constructors.empty()) throw std::logic_error(std::string(aClass.Name) + " can't be made by scripts");
    const auto &first = aClass.Constructors[0].Signature->Parameters;
    // With a single constructor, CallBest goes straight to Call, which ignores what is left over;
    // hence the check here.
    if (aClass.Constructors.size() == 1 && first.empty() && !lua_isnoneornil(aState, 2))
        throw std::invalid_argument(std::string(aClass.Name) + " is made without arguments"); // they would be lost
    return CallBest(aState, aClass.Name, aClass.Constructors, nullptr, 2);
}

/// Scripts make vectors by the ten thousand in a frame, of numbers alone: those are made right where the script has
/// them. False if something else is asked for.
bool MakeOfNumbers(lua_State *aState, const Class &aClass)
{
    constexpr size_t MOST = 4;
    const auto count = size_t(lua_gettop(aState)) - 1;
    if (!aClass.IsValue || !aClass.Self->IsPlain || count == 0 || count > MOST) return false;
    const auto takes = [&](const Function &aMaker)
    { return aMaker.Signature->Parameters.size() == count && aMaker.Signature->Result.Type == aClass.Self; };
    // Just the first constructor with that count is tried. The refusals from here on come before
    // anything is pushed, so Make finds the stack as it was.
    const auto maker = std::ranges::find_if(aClass.Constructors, takes);
    if (maker == aClass.Constructors.end()) return false;

    float numbers[MOST];
    void *places[MOST];
    for (size_t i = 0; i < count; ++i)
    {
        const bool isNumber = lua_type(aState, int(i) + 2) == LUA_TNUMBER;
        if (!isNumber || maker->Signature->Parameters[i].Type->Kind != EKind::FLOAT) return false;
        numbers[i] = float(lua_tonumber(aState, int(i) + 2));
        places[i] = &numbers[i];
    }
    ValueBox &box = ValueBox::Push(aState, &aClass, *aClass.Self);
    // The value lives in the box's own memory, where the constructor then writes it without a copy
    // in between.
    box.Address = box.Behind();
    maker->Invoker(nullptr, places, box.Address);
    return true;
}

int Construct(lua_State *aState)
{
    const Class &type = ClassOfTable(aState);
    return MakeOfNumbers(aState, type) ? 1 : Make(aState, type);
}

int TextOfClass(lua_State *aState)
{
    const std::string_view name = ClassOfTable(aState).Name;
    lua_pushlstring(aState, name.data(), name.size());
    return 1;
}
}

// A lone function needs no choosing, and its arguments are converted as far as Read can; a refusal
// then names the argument at fault. Several are weighed first by FindBest.
int CallBest(lua_State *aState, std::string_view aName, std::span<const Function> aFunctions, void *aSelf, int aFirst)
{
    return aFunctions.size() == 1 ? Call(aState, aFunctions[0], aSelf, aFirst, aName)
                                  : CallFitting(aState, aName, aFunctions, aSelf, aFirst);
}

void PushClassMeta(lua_State *aState, const Class &aClass)
{
    // Each class has one metatable per state, kept in the registry under the address of its
    // description. A miss leaves a nil to pop.
    if (lua_rawgetp(aState, LUA_REGISTRYINDEX, &aClass) == LUA_TTABLE) return;
    lua_pop(aState, 1);
    lua_newtable(aState);
    lua_pushvalue(aState, -1);
    lua_rawsetp(aState, LUA_REGISTRYINDEX, &aClass);
    const LuaStack stack(aState);
    FillClassMeta(aState, aClass);
}

const Class *ClassAt(lua_State *aState, int aIndex)
{
    if (lua_type(aState, aIndex) == LUA_TSTRING) return Class::Named(lua_tostring(aState, aIndex));
    if (lua_type(aState, aIndex) != LUA_TTABLE) return nullptr;
    // Raw, so a class's table isn't sent to IndexClass, and an ordinary table gives nil and
    // thereby null.
    lua_rawgetp(aState, aIndex, &CLASS);
    const auto *type = static_cast<const Class *>(lua_touserdata(aState, -1));
    lua_pop(aState, 1);
    return type;
}

void OpenClasses(lua_State *aState)
{
    const LuaStack stack(aState);
    const luaL_Reg functions[] = {{"__index", LuaEntry<IndexClass>},
                                  {"__newindex", LuaEntry<NewIndexClass>},
                                  {"__call", LuaEntry<Construct>},
                                  {"__tostring", LuaEntry<TextOfClass>},
                                  {nullptr, nullptr}};

    for (const auto &[name, type] : Class::Known())
    {
        lua_pushglobaltable(aState);
        // Walks the dotted name and leaves its table on the stack: for A.B, first A in the
        // globals, then B in A. Tables found on the way are reused, so the classes A and A.B can
        // come in either order.
        for (std::string_view rest = name; !rest.empty();)
        {
            const size_t end = std::min(rest.find('.'), rest.size());
            lua_pushlstring(aState, rest.data(), end);
            if (lua_rawget(aState, -2) != LUA_TTABLE)
            {
                lua_pop(aState, 1);
                lua_newtable(aState);
                lua_pushlstring(aState, rest.data(), end);
                lua_pushvalue(aState, -2);
                lua_rawset(aState, -4);
            }
            lua_remove(aState, -2);
            rest.remove_prefix(std::min(end + 1, rest.size()));
        }
        lua_pushlightuserdata(aState, const_cast<Class *>(type));
        lua_rawsetp(aState, -2, &CLASS);
        lua_createtable(aState, 0, int(std::size(functions)));
        lua_pushlightuserdata(aState, const_cast<Class *>(type));
        luaL_setfuncs(aState, functions, 1);
        lua_pushboolean(aState, false); // scripts can't call these with anything else
        lua_setfield(aState, -2, "__metatable");
        lua_setmetatable(aState, -2);
        lua_pop(aState, 1);
    }
}
}
