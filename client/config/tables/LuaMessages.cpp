/*
 * Lets tables and files handle messages that are described by the scripts' Lua module "pb". The
 * members are asked of the module once, when the type is made; records are Lua tables, whose
 * fields are read and written by the members' names. Encoding and decoding call the module with
 * the message's name. It is looked up anew for each such call, so a type doesn't hold on to the
 * functions of an earlier environment.
 */
#include "client/config/tables/RecordType.h"

#include "client/lua/LuaGlobalState.h"

using namespace Engine;

namespace Quillmark::Framework::Config
{
using LuaIntegration::LuaGlobalState;

namespace
{
/// A function of the module "pb", of the environment that is there now.
template <class F>
Delegate<F> Function(const char *aName)
{
    const auto require = LuaGlobalState::Globals().Get<Delegate<LuaTable(const std::string &)>>("require");
    const auto function = require ? require("pb").Get<Delegate<F>>(aName) : Delegate<F>();
    if (!function) throw std::runtime_error("the game's scripts have ended");
    return function;
}

EMemberKind KindOf(const LuaTable &aField)
{
    const auto type = aField.Get<std::string>("type");
    // Whole numbers of other types, such as int64, fall to OTHER, since INT holds an int32_t.
    const bool isWhole = type == "int32" || type == "sint32" || type == "sfixed32";
    const EMemberKind scalar = isWhole            ? EMemberKind::INT
                               : type == "float"  ? EMemberKind::FLOAT
                               : type == "string" ? EMemberKind::STRING
                                                  : EMemberKind::OTHER;
    const bool isArray = aField.Get<std::string>("label") == "repeated" && scalar != EMemberKind::OTHER;
    // An array's kind comes right after its scalar's: a repeated string is 6 + 1, STRING_ARRAY.
    // OTHER must not get the 1, as no kind follows it.
    return EMemberKind(int32_t(scalar) + isArray);
}

std::vector<RecordType::Member> MembersOf(const std::string &aMessage)
{
    std::vector<RecordType::Member> members;
    for (const LuaTable &field : Function<std::vector<LuaTable>(const std::string &)>("fields")(aMessage))
        members.push_back({field.Get<std::string>("name"), KindOf(field)});
    return members;
}

const LuaTable &TableAt(const void *aRecord) { return *static_cast<const LuaTable *>(aRecord); }

/// Records are a `LuaTable`.
class LuaMessages : public RecordType
{
public:
    explicit LuaMessages(const std::string &aMessage) : RecordType(aMessage, MembersOf(aMessage)) {}

    bool IsMessage() const override { return true; }
    std::shared_ptr<void> Make() const override { return std::make_shared<LuaTable>(LuaGlobalState::NewTable()); }

    MemberView Get(const void *aRecord, size_t aMember, MemberValue &aRoom) const override
    {
        const auto &[name, kind] = Members()[aMember];
        // The room must hold the member's kind before its address goes to Read together with
        // TypeOf(kind). A member of kind OTHER throws here.
        aRoom = NewValue(kind);
        TableAt(aRecord).Read(name, TypeOf(kind), AddressOf(aRoom));
        return MemberView(aRoom);
    }
    // The values lie in the Lua table, so there is no address to write to, and callers have to use
    // Set.
    void *Place(void *, size_t) const override { return nullptr; }
    void Set(void *aRecord, size_t aMember, MemberValue aValue) const override
    {
        const auto &[name, kind] = Members()[aMember];
        static_cast<LuaTable *>(aRecord)->Write(name, TypeOf(kind), AddressOf(aValue));
    }

    int32_t Id(const void *aRecord) const override
    {
        if (IdMember() == NONE) throw NoId();
        // Asked for as a Value and not by the member's kind, so that an id of kind OTHER, such as
        // an int64, isn't turned away here. A table without the field has the id 0.
        const auto id = TableAt(aRecord).Get<Value>(Members()[IdMember()].Name);
        return id.IsNone() ? 0 : id.ToInt32();
    }
    void SetId(void *aRecord, int32_t aId) const override
    {
        if (IdMember() == NONE) throw NoId();
        static_cast<LuaTable *>(aRecord)->Set(Members()[IdMember()].Name, aId);
    }

    std::string Encode(const void *aRecord) const override
    {
        return Function<std::string(const std::string &, const LuaTable &)>("encode")(Name(), TableAt(aRecord));
    }
    void Decode(std::string_view aBytes, void *aRecord) const override
    {
        // The record is assigned only after the module has returned, so it keeps its table if
        // decoding throws.
        const auto decode = Function<LuaTable(const std::string &, std::string_view)>("decode");
        *static_cast<LuaTable *>(aRecord) = decode(Name(), aBytes);
    }
};
}

std::shared_ptr<const RecordType> RecordType::OfLuaMessage(const std::string &aName)
{
    return std::make_shared<LuaMessages>(aName);
}
}
