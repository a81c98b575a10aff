#pragma once

#include "client/config/tables/CsvAdapter.h"
#include "client/config/tables/PbAdapter.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>

namespace Quillmark::Tools
{
/// Takes the records of a query.
class IRecordList
{
public:
    virtual ~IRecordList() = default;
    /// Adds one as it is made, and gives its address.
    virtual void *Add() = 0;
    virtual void RemoveLast() = 0;
};

/// A list of records whose type only the running program knows.
class RecordList : public IRecordList
{
public:
    explicit RecordList(const RecordType &aType) : mType(aType) {}
    void *Add() override { return Records.emplace_back(mType.Make()).get(); }
    void RemoveLast() override { Records.pop_back(); }

    std::vector<std::shared_ptr<void>> Records;

private:
    const RecordType &mType;
};

/// Keeps records in tables of SQLite databases: one for each type of records, named after it. The row 0 says what the
/// others hold; each of those is a record under its id.
///
/// Unless said otherwise, results are 0, or 1 if it fails; the log tells why. Each operation is there twice: for a type
/// known to the compiler, and for one that is only described. Scripts name a type first, `store:QueryConfById("Ship",
/// 3)`, and get tables with its members; with a class in place of the name, its records.
class StorageAdapterManager
{
public:
    /// Gives the entry of a type by its name, or none.
    using Registry = std::function<std::shared_ptr<ConfFileInfo>(const std::string &aType)>;

    /// The registry stays the caller's, who may change it at any time.
    void Initialize(Registry aConfFileInfoDict);
    const IStorageAdapter &GetStorageAdapter(int32_t aStorageAdapterName) const;

    /// Makes the table, and the database if there is none.
    int32_t CreateConfFile(const RecordType &aType);
    /// Describes the records anew after their type has changed. 2 if it can't be described.
    int32_t UpdateConfScript(const RecordType &aType);
    bool IsConfExist(const RecordType &aType) const;

    int32_t InsertConf(const RecordType &aType, const void *aDataObject);
    int32_t ReplaceConf(const RecordType &aType, const void *aDataObject);
    /// The id must be the record's own.
    int32_t UpdateConf(const RecordType &aType, const void *aDataObject, int32_t aId);
    int32_t DeleteConf(const RecordType &aType, int32_t aId);
    int32_t DeleteConf(const RecordType &aType, const std::string &aIndexColumnName,
                       const std::string &aIndexColumnValue);

    /// Fills a record that was just made. False if there is none of that id.
    bool QueryConfById(const RecordType &aType, int32_t aId, void *aDataObject);
    /// All ids in their order, with the 0 of the table's description. None for a type without a table.
    std::optional<std::vector<int32_t>> QueryAllId(const RecordType &aType) const;
    /// Finds the records whose index member has that value, in the order of their ids. What can't be read is left out.
    void QueryByIndexColumn(const RecordType &aType, const std::string &aColumnName, const std::string &aColumnValue,
                            IRecordList &aRecords);

    /// Takes all records out, and the table's description.
    int32_t CleanConfFile(const RecordType &aType);
    int32_t CloseConfFile(const RecordType &aType);
    int32_t CloseAllConfFile();

    bool IsConfExist_db(const ConfFileInfo &aConfFileInfo) const;
    std::vector<int32_t> QueryAllId_db(const ConfFileInfo &aConfFileInfo) const;
    int32_t GetConfScriptStruct(const ConfFileInfo &aConfFileInfo, const IStorageAdapter &aStorageAdapter,
                                ConfScriptStruct &aConfScriptStruct);
    /// The type of a table's records for which there is no class: as the table itself describes them, or as the message
    /// of that name. None if that fails, which is logged.
    std::shared_ptr<const RecordType> TypeOfTable(const std::string &aConfName);

    /// While it lives, all changes of a database are one, which takes a fraction of the time: they come in force with
    /// `Commit`, and without it not at all. Many reads take less time in there, too.
    class Batch
    {
    public:
        Batch(StorageAdapterManager &aStore, const std::string &aConfFile) : mStore(aStore), mChanges(aConfFile) {}
        ~Batch();

        int32_t Commit() { return mResult = mChanges.Commit(); }

