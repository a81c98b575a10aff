/*
 * Keeps a record that has no class as a list of values, one for each member in the members' order,
 * so that a member's index finds its value. Get and Place point into the record itself, so what
 * they return lasts no longer than the record.
 */
#include "client/config/tables/RecordType.h"

namespace Quillmark::Framework::Config
{
namespace
{
class PlainRecords : public RecordType
{
public:
    PlainRecords(std::string aName, std::vector<Member> aMembers) : RecordType(std::move(aName), std::move(aMembers)) {}

    std::shared_ptr<void> Make() const override
    {
        auto record = std::make_shared<Plain>();
        record->reserve(Members().size());
        // Each value starts out as its member's kind, which Id counts on later. A member of kind
        // OTHER throws here.
        for (const Member &member : Members()) record->push_back(NewValue(member.Kind));
        return record;
    }
    MemberView Get(const void *aRecord, size_t aMember, MemberValue &) const override
    {
        return MemberView((*static_cast<const Plain *>(aRecord))[aMember]);
    }
    void *Place(void *aRecord, size_t aMember) const override
    {
        return AddressOf((*static_cast<Plain *>(aRecord))[aMember]);
    }
    void Set(void *aRecord, size_t aMember, MemberValue aValue) const override
    {
        (*static_cast<Plain *>(aRecord))[aMember] = std::move(aValue);
    }
    int32_t Id(const void *aRecord) const override
    {
        return std::get<int32_t>((*static_cast<const Plain *>(aRecord))[PlaceOfId()]);
    }
    void SetId(void *aRecord, int32_t aId) const override { Set(aRecord, PlaceOfId(), aId); }

private:
    size_t PlaceOfId() const
    {
        // std::get needs an int32_t there, so an id of another kind is refused first.
        if (IdMember() == NONE || Members()[IdMember()].Kind != EMemberKind::INT) throw NoId();
        return IdMember();
    }
};
}

std::shared_ptr<const RecordType> RecordType::OfPlain(std::string aName, std::vector<Member> aMembers)
{
    // Each call makes a new type with its own Number, even for the same name and members.
    return std::make_shared<PlainRecords>(std::move(aName), std::move(aMembers));
}
}
