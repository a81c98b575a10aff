/*
 * Lets scripts turn tables into protobuf messages and back, and ask which messages, fields and
 * enum values there are. Types are named by text, which is looked up among the known messages on
 * each call. Encoding, decoding and defaults share one TableCodec, which the opening function
 * binds to the library's functions, so what it has prepared for a message type serves later calls
 * too.
 */
#include "native/Native.h"
#include "native/modules/LuaClass.h"
#include "native/modules/Messages.h"
#include "native/modules/TableCodec.h"

#include <google/protobuf/descriptor.h>

using google::protobuf::FieldDescriptor;

namespace Native
{
namespace
{
constexpr LuaClass<TableCodec> TABLE_CODEC{"pb"};

// The codec is the functions' first upvalue and not an argument, so the script's own arguments
// count from 1.
TableCodec &CodecOf(lua_State *aState) { return TABLE_CODEC.At(aState, lua_upvalueindex(1)); }

const Protocol::Schema &SchemaAt(lua_State *aState, int aIndex)
{
    return Protocol::Schema::Of(Messages::Find(TextAt(aState, aIndex)));
}

int Encode(lua_State *aState)
{
    // The codec walks this value with lua_next, which needs a table.
    luaL_checktype(aState, 2, LUA_TTABLE);
    return PushText(aState, CodecOf(aState).Encode(aState, SchemaAt(aState, 1), 2));
}

int Decode(lua_State *aState)
{
    // The codec leaves the finished table on top of the stack, and that is the one result.
    CodecOf(aState).Decode(aState, SchemaAt(aState, 1), TextAt(aState, 2));
    return 1;
}

int Defaults(lua_State *aState)
{
    CodecOf(aState).PushDefaults(aState, SchemaAt(aState, 1));
    return 1;
}

int Enum(lua_State *aState)
{
    const auto &members = Messages::FindEnum(TextAt(aState, 1));
    lua_createtable(aState, 0, members.value_count());
    for (int place = 0; place < members.value_count(); ++place)
    {
        lua_pushinteger(aState, members.value(place)->number());
        lua_setfield(aState, -2, members.value(place)->name().c_str());
    }
    return 1;
}

int Fields(lua_State *aState)
{
    const Protocol::Schema &schema = SchemaAt(aState, 1);
    lua_createtable(aState, int(schema.Fields().size()), 0);
    lua_Integer place = 0;
    const auto set = [&](const char *aKey, const std::string &aText)
    {
        // With the text pushed, the table that receives it lies at -2.
        PushText(aState, aText);
        lua_setfield(aState, -2, aKey);
    };
    for (const Protocol::Field &field : schema.Fields())
    {
        // An enum or message field tells the full name of its type, any other field the plain
        // name, such as "int32".
        const FieldDescriptor &descriptor = *field.Descriptor;
        lua_createtable(aState, 0, 4);
        lua_pushinteger(aState, field.Number);
        lua_setfield(aState, -2, "number");
        set("name", field.Name);
        set("type", descriptor.enum_type()      ? descriptor.enum_type()->full_name()
                    : descriptor.message_type() ? descriptor.message_type()->full_name()
                                                : descriptor.type_name());
        set("label", field.IsRepeated ? "repeated" : field.IsRequired ? "required" : "optional");
        lua_rawseti(aState, -2, ++place);
    }
    return 1;
}

int Names(lua_State *aState)
{
    lua_newtable(aState);
    lua_Integer place = 0;
    for (const std::string &name : Messages::Names())
    {
        PushText(aState, name);
        lua_rawseti(aState, -2, ++place);
    }
    return 1;
}
}
}

int luaopen_pb(lua_State *aState)
{
    using namespace Native;
    const luaL_Reg functions[] = {{"encode", LuaEntry<Encode>},
                                  {"decode", LuaEntry<Decode>},
                                  {"defaults", LuaEntry<Defaults>},
                                  {"enum", LuaEntry<Enum>},
                                  {"fields", LuaEntry<Fields>},
                                  {"messages", LuaEntry<Names>},
                                  {nullptr, nullptr}};
    TABLE_CODEC.Open(aState);
    // The table is made without functions first, since luaL_setfuncs wants it right below the
    // upvalue. It then gives that one codec to each function and pops it, which leaves the table
    // on top.
    luaL_newlibtable(aState, functions);
    TABLE_CODEC.Push(aState);
    luaL_setfuncs(aState, functions, 1);
    return 1;
}
