#pragma once

#include "protocol/Reader.h"
#include "protocol/Writer.h"

#include <lua.hpp>
#include <memory>
#include <unordered_map>

namespace Native
{
/// Turns Lua tables into messages and back, without a detour through objects. Made for one Lua environment, in which it
/// keeps the names of fields ready. Errors leave as `std::exception`.
///
/// A table holds the fields that came. Those that didn't read as their default, by way of the table's metatable, but
/// for lists: each is a table of its own, so that scripts can fill it.
class TableCodec
{
public:
    /// Where fields are kept that a message has, but the game doesn't know: so they are not lost when it is sent on.
    static constexpr const char *UNKNOWN = "UnknownFields";

    /// The bytes of the table at that place; they stay valid until the next call.
    std::string_view Encode(lua_State *aState, const Protocol::Schema &aSchema, int aIndex);
    /// Puts the message's table on the stack.
    void Decode(lua_State *aState, const Protocol::Schema &aSchema, std::string_view aBytes);
    /// A new one, in which all fields stand that have a default.
    void PushDefaults(lua_State *aState, const Protocol::Schema &aSchema);

private:
    /// A message as this environment's scripts see it.
    struct Known
    {
        const Protocol::Schema &Schema;
        int Names = LUA_NOREF;     // a list of the fields' names
        int Metatable = LUA_NOREF; // gives the defaults
        /// Fields by the address of their name, which is one and the same for equal short texts: a hash table.
        std::vector<std::pair<const char *, const Protocol::Field *>> Addresses;
        std::vector<Known *> Embedded; // by field
        int Usual = 0;                 // fields that the last one had

        explicit Known(const Protocol::Schema &aSchema) : Schema(aSchema), Embedded(aSchema.Fields().size()) {}
        size_t PlaceOf(const Protocol::Field &aField) const { return size_t(&aField - Schema.Fields().data()); }
        const Protocol::Field *Find(const char *aName) const;
    };

    Known &KnownOf(const Protocol::Schema &aSchema);
    Known &EmbeddedIn(Known &aKnown, const Protocol::Field &aField);

    void Write(Known &aKnown, int aTable, int aDepth);
    void WriteList(Known &aKnown, const Protocol::Field &aField, int aIndex, int aDepth);
    void WriteEmbedded(Known &aKnown, const Protocol::Field &aField, int aIndex, int aDepth);
    uint64_t NumberAt(const Known &aKnown, const Protocol::Field &aField, int aIndex) const;
    std::string_view TextAt(const Known &aKnown, const Protocol::Field &aField, int aIndex) const;

    void Read(Known &aKnown, std::string_view aBytes, int aDepth);
    /// Takes all pieces from there on: together they are one message.
    void ReadPieces(Known &aKnown, size_t aFirst, int aDepth);
    /// A table that a message's fields go into. On the stack, the names lie above it, and above them the list whose
    /// items are coming.
    struct Filling
    {
        TableCodec::Known &Known;
        int Index;
        int Count = 0; // of fields
        const Protocol::Field *List = nullptr;
        lua_Integer Items = 0;

        int Names() const { return Index + 1; }
        int Value() const { return Index + 2; }
    };
    void PushName(const Filling &aTable, const Protocol::Field &aField);
    void OpenList(Filling &aTable, const Protocol::Field &aField);
    void PushValue(Known &aKnown, const Protocol::Field &aField, const Protocol::Reader &aReader, int aDepth);
    void PushNumber(const Protocol::Field &aField, uint64_t aNumber);
    /// False if the field is absent by default.
    bool PushDefault(const Protocol::Field &aField);

    lua_State *mState = nullptr; // the coroutine that calls
    std::unordered_map<const Protocol::Schema *, std::unique_ptr<Known>> mKnown;
    Protocol::Writer mWriter;
    /// Embedded messages that wait for the end of theirs, since more of them may come.
    struct Piece
    {
        const Protocol::Field *Of;
        std::string_view Bytes;
    };
    std::vector<Piece> mPieces;
    std::vector<int> mPlaces; // of the fields of the tables that are being written: where their values lie on the stack
};
}
