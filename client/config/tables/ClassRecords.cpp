/*
 * Lets tables handle objects of any described class as records, through member numbers instead of
 * C++ types. `Of` makes one `ClassRecords` for a class and keeps it. Its constructor collects the
 * writable stored members, and a member's number is its place in that list. Fields are then
 * reached by their offset in the record, properties through their getter and setter.
 */
#include "client/config/tables/RecordType.h"

#include "engine/core/Call.h"

#include <map>
#include <mutex>

namespace Quillmark::Framework::Config
{
using Engine::EMember;
using Engine::Value;

namespace
{
/// What makes up a record: of what only shows that in another way, a copy would do twice the work.
std::vector<const Engine::Member *> PartsOf(const Engine::Class &aClass)
{
    std::vector<const Engine::Member *> parts;
    // Inherited members come first, so a base's members have the same numbers in all classes
    // derived from it.
    if (aClass.Base) parts = PartsOf(*aClass.Base);
    for (const Engine::Member &member : aClass.Members)
        if ((member.Kind == EMember::FIELD || member.Kind == EMember::PROPERTY) && member.Stored && member.CanWrite())
            parts.push_back(&member);
    return parts;
}

// Goes through the same list as `mParts`, so `Members()[i]` and `mParts[i]` are the same member.
std::vector<RecordType::Member> MembersOf(const Engine::Class &aClass)
{
    std::vector<RecordType::Member> members;
    for (const Engine::Member *part : PartsOf(aClass))
        members.push_back({std::string(part->Name), KindOf(*part->Type)});
    return members;
}

/// Records of a class that is described.
class ClassRecords : public RecordType
{
public:
    explicit ClassRecords(const Engine::Class &aClass)
        : RecordType(std::string(aClass.ShortName()), MembersOf(aClass)), mClass(aClass), mParts(PartsOf(aClass))
    {
        // Records are made from nothing, so the type needs a constructor that the engine can call.
        if (!aClass.Self || !aClass.Self->Construct || aClass.IsObject)
            throw std::invalid_argument(std::string(aClass.Label()) + " is no type of records");
    }

    const Engine::Member *Part(size_t aMember) const override { return mParts[aMember]; }

    std::shared_ptr<void> Make() const override
    {
        const Engine::Type &self = *mClass.Self;
        // Holds the bare memory until the record is constructed: if `Construct` throws, it is
        // given back without a destructor call.
        std::unique_ptr<void, void (*)(void *)> place(operator new(self.Size),
                                                      [](void *aPlace) { operator delete(aPlace); });
        self.Construct(place.get());
        return {place.release(), [&self](void *aRecord)
                {
                    self.Destruct(aRecord);
                    operator delete(aRecord);
                }};
    }

    // For a field the view points into the record itself. For a property it points into `aRoom`,
    // which must therefore live as long as the view.
    MemberView Get(const void *aRecord, size_t aMember, MemberValue &aRoom) const override
    {
        const Engine::Member &part = *mParts[aMember];
        const EMemberKind kind = Members()[aMember].Kind;
        if (part.Kind == EMember::FIELD) return {kind, static_cast<const std::byte *>(aRecord) + part.Offset};
        aRoom = NewValue(kind);
        const Engine::Result got(part.Functions[0], const_cast<void *>(aRecord), nullptr);
        part.Type->Assign(AddressOf(aRoom), got.Get());
        return MemberView(aRoom);
    }

    // Null for a property, which has no address of its own; `Set` and `SetId` then go through the
    // setter.
    void *Place(void *aRecord, size_t aMember) const override
    {
        const Engine::Member &part = *mParts[aMember];
        return part.Kind == EMember::FIELD ? static_cast<std::byte *>(aRecord) + part.Offset : nullptr;
    }

    void Set(void *aRecord, size_t aMember, MemberValue aValue) const override
    {
        // The value must hold exactly the field's type, since the cast takes its type from the
        // value and not from the member.
        if (void *place = Place(aRecord, aMember))
            std::visit([&]<class T>(T &aHeld) { *static_cast<T *>(place) = std::move(aHeld); }, aValue);
        else Write(*mParts[aMember], aRecord, Value::From(*mParts[aMember]->Type, AddressOf(aValue)));
    }

    int32_t Id(const void *aRecord) const override
    {
        if (IdMember() == NONE) throw NoId();
        const Engine::Member &part = *mParts[IdMember()];
        // The short way for a plain int field; other ids are read and converted by the engine.
        if (part.Kind == EMember::FIELD && part.Type == &Engine::TypeOf<int32_t>())
            return *reinterpret_cast<const int32_t *>(static_cast<const std::byte *>(aRecord) + part.Offset);
        return ReadMember(part, const_cast<void *>(aRecord)).ToInt32();
    }

    void SetId(void *aRecord, int32_t aId) const override
    {
        if (IdMember() == NONE) throw NoId();
        void *place = Members()[IdMember()].Kind == EMemberKind::INT ? Place(aRecord, IdMember()) : nullptr;
        if (place) *static_cast<int32_t *>(place) = aId;
        else Write(*mParts[IdMember()], aRecord, aId);
    }

private:
    // Turns a refused write into an exception that names the record type, the member and the
    // value.
    void Write(const Engine::Member &aPart, void *aRecord, const Value &aValue) const
    {
        if (!WriteMember(aPart, aRecord, aValue))
            throw std::invalid_argument(Name() + "." + std::string(aPart.Name) + " can't be " + aValue.ToText());
    }

    const Engine::Class &mClass;
    std::vector<const Engine::Member *> mParts;
};
}

const RecordType &RecordType::Of(const Engine::Class &aClass)
{
    static std::mutex mutex;
    static std::map<const Engine::Class *, ClassRecords> types;
    // `std::mutex` is not recursive, so nothing that the constructor of `ClassRecords` calls may
    // come back here.
    std::lock_guard lock(mutex);
    // Entries of a `std::map` stay where they are, so the reference remains valid as others are
    // added. If the constructor throws, nothing is stored and the next call tries again.
    return types.try_emplace(&aClass, aClass).first->second;
}
}
