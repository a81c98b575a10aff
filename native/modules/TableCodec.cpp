/*
 * Turns Lua tables into protobuf bytes and back, as a Schema directs. Each schema is prepared
 * once: its names as Lua strings, a hash from their addresses to fields, and a metatable that
 * supplies defaults. Encoding walks the tables recursively and writes fields in the schema's
 * order. Decoding fills a table while it sets embedded messages aside, and reads these once the
 * rest is done. Both work on the Lua stack that Turn has put in place for the call, and on shared
 * vectors that each depth extends at the end and cuts back when it is finished.
 */
#include "native/modules/TableCodec.h"

#include "native/Log.h"

#include <algorithm>
#include <bit>
#include <google/protobuf/descriptor.h>
#include <limits>
#include <span>

using Protocol::EValue;
using Protocol::Field;
using Protocol::Malformed;
using Protocol::Reader;
using Protocol::Schema;

namespace Native
{
namespace
{
// Lua's strings usually lie at multiples of 8, so the lowest three bits would hardly tell them
// apart.
size_t HashOf(const char *aAddress) { return std::bit_cast<size_t>(aAddress) >> 3; }

[[noreturn]] void Fail(const Schema &aSchema, const Field &aField, const std::string &aReason)
{
    throw std::invalid_argument(aSchema.Name() + "." + aField.Name + " " + aReason);
}

// For a field speed of a message Move this gives "Move.speed must be a number, not a string".
[[noreturn]] void FailAsType(lua_State *aState, int aIndex, const Schema &aSchema, const Field &aField,
                             const char *aWanted)
{
    Fail(aSchema, aField, std::string("must be ") + aWanted + ", not a " + luaL_typename(aState, aIndex));
}

/// No collection while it lives: that could run a script's finalizers, which may well use the codec too.
class NoCollection
{
public:
    // Whether the collector ran is asked before it is stopped. If it stood still already, because
    // of an outer pause or the script itself, the destructor leaves it so.
    explicit NoCollection(lua_State *aState) : mState(aState), mWasRunning(lua_gc(aState, LUA_GCISRUNNING))
    {
        lua_gc(mState, LUA_GCSTOP);
    }
    ~NoCollection()
    {
        if (mWasRunning) lua_gc(mState, LUA_GCRESTART);
    }
    NoCollection(const NoCollection &) = delete;

private:
    lua_State *mState;
    bool mWasRunning;
};

/// Whose stack the codec works on while this lives. A collection in between may run a finalizer that uses the codec in
/// a coroutine of its own.
class Turn
{
public:
    // Turns nest: each keeps the state that it found and puts it back, also when an exception
    // passes through.
    Turn(lua_State *&aPlace, lua_State *aState) : mPlace(aPlace), mBefore(std::exchange(aPlace, aState)) {}
    ~Turn() { mPlace = mBefore; }
    Turn(const Turn &) = delete;

private:
    lua_State *&mPlace;
    lua_State *const mBefore;
};

/// Stands among the defaults for nothing: of fields without one, and of names that were told to be none.
void PushNothing(lua_State *aState) { lua_pushlightuserdata(aState, nullptr); }

/// What a message gives for a field that it doesn't have. A list is made then, and stays. What is no field at all is
/// told once.
int GetMissing(lua_State *aState)
{
    constexpr int DEFAULTS = lua_upvalueindex(1), NAME = lua_upvalueindex(2);
    luaL_checktype(aState, 1, LUA_TTABLE);
    lua_settop(aState, 2);
    // The lookup replaces the copy of the name with what it finds. The name itself stays at 2 for
    // the branches below.
    lua_pushvalue(aState, 2);
    switch (lua_rawget(aState, DEFAULTS))
    {
    case LUA_TTABLE:
        // The table among the defaults only marks the field as a list. Each message gets a list of
        // its own, or else an item added to one message would show up in the others.
        lua_newtable(aState);
        lua_pushvalue(aState, 2);
        lua_pushvalue(aState, -2);
        lua_rawset(aState, 1);
        return 1;
    // A known field without a default, or a name already warned about, reads as nil.
    case LUA_TLIGHTUSERDATA: return 0;
    case LUA_TNIL:
        // Keys that aren't strings read as nil without a warning.
        if (lua_type(aState, 2) != LUA_TSTRING) return 0;
        // Level 1 is the function that read the field, so the warning names the script's place.
        luaL_where(aState, 1);
        Log(ELevel::WARNING, std::string(lua_tostring(aState, -1)) + lua_tostring(aState, NAME) + " has no field \"" +
                                 lua_tostring(aState, 2) + '"');
        // The defaults are shared by the messages of this type, so another read of the same wrong
        // name takes the quiet branch above, whichever message it comes from.
        lua_pushvalue(aState, 2);
        PushNothing(aState);
        lua_rawset(aState, DEFAULTS);
        return 0;
    default: return 1;
    }
}

int NextOfKeys(lua_State *aState)
{
    luaL_checktype(aState, 1, LUA_TTABLE);
    lua_settop(aState, 1);
    // The first upvalue is the list of names from Pairs, the second the place in it that was
    // reached. The key that the loop passes is not used.
    for (lua_Integer place = lua_tointeger(aState, lua_upvalueindex(2));;)
    {
        // Past the last name the nil that was just pushed is the result and ends the loop.
        if (lua_rawgeti(aState, lua_upvalueindex(1), ++place) == LUA_TNIL) return 1;
        lua_pushvalue(aState, -1);
        if (lua_rawget(aState, 1) != LUA_TNIL)
        {
            // Kept for the next call, which goes on behind this place.
            lua_pushinteger(aState, place);
            lua_replace(aState, lua_upvalueindex(2));
            return 2;
        }
        lua_settop(aState, 1); // the loop has removed that entry
    }
}

/// `pairs` of a message goes by the fields that it has at the beginning: a list that is made on the way, since somebody
/// reads it, must not lead the walk astray.
int Pairs(lua_State *aState)
{
    luaL_checktype(aState, 1, LUA_TTABLE);
    lua_settop(aState, 1);
    lua_newtable(aState);
    lua_Integer count = 0;
    for (lua_pushnil(aState); lua_next(aState, 1); lua_pop(aState, 1))
    {
        // Storing the name pops it, so a copy is stored, and the original leads lua_next on.
        lua_pushvalue(aState, -2);
        lua_rawseti(aState, 2, ++count);
    }
    // After the walk only the message and the list of names are left. The list and this 0 become
    // the two upvalues.
    lua_pushinteger(aState, 0);
    lua_pushcclosure(aState, NextOfKeys, 2);
    lua_pushvalue(aState, 1);
    return 2;
}

// Only for types narrower than lua_Integer. With uint64_t the comparison would lose its sign, and
// -1 would count as the highest number.
template <class T>
bool Holds(lua_Integer aNumber)
{
    return aNumber >= std::numeric_limits<T>::min() && aNumber <= std::numeric_limits<T>::max();
}
}

const Field *TableCodec::Known::Find(const char *aName) const
{
    // Lua keeps one copy of each short string, so a field's name in a script's table mostly has
    // the very address that KnownOf stored, and no text is compared. The search ends at the latest
    // at an empty entry, of which there are always some.
    for (size_t place = HashOf(aName);; ++place)
    {
        const auto &[name, field] = Addresses[place % Addresses.size()];
        if (name == aName) return field;
        if (!name) return Schema.Find(std::string_view(aName)); // a long text has many addresses
    }
}

TableCodec::Known &TableCodec::KnownOf(const Schema &aSchema)
{
    // Filled only at the very end. If something fails on the way, the entry stays empty and the
    // next call starts afresh.
    std::unique_ptr<Known> &known = mKnown[&aSchema];
    if (known) return *known;
    const NoCollection pause(mState);
    auto made = std::make_unique<Known>(aSchema);
    const auto &fields = aSchema.Fields();
    // More than half of the entries stay empty: 5 fields ask for 11 and get 16.
    made->Addresses.resize(std::bit_ceil(2 * fields.size() + 1));

    luaL_checkstack(mState, 8, "a message's fields");
    lua_createtable(mState, int(fields.size()), 0); // names
    lua_createtable(mState, 0, 2);                  // the metatable
    lua_createtable(mState, 0, int(fields.size())); // defaults
    for (const Field &field : fields)
    {
        lua_pushlstring(mState, field.Name.data(), field.Name.size());
        // The address is good for as long as this string lives, and the list of names, kept in the
        // registry, holds on to it.
        const char *name = lua_tostring(mState, -1);
        size_t place = HashOf(name);
        while (made->Addresses[place % made->Addresses.size()].first) ++place;
        made->Addresses[place % made->Addresses.size()] = {name, &field};
        lua_pushvalue(mState, -1);
        // Below the copy lie the name, the defaults, the metatable and the names, which are thus
        // at -5. Lists count from 1, places from 0.
        lua_rawseti(mState, -5, lua_Integer(made->PlaceOf(field)) + 1);
        // Nil can't be stored in a table, and GetMissing would take the field for an unknown one.
        // The marker tells the two apart.
        if (!PushDefault(field)) PushNothing(mState);
        lua_rawset(mState, -3);
    }
    // A script may ask for the unknown bytes of a message that has none and gets nil without a
    // warning.
    lua_pushstring(mState, UNKNOWN);
    PushNothing(mState);
    lua_rawset(mState, -3);
    lua_pushlstring(mState, aSchema.Name().data(), aSchema.Name().size());
    lua_pushcclosure(mState, GetMissing, 2);
    lua_setfield(mState, -2, "__index");
    lua_pushcfunction(mState, Pairs);
    lua_setfield(mState, -2, "__pairs");
    // Each luaL_ref takes the top of the stack: first the metatable, then the names below it.
    made->Metatable = luaL_ref(mState, LUA_REGISTRYINDEX);
    made->Names = luaL_ref(mState, LUA_REGISTRYINDEX);
    return *(known = std::move(made));
}

TableCodec::Known &TableCodec::EmbeddedIn(Known &aKnown, const Field &aField)
{
    // Looked up at the first use and not when the outer message is prepared, so a message type
    // that contains itself doesn't prepare itself without end.
    Known *&embedded = aKnown.Embedded[aKnown.PlaceOf(aField)];
    if (!embedded) embedded = &KnownOf(*aField.Message);
    return *embedded;
}

std::string_view TableCodec::Encode(lua_State *aState, const Schema &aSchema, int aIndex)
{
    const Turn turn(mState, aState);
    // An earlier call that threw may have left something in both.
    mWriter.Clear();
    mPlaces.clear();
    // Write pushes onto the stack, which would shift an index counted from the top.
    Write(KnownOf(aSchema), lua_absindex(mState, aIndex), 0);
    // The result is a view and owns nothing. The next call clears the writer, so the caller has to
    // copy the bytes before that.
    return mWriter.Bytes();
}

void TableCodec::Write(Known &aKnown, int aTable, int aDepth)
{
    const auto &fields = aKnown.Schema.Fields();
    // This also stops a table that contains itself, which would otherwise go on forever.
    if (aDepth > Reader::DEEPEST)
        throw std::invalid_argument(aKnown.Schema.Name() + " lies too deep in other messages");
    luaL_checkstack(mState, int(fields.size()) + 8, "a message's fields");

    // The table gives its fields in any order. Their values wait on the stack for their turn.
    const size_t first = mPlaces.size();
    // The new entries are 0, which means that the field is absent, as stack places begin at 1.
    // Embedded messages append theirs behind these and may move the vector, so entries are reached
    // by index.
    mPlaces.resize(first + fields.size());
    const int top = lua_gettop(mState);
    int unknown = 0, last = top;
    lua_pushnil(mState);
    while (lua_next(mState, aTable))
    {
        // Only real strings are converted: lua_tostring would turn a number key into a string in
        // place and confuse lua_next.
        const char *name = lua_type(mState, -2) == LUA_TSTRING ? lua_tostring(mState, -2) : nullptr;
        const Field *field = name ? aKnown.Find(name) : nullptr;
        const bool isUnknown = !field && name && std::string_view(name) == UNKNOWN;
        if (!field && !isUnknown)
            throw std::invalid_argument(aKnown.Schema.Name() + " has no field \"" +
                                        luaL_tolstring(mState, -2, nullptr) + '"');
        // With 3 values on the stack before, the first field's value settles at 4 with its name at
        // 5. The next value takes place 5, and the name moves up to 6.
        lua_insert(mState, -2); // the value goes below the name, which leads on
        (isUnknown ? unknown : mPlaces[first + aKnown.PlaceOf(*field)]) = ++last;
    }

    // Going by the schema makes the order of the bytes independent of the table's order.
    for (const Field &field : fields)
    {
        const int place = mPlaces[first + aKnown.PlaceOf(field)];
        if (!place)
        {
            // An absent field writes nothing, except a required number, which goes out with its
            // default.
            if (field.IsRequired && field.IsNumber()) mWriter.Number(field, field.Default);
        }
        else if (field.IsRepeated) WriteList(aKnown, field, place, aDepth);
        else if (field.IsNumber()) mWriter.Number(field, NumberAt(aKnown, field, place));
        else if (field.Value != EValue::MESSAGE) mWriter.Text(field, TextAt(aKnown, field, place));
        else WriteEmbedded(aKnown, field, place, aDepth);
    }
    if (unknown)
    {
        // These are the bytes that ReadPieces kept for fields that the schema doesn't have. They
        // go back as they came, behind the known fields, so decoding and encoding again doesn't
        // lose them.
        if (lua_type(mState, unknown) != LUA_TSTRING)
            throw std::invalid_argument(aKnown.Schema.Name() + "." + UNKNOWN + " must be a string, not a " +
                                        luaL_typename(mState, unknown));
        size_t length = 0;
        const char *raw = lua_tolstring(mState, unknown, &length);
        mWriter.Raw({raw, length});
    }
    // Drops the waiting values and this message's places, so that the enclosing message finds its
    // own as they were.
    lua_settop(mState, top);
    mPlaces.resize(first);
}

void TableCodec::WriteList(Known &aKnown, const Field &aField, int aIndex, int aDepth)
{
    if (!lua_istable(mState, aIndex)) FailAsType(mState, aIndex, aKnown.Schema, aField, "a list");
    // An empty list writes nothing. A gap within the counted length comes out as nil and fails as
    // the wrong type.
    for (lua_Integer place = 1, count = lua_Integer(lua_rawlen(mState, aIndex)); place <= count; ++place)
    {
        lua_rawgeti(mState, aIndex, place);
        const int item = lua_gettop(mState);
        if (aField.IsNumber()) mWriter.NumberItem(aField, NumberAt(aKnown, aField, item));
        else if (aField.Value != EValue::MESSAGE) mWriter.TextItem(aField, TextAt(aKnown, aField, item));
        else WriteEmbedded(aKnown, aField, item, aDepth);
        lua_pop(mState, 1);
    }
}

void TableCodec::WriteEmbedded(Known &aKnown, const Field &aField, int aIndex, int aDepth)
{
    if (!lua_istable(mState, aIndex)) FailAsType(mState, aIndex, aKnown.Schema, aField, "a table");
    // An embedded message's length stands before its bytes but is known only after they are
    // written, so End gets the place that Begin gave. The pairs nest as the messages do.
    const size_t begin = mWriter.Begin(aField);
    Write(EmbeddedIn(aKnown, aField), aIndex, aDepth + 1);
    mWriter.End(begin);
}

uint64_t TableCodec::NumberAt(const Known &aKnown, const Field &aField, int aIndex) const
{
    const int type = lua_type(mState, aIndex);
    if (aField.Value == EValue::BOOL)
    {
        // Strict on purpose of the type: 0, 1 or nil are not taken for booleans.
        if (type != LUA_TBOOLEAN) FailAsType(mState, aIndex, aKnown.Schema, aField, "a boolean");
        return uint64_t(lua_toboolean(mState, aIndex));
    }
    if (aField.Value == EValue::ENUM && type == LUA_TSTRING)
    {
        const std::string name = lua_tostring(mState, aIndex);
        const auto *member = aField.Descriptor->enum_type()->FindValueByName(name);
        if (!member) Fail(aKnown.Schema, aField, "has no value \"" + name + '"');
        // Widened with its sign, so -1 has all 64 bits set, as protobuf writes negative enum
        // values.
        return uint64_t(int64_t(member->number()));
    }
    if (type != LUA_TNUMBER) FailAsType(mState, aIndex, aKnown.Schema, aField, "a number");
    if (aField.Value == EValue::FLOAT) return std::bit_cast<uint32_t>(float(lua_tonumber(mState, aIndex)));
    if (aField.Value == EValue::DOUBLE) return std::bit_cast<uint64_t>(lua_tonumber(mState, aIndex));

    int isWhole = 0;
    // A float with a whole value passes, so 2.0 counts as 2, while 2.5 fails.
    const lua_Integer number = lua_tointegerx(mState, aIndex, &isWhole);
    if (!isWhole) Fail(aKnown.Schema, aField, "must be a whole number");
    // A uint32 takes 4294967295 but not -1. An enum given as a number has to fit 32 bits, but
    // needn't be one of its members.
    const bool fits = aField.Value == EValue::UINT32  ? Holds<uint32_t>(number)
                      : aField.Value == EValue::INT32 ? Holds<int32_t>(number)
                      : aField.Value == EValue::ENUM  ? Holds<int32_t>(number)
                                                      : true; // those of 64 bits are as long as Lua's own
    if (!fits) Fail(aKnown.Schema, aField, "can't hold " + std::to_string(number));
    return uint64_t(number);
}

std::string_view TableCodec::TextAt(const Known &aKnown, const Field &aField, int aIndex) const
{
    // Checked first because lua_tolstring would also accept a number and turn it into a string on
    // the stack. The view is good only while the string is held there or in its table.
    if (lua_type(mState, aIndex) != LUA_TSTRING) FailAsType(mState, aIndex, aKnown.Schema, aField, "a string");
    size_t length = 0;
    const char *text = lua_tolstring(mState, aIndex, &length);
    return {text, length};
}

void TableCodec::Decode(lua_State *aState, const Schema &aSchema, std::string_view aBytes)
{
    const Turn turn(mState, aState);
    const size_t before = mPieces.size(); // of a message that a finalizer has interrupted
    try
    {
        Read(KnownOf(aSchema), aBytes, 0);
    }
    catch (...)
    {
        // Takes away the pieces of the failed message alone. Those before belong to a decoding
        // that is still under way.
        mPieces.resize(before);
        throw;
    }
}

void TableCodec::Read(Known &aKnown, std::string_view aBytes, int aDepth)
{
    // A whole message is a single piece that belongs to no field.
    mPieces.push_back({nullptr, aBytes});
    ReadPieces(aKnown, mPieces.size() - 1, aDepth);
}

void TableCodec::ReadPieces(Known &aKnown, size_t aFirst, int aDepth)
{
    // The pieces from aFirst to the end are parts of one message, as protobuf allows an embedded
    // message to come in several. They are merged: later numbers and texts replace earlier ones,
    // lists grow, and embedded messages are merged in turn.
    const Schema &schema = aKnown.Schema;
    if (aDepth > Reader::DEEPEST) throw Malformed(schema.Name() + " lies too deep in other messages");
    luaL_checkstack(mState, 8, "messages in each other");
    // Makes room for as many fields as the last message of this type had, which is only a guess.
    lua_createtable(mState, 0, aKnown.Usual);
    Filling table{aKnown, lua_gettop(mState)};
    lua_rawgeti(mState, LUA_REGISTRYINDEX, aKnown.Names);
    std::string unknown;
    // Taken before the loop, which appends pieces of embedded messages behind this point.
    const size_t end = mPieces.size();
    for (size_t place = aFirst; place < end; ++place)
        for (Reader reader(schema, mPieces[place].Bytes); reader.Next();)
        {
            const Field *field = reader.Current();
            if (!field) unknown += reader.Raw();
            else if (field->IsRepeated)
            {
                // The open list stays on the stack while other fields are set, so items in a row,
                // or with single values between them, don't look it up again.
                if (field != table.List) OpenList(table, *field);
                PushValue(aKnown, *field, reader, aDepth);
                lua_rawseti(mState, table.Value(), ++table.Items);
            }
            else if (field->Value == EValue::MESSAGE) mPieces.push_back({field, reader.Text()});
            else
            {
                // If the field comes again, the later value takes the place of the earlier one.
                PushName(table, *field);
                PushValue(aKnown, *field, reader, aDepth);
                lua_rawset(mState, table.Index);
                ++table.Count;
            }
        }

    // Brings the pieces of each field together. The sort has to be stable, since in a merge the
    // later piece wins. The span must not be used once the loop below has changed the vector.
    const std::span embedded(mPieces.begin() + std::ptrdiff_t(end), mPieces.end());
    if (!std::ranges::is_sorted(embedded, {}, &Piece::Of)) std::ranges::stable_sort(embedded, {}, &Piece::Of);
    while (mPieces.size() > end)
    {
        // Works from the back, because ReadPieces reads up to the end of the vector and cuts its
        // pieces off. With pieces A, A, B it reads B first and then both A as one message.
        const Field &field = *mPieces.back().Of;
        size_t first = mPieces.size() - 1;
        while (first > end && mPieces[first - 1].Of == &field) --first;
        PushName(table, field);
        ReadPieces(EmbeddedIn(aKnown, field), first, aDepth + 1);
        lua_rawset(mState, table.Index);
        ++table.Count;
    }
    mPieces.resize(aFirst);

    if (!unknown.empty())
    {
        lua_pushlstring(mState, unknown.data(), unknown.size());
        lua_setfield(mState, table.Index, UNKNOWN);
    }
    aKnown.Usual = std::min(table.Count, int(schema.Fields().size())); // numbers may come many times
    // Drops the names and an open list, so that the message is on top. With the metatable set,
    // fields that it lacks are answered by GetMissing.
    lua_settop(mState, table.Index);
    lua_rawgeti(mState, LUA_REGISTRYINDEX, aKnown.Metatable);
    lua_setmetatable(mState, -2);
}

void TableCodec::PushName(const Filling &aTable, const Field &aField)
{
    lua_rawgeti(mState, aTable.Names(), lua_Integer(aTable.Known.PlaceOf(aField)) + 1);
}

void TableCodec::OpenList(Filling &aTable, const Field &aField)
{
    // Drops the list that was open before, so that the next one lands in the same place, right
    // above the names.
    lua_settop(mState, aTable.Names());
    PushName(aTable, aField);
    // The items of a list may come apart. After items of a, b and a again, the list of a is found
    // here and continued.
    if (lua_rawget(mState, aTable.Index) == LUA_TNIL)
    {
        lua_settop(mState, aTable.Names());
        lua_newtable(mState);
        PushName(aTable, aField);
        // Storing pops this copy, while the list itself stays open for its items.
        lua_pushvalue(mState, aTable.Value());
        lua_rawset(mState, aTable.Index);
        ++aTable.Count;
    }
    aTable.List = &aField;
    aTable.Items = lua_Integer(lua_rawlen(mState, aTable.Value()));
}

void TableCodec::PushValue(Known &aKnown, const Field &aField, const Reader &aReader, int aDepth)
{
    // Each message in a list is one of its own and never merged, so it is read at once. Its pieces
    // go behind those already waiting and are gone again when Read returns.
    if (aField.IsNumber()) PushNumber(aField, aReader.Number());
    else if (aField.Value != EValue::MESSAGE) lua_pushlstring(mState, aReader.Text().data(), aReader.Text().size());
    else Read(EmbeddedIn(aKnown, aField), aReader.Text(), aDepth + 1);
}

void TableCodec::PushNumber(const Field &aField, uint64_t aNumber)
{
    switch (aField.Value)
    {
    case EValue::INT32:
    // Keeps the lower 32 bits with their sign: a negative number comes with all 64 bits, and
    // 0xFFFFFFFFFFFFFFFF gives -1.
    case EValue::ENUM: return lua_pushinteger(mState, int32_t(aNumber));
    case EValue::UINT32: return lua_pushinteger(mState, uint32_t(aNumber));
    case EValue::BOOL: return lua_pushboolean(mState, aNumber != 0);
    case EValue::FLOAT: return lua_pushnumber(mState, std::bit_cast<float>(uint32_t(aNumber)));
    case EValue::DOUBLE: return lua_pushnumber(mState, std::bit_cast<double>(aNumber));
    // Lua has no unsigned integers, so a uint64 from 2^63 on shows as negative. NumberAt turns it
    // back into the same bits.
    default: return lua_pushinteger(mState, lua_Integer(aNumber));
    }
}

bool TableCodec::PushDefault(const Field &aField)
{
    // Tells whether a value was pushed. On false the stack is as it was, and the callers rely on
    // that.
    if (aField.IsRepeated) return lua_newtable(mState), true;
    if (aField.IsNumber()) return PushNumber(aField, aField.Default), true;
    // Required strings, embedded messages and bytes have no default to show.
    if (aField.Value != EValue::STRING || aField.IsRequired) return false;
    lua_pushlstring(mState, aField.DefaultText.data(), aField.DefaultText.size());
    return true;
}

void TableCodec::PushDefaults(lua_State *aState, const Schema &aSchema)
{
    const Turn turn(mState, aState);
    Known &known = KnownOf(aSchema);
    // No bytes make an empty message that already has its metatable. The loop then stores the
    // defaults in it as real entries, so that pairs finds them as well.
    Read(known, {}, 0);
    for (const Field &field : aSchema.Fields())
    {
        lua_pushlstring(mState, field.Name.data(), field.Name.size());
        if (PushDefault(field)) lua_rawset(mState, -3);
        else lua_pop(mState, 1);
    }
}
}
