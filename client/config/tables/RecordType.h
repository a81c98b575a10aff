#pragma once

#include "client/config/tables/MemberValue.h"

#include "engine/core/TypeOf.h"

#include <stdexcept>

namespace google::protobuf
{
class Message;
}

namespace Quillmark::Framework::Config
{
/// What tables and files have to know of a type of records: its members, and how to make, read and write one.
///
/// Records are handed over by their `AddressOf`.
class RecordType
{
public:
    struct Member
    {
        std::string Name;
        EMemberKind Kind;
    };

    /// A record of a type for which there is no class: a value for each member.
    using Plain = std::vector<MemberValue>;

    /// The type of records of a class that is described, of a message of the protocol, or of whatever has these
    /// members.
    template <class M>
    static const RecordType &Of()
    {
        if constexpr (std::is_base_of_v<google::protobuf::Message, M>)
        {
            static const RecordType &type = Of(M::default_instance());
            return type;
        }
        else
        {
            static const RecordType &type = Of(Engine::ClassOf<M>());
            return type;
        }
    }
    /// Throws `std::invalid_argument` for what can't be made by itself.
    static const RecordType &Of(const Engine::Class &aClass);
    /// The type of that message's kind, also if the kind is known only while the program runs; its description has to
    /// stay.
    static const RecordType &Of(const google::protobuf::Message &aMessage);
    static std::shared_ptr<const RecordType> OfPlain(std::string aName, std::vector<Member> aMembers);

    /// The type of any message, whose records are the tables that the scripts' module "pb" makes of it: an
    /// `Engine::LuaTable` each. Throws `Engine::LuaError` if there is no message of that name.
    static std::shared_ptr<const RecordType> OfLuaMessage(const std::string &aName);

    template <class M>
    static const void *AddressOf(const M &aRecord)
    {
        return static_cast<const Root<M> *>(&aRecord);
    }
    template <class M>
    static void *AddressOf(M &aRecord)
    {
        return static_cast<Root<M> *>(&aRecord);
    }
    template <class M>
    static M *At(void *aRecord)
    {
        return static_cast<M *>(static_cast<Root<M> *>(aRecord));
    }

    virtual ~RecordType() = default;

    /// The type's name without a namespace, by which its table is named.
    const std::string &Name() const { return mName; }
    /// A number that no other type ever has.
    uint32_t Number() const { return mNumber; }
    /// The members in the order of the description.
    const std::vector<Member> &Members() const { return mMembers; }
    static constexpr size_t NONE = size_t(-1);
    size_t Find(std::string_view aName) const;
    /// The one named id, in whatever letters.
    size_t IdMember() const { return mIdMember; }

    /// Whether its records are messages of the protocol.
    virtual bool IsMessage() const { return false; }
    /// What the class says of a member, or none without a class: files also have members of kind OTHER.
    virtual const Engine::Member *Part(size_t) const { return nullptr; }

    virtual std::shared_ptr<void> Make() const = 0;
    /// The member's value, which must be of one of the nine kinds. The room is for a copy, where the record itself
    /// doesn't hold it so.
    virtual MemberView Get(const void *aRecord, size_t aMember, MemberValue &aRoom) const = 0;
    /// Where the member's value lies, if one may simply write there; else none.
    virtual void *Place(void *aRecord, size_t aMember) const = 0;
    /// The value is of the member's kind.
    virtual void Set(void *aRecord, size_t aMember, MemberValue aValue) const = 0;
    /// Ids may be numbers of any size. Throws `std::out_of_range` if it doesn't fit, `std::invalid_argument` if there
    /// is none or it is no number.
    virtual int32_t Id(const void *aRecord) const = 0;
    virtual void SetId(void *aRecord, int32_t aId) const = 0;
    /// The record as a message's bytes, and back. Throw `std::exception`, also if it is no message.
    virtual std::string Encode(const void *aRecord) const;
    virtual void Decode(std::string_view aBytes, void *aRecord) const;

protected:
    RecordType(std::string aName, std::vector<Member> aMembers);
    std::invalid_argument NoId() const;

private:
    template <class M>
    using Root = std::conditional_t<std::is_base_of_v<google::protobuf::Message, M>, google::protobuf::Message, M>;

    uint32_t mNumber;
    std::string mName;
    std::vector<Member> mMembers;
    size_t mIdMember;
};
}
