#pragma once

#include "engine/core/Value.h"

#include <map>

namespace Quillmark::Meta::Dao
{
/// Records of one type by their ids, loaded when somebody first asks for one.
class MetaTable
{
public:
    using Records = std::map<int32_t, Engine::Value>;

    MetaTable() = default;
    MetaTable(const MetaTable &) = delete;
    MetaTable &operator=(const MetaTable &) = delete;
    virtual ~MetaTable() = default;

    virtual void Init();
    /// The table's records. None if the table has nothing to load from.
    const Records *GetAll();
    /// Forgets them, until somebody asks again.
    void Clear();

protected:
    /// The record of that id, or none, which the console tells.
    Engine::Value Find(int32_t aId);
    /// Loads the records from a text asset: a JSON object, whose names don't count. Of two with the same id, the first
    /// one stays, which is logged. Throws `std::runtime_error` that names the record and its member if one doesn't fit.
    void Load(std::string_view aPath);

    virtual const Engine::Class &RecordClass() const = 0;
    virtual Engine::Value Make() const = 0;

private:
    Records mDict; // scripts may hold this map, so it is never replaced
    bool mHasDict = false, mInited = false;
};

template <class M>
class BaseDao : public MetaTable
{
public:
    std::shared_ptr<M> Get(int32_t aId)
    {
        const Engine::Value record = Find(aId);
        const auto *held = record.If<Engine::Boxed>();
        return held ? std::static_pointer_cast<M>(held->Data) : nullptr;
    }

protected:
    const Engine::Class &RecordClass() const override { return Engine::ClassOf<M>(); }
    Engine::Value Make() const override { return std::make_shared<M>(); }
};

/// A table whose records lie in the asset that their type names as its `Path`.
template <class M>
class JsonDao : public BaseDao<M>
{
public:
    void Init() override { this->Load(M::Path); }
};

/// A table without an asset: it never has records.
template <class M>
class EmptyDao : public BaseDao<M>
{
public:
    std::string filePath;

    void Init() override {}
};
}