    private:
        StorageAdapterManager &mStore;
        SQLiteBatch mChanges;
        int32_t mResult = 1;
    };

    template <class M>
    int32_t CreateConfFile()
    {
        return CreateConfFile(RecordType::Of<M>());
    }
    template <class M>
    int32_t UpdateConfScript()
    {
        return UpdateConfScript(RecordType::Of<M>());
    }
    template <class M>
    bool IsConfExist() const
    {
        return IsConfExist(RecordType::Of<M>());
    }
    template <class M>
    int32_t InsertConf(const M &aDataObject)
    {
        return InsertConf(RecordType::Of<M>(), RecordType::AddressOf(aDataObject));
    }
    template <class M>
    int32_t ReplaceConf(const M &aDataObject)
    {
        return ReplaceConf(RecordType::Of<M>(), RecordType::AddressOf(aDataObject));
    }
    template <class M>
    int32_t UpdateConf(const M &aDataObject, int32_t aId)
    {
        return UpdateConf(RecordType::Of<M>(), RecordType::AddressOf(aDataObject), aId);
    }
    template <class M>
    int32_t DeleteConf(int32_t aId)
    {
        return DeleteConf(RecordType::Of<M>(), aId);
    }
    template <class M>
    int32_t DeleteConf(const std::string &aIndexColumnName, const std::string &aIndexColumnValue)
    {
        return DeleteConf(RecordType::Of<M>(), aIndexColumnName, aIndexColumnValue);
    }
    template <class M>
    std::optional<M> QueryConfById(int32_t aId)
    {
        std::optional<M> record(std::in_place);
        if (!QueryConfById(RecordType::Of<M>(), aId, RecordType::AddressOf(*record))) record.reset();
        return record;
    }
    template <class M>
    std::optional<std::vector<int32_t>> QueryAllId() const
    {
        return QueryAllId(RecordType::Of<M>());
    }
    template <class M>
    std::vector<M> QueryByIndexColumn(const std::string &aColumnName, const std::string &aColumnValue)
    {
        struct List : IRecordList
        {
            List() { Records.reserve(16); } // most searches find fewer
            void *Add() override { return RecordType::AddressOf(Records.emplace_back()); }
            void RemoveLast() override { Records.pop_back(); }
            std::vector<M> Records;
        } list;
        QueryByIndexColumn(RecordType::Of<M>(), aColumnName, aColumnValue, list);
        return std::move(list.Records);
    }
    template <class M>
    int32_t CleanConfFile()
    {
        return CleanConfFile(RecordType::Of<M>());
    }
    template <class M>
    int32_t CloseConfFile()
    {
        return CloseConfFile(RecordType::Of<M>());
    }

private:
    /// Where a type's records are kept. None, which is logged, for a type without a table.
    std::shared_ptr<const ConfFileInfo> Find(const std::string &aType) const;
    const IStorageAdapter &AdapterOf(const ConfFileInfo &aInfo) const { return GetStorageAdapter(aInfo.AdapterType); }

    /// What the row 0 says, or nothing if there is none. False, after a line in the log, if it can't be read.
    bool ReadScript(const ConfFileInfo &aInfo, const IStorageAdapter &aAdapter, const ConfScriptStruct *&aStruct);
    /// As `UpdateConfScript`.
    int32_t WriteScript(const RecordType &aType, const ConfFileInfo &aInfo);

    using Statement = int32_t (*)(const std::string &aDBPath, const SQLiteRowData &aRow);
    /// 1 if the record can't be packed, 2 if the statement fails.
    int32_t Write(const RecordType &aType, const void *aRecord, const ConfFileInfo &aInfo, Statement aStatement);
    bool UnPack(const RecordType &aType, const SQLiteRowView &aRow, const ConfFileInfo &aInfo,
                const ConfScriptStruct *aStruct, void *aRecord) const;

    Registry mConfFileInfoDict = [](const std::string &) { return nullptr; };
    /// The tables' descriptions, by the tables' names.
    std::map<std::string, ConfScriptStruct> mConfOriginalStructDict;
    CsvAdapter mCsvAdapter_db;
    PbAdapter mPbAdapter_db;
    SQLiteRowData mRow; // kept, so that each search uses the same memory
};
}
