#pragma once

#include "client/console/HeapWalk.h"
#include "client/console/TypeData.h"
#include "engine/core/Value.h"

#include <memory>

namespace Quillmark::Framework
{
/// What the client's own things hold, as far as their descriptions tell: static fields, objects and shared records.
class HostHeap : public IHeapKind
{
public:
    HostHeap(HeapWalk &aWalk, bool aWithDetail) : mWalk(aWalk), mWithDetail(aWithDetail) {}

    // To be gone through by the walk. False where it has been there.
    bool BeginClass(const Engine::Class &aClass);
    bool BeginObject(Engine::Object &aObject);
    // What a field or a script holds, whose name has been given to the walk. False if nothing has begun.
    bool ParseItem(const Engine::Type &aType, const void *aValue);
    bool ParseItem(const std::shared_ptr<void> &aRecord, const Engine::Class &aClass);
    bool ParseItem(Engine::Object *aObject);

    bool Next() override;

    /// The records that the walk has seen, by their numbers.
    struct Record
    {
        uint32_t Number;
        std::weak_ptr<void> Life;
    };
    std::vector<Record> TakeRecords() { return std::move(mRecords); }

    /// Objects that are left out, since asking them has failed.
    std::vector<std::string> Errors;

private:
    struct Open
    {
        const TypeData *Data;
        size_t Address; // of the value whose fields are looked at
        size_t NextField = 0;
        // Of lists and maps, whose items are such values.
        const Engine::Type *Container = nullptr;
        void *Items = nullptr;
        size_t NextItem = 0;
        const void *Key = nullptr;
    };

    /// What values of a class or a type take in memory.
    template <class T>
    const TypeData &DataOf(const T &aType);
    bool BeginObject(Engine::Object &aObject, std::string_view aType);
    bool BeginContainer(const Engine::Type &aType, void *aValue);
    bool FindItem(Open &aContainer);

    HeapWalk &mWalk;
    const bool mWithDetail;
    std::vector<Open> mOpen;
    std::unordered_map<const void *, TypeData> mTypes; // by type; static fields by a class's members
    std::vector<Record> mRecords;
};
}
