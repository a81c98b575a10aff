/*
 * Stores, finds and removes records in SQLite tables for the types that a registry lists. An
 * operation on a type asks Find for its entry, which gives the file, the table and the adapter;
 * the adapter turns records into rows and back, and SQLiteHelper or SQLiteRows runs the
 * statements. Row 0 of a table holds the description by which its rows are read. ReadScript keeps
 * it in mConfOriginalStructDict, and whatever rewrites, empties, closes or undoes a table must
 * drop it from there. Fault turns what adapters throw into a value, so that failures end as log
 * lines and results.
 */
#include "client/config/tables/StorageAdapterManager.h"

#include "client/core/Log.h"
#include "engine/coding/ParseNumber.h"

namespace Quillmark::Tools
{
using Framework::Log;

namespace
{
/// Why the function fails; nothing if it gives 0.
template <class F>
std::optional<std::string> Fault(F &&aFunction)
{
    try
    {
        // An empty optional means success, so callers test only whether there is a value: a result
        // other than 0 gives an empty text, which is still a fault, and an exception gives its
        // message with a space in front, ready to be appended to a log line.
        if (aFunction() == 0) return {};
        return "";
    }
    catch (const std::exception &error)
    {
        return std::string(" ") + error.what();
    }
}

// Gives 1 whatever the line, so that a failing method can log and return in one statement;
// WriteScript adds 1 to get its 2.
int32_t Logged(const std::string &aLine)
{
    Log::Warn(aLine);
    return 1;
}
}

void StorageAdapterManager::Initialize(Registry aConfFileInfoDict) { mConfFileInfoDict = std::move(aConfFileInfoDict); }

const IStorageAdapter &StorageAdapterManager::GetStorageAdapter(int32_t aStorageAdapterName) const
{
    if (aStorageAdapterName == int32_t(AdapterType::PbAdapter)) return mPbAdapter_db;
    return mCsvAdapter_db;
}

std::shared_ptr<const ConfFileInfo> StorageAdapterManager::Find(const std::string &aType) const
{
    std::shared_ptr<const ConfFileInfo> info = mConfFileInfoDict(aType);
    if (!info) Log::Warn("add " + aType + "'s confinfo to manifest file first");
    else if (info->AdapterType != int32_t(AdapterType::CsvAdapter) &&
             info->AdapterType != int32_t(AdapterType::PbAdapter))
        Log::Warn(aType + " has no table: " + std::to_string(info->AdapterType) + " is no AdapterType");
    else return info;
    return nullptr;
}

int32_t StorageAdapterManager::CreateConfFile(const RecordType &aType)
{
    const auto info = Find(aType.Name());
    if (!info) return 1;
    SQLiteTableStruct table;
    if (const auto fault = Fault([&] { return AdapterOf(*info).PackConfStruct(aType, *info, table); }))
        return Logged(aType.Name() + " PackConfStruct Err !" + *fault);

    Batch batch(*this, info->ConfFile); // the table and its description come together or not at all
    int32_t result = SQLiteHelper::CreateTable(info->ConfFile, table);
    // An index goes on each column without properties of its own, except the data column. After
    // the first failure result is no longer 0, so the remaining fields are passed over.
    for (const SQLiteTableField &field : table.TableFieldList)
        if (result == 0 && field.FieldPropertyList.empty() && field.FieldName != IStorageAdapter::DATA_FIELD_NAME)
            result = SQLiteHelper::CreateIndex(info->ConfFile, table.TableName, field.FieldName);
    if (result != 0) return Logged(aType.Name() + " Create ConfFile Err !");
    return WriteScript(aType, *info) == 0 && batch.Commit() == 0 ? 0 : 1;
}

int32_t StorageAdapterManager::UpdateConfScript(const RecordType &aType)
{
    const auto info = Find(aType.Name());
    return info ? WriteScript(aType, *info) : 1;
}

int32_t StorageAdapterManager::WriteScript(const RecordType &aType, const ConfFileInfo &aInfo)
{
    SQLiteRowData row;
    if (const auto fault = Fault([&] { return AdapterOf(aInfo).PackConfScriptData(aType, aInfo, row); }))
        return Logged(aType.Name() + " PackConfScriptData !" + *fault) + 1;
    // Dropped before the statement, so that the next ReadScript takes row 0 from the database
    // whether or not Replace succeeds. Pointers that ReadScript gave for this table end here, too.
    mConfOriginalStructDict.erase(aInfo.ConfName);
    const int32_t result = SQLiteHelper::Replace(aInfo.ConfFile, row);
    if (result == 0) return 0;
    return Logged(aType.Name() + " Insert Conf Script Info Err ! ErrCode: " + std::to_string(result));
}

// There are three outcomes: true with a description, true with null when the table has no row 0,
// and false when reading or unpacking fails. The pointer leads into the map, where later
// insertions don't move it, so it holds until the entry is erased or the map is cleared.
bool StorageAdapterManager::ReadScript(const ConfFileInfo &aInfo, const IStorageAdapter &aAdapter,
                                       const ConfScriptStruct *&aStruct)
{
    aStruct = nullptr;
    const auto known = mConfOriginalStructDict.find(aInfo.ConfName);
    if (known != mConfOriginalStructDict.end())
    {
        aStruct = &known->second;
        return true;
    }
    const std::string table = "confname:" + aInfo.ConfName;
    const auto fail = [&](const std::string &aReason)
    {
        Log::Warn(table + " id:0 " + aReason);
        Log::Warn(table + " get conf script data err ! " + aInfo.ConfFile);
        return false;
    };
    SQLiteRowData row;
    if (SQLiteHelper::SelectById(aInfo.ConfFile, aInfo.ConfName, IStorageAdapter::TABLESTRUCT_ID, row) != 0)
        return fail("select err !");
    // Absence is not remembered: the next call asks the database again, and so finds a description
    // that Write has added since.
    if (row.ColumnDataArray.empty()) return true;
    // Unpacked into a local first, so that a failure leaves no half-read description in the map.
    ConfScriptStruct read;
    if (const auto fault = Fault([&] { return aAdapter.UnPackConfScriptData(row, read); }))
        return fail("unpack conf script data err !" + *fault);
    read.Place = aInfo.ConfName + " of " + aInfo.ConfFile;
    aStruct = &(mConfOriginalStructDict[aInfo.ConfName] = std::move(read));
    return true;
}

int32_t StorageAdapterManager::GetConfScriptStruct(const ConfFileInfo &aConfFileInfo,
                                                   const IStorageAdapter &aStorageAdapter,
                                                   ConfScriptStruct &aConfScriptStruct)
{
    const ConfScriptStruct *read = nullptr;
    const bool isRead = ReadScript(aConfFileInfo, aStorageAdapter, read);
    // A copy, which outlives changes of the map. It is blank both when there is no row 0 and when
    // reading failed; only the result tells the two apart.
    aConfScriptStruct = read ? *read : ConfScriptStruct();
    return isRead ? 0 : 1;
}

std::shared_ptr<const RecordType> StorageAdapterManager::TypeOfTable(const std::string &aConfName)
{
    const auto info = Find(aConfName);
    if (!info) return nullptr;
    std::shared_ptr<const RecordType> type;
    // Run through Fault, since making the type may throw. Ending up with no type counts as a
    // failure even without an exception, as for a CSV table that has no row 0.
    const auto find = [&]
    {
        const ConfScriptStruct *script = nullptr;
        if (info->AdapterType == int32_t(AdapterType::PbAdapter)) type = RecordType::OfLuaMessage(aConfName);
        else if (ReadScript(*info, mCsvAdapter_db, script) && script) type = script->PlainType(*info);
        return type ? 0 : 1;
    };
    if (const auto fault = Fault(find)) Log::Warn("nothing tells what records of " + aConfName + " hold." + *fault);
    return type;
}

bool StorageAdapterManager::IsConfExist(const RecordType &aType) const
{
    const auto info = Find(aType.Name());
    return info && IsConfExist_db(*info);
}

bool StorageAdapterManager::IsConfExist_db(const ConfFileInfo &aConfFileInfo) const
{
    std::vector<SQLiteRowData> tables;
    const char *sql = "SELECT name FROM sqlite_master WHERE type='table' AND name=?";
    if (SQLiteHelper::Select(aConfFileInfo.ConfFile, sql, {aConfFileInfo.ConfName}, tables) != 0)
        Logged(aConfFileInfo.ConfName + " SQLite Select Err !");
    return !tables.empty();
}

int32_t StorageAdapterManager::Write(const RecordType &aType, const void *aRecord, const ConfFileInfo &aInfo,
                                     Statement aStatement)
{
    const IStorageAdapter &adapter = AdapterOf(aInfo);
    // Writes share mRow, so one must end before the next begins. WriteScript below fills a row of
    // its own, which leaves the packed record in mRow intact.
    if (const auto fault = Fault([&] { return adapter.PackConfData(aType, aRecord, aInfo, mRow); }))
    {
        if (!fault->empty()) Log::Warn(aType.Name() + ":" + *fault);
        return 1;
    }
    const ConfScriptStruct *script = nullptr;
    // After CleanConfFile, for example, the first InsertConf finds no row 0, has WriteScript put
    // it back and only then adds the record.
    if (!ReadScript(aInfo, adapter, script)) return 2;
    if (!script && WriteScript(aType, aInfo) != 0) return 2; // somebody has emptied the table
    return aStatement(aInfo.ConfFile, mRow) == 0 ? 0 : 2;
}

int32_t StorageAdapterManager::InsertConf(const RecordType &aType, const void *aDataObject)
{
    const auto info = Find(aType.Name());
    if (!info) return 1;
    const int32_t result = Write(aType, aDataObject, *info, &SQLiteHelper::Insert);
    return result == 2 ? Logged("confname: " + aType.Name() + " insert conf err !") : result;
}

int32_t StorageAdapterManager::ReplaceConf(const RecordType &aType, const void *aDataObject)
{
    const auto info = Find(aType.Name());
    if (!info) return 1;
    const int32_t result = Write(aType, aDataObject, *info, &SQLiteHelper::Replace);
    if (result == 0) return 0;
    return Logged("conf name:" + info->ConfName + (result == 1 ? " pack conf data err !" : " replace err !"));
}

int32_t StorageAdapterManager::UpdateConf(const RecordType &aType, const void *aDataObject, int32_t aId)
{
    const std::string id = std::to_string(aId);
    if (aId <= 0) return Logged("conf name:" + aType.Name() + " invalid id " + id);
    const auto info = Find(aType.Name());
    if (!info) return 1;
    const std::string name = "conf name:" + info->ConfName + " id:" + id;
    int32_t own = 0;
    // The comma stores the id and then gives 0, so only an exception from Id is a fault, whatever
    // the id.
    if (const auto fault = Fault([&] { return own = aType.Id(aDataObject), 0; }))
        return Logged(name + " pack conf data err !" + *fault);
    // Write is given only the record, not aId, so an aId of 5 with a record of id 7 must stop
    // here, or another row than the one asked for might change.
    if (own != aId) return Logged(name + " is not the record's own, which is " + std::to_string(own));
    // SQLite counts an UPDATE that matches no row as a success, so the row is looked for
    // beforehand.
    if (!SQLiteRows(info->ConfFile, aType.Name(), aId).Next())
        return Logged(name + " update err ! There is no such record");
    const int32_t result = Write(aType, aDataObject, *info, &SQLiteHelper::Update);
    if (result == 1) return Logged(name + " pack conf data err !");
    if (result == 2) Log::Fatal(name + " update err !");
    return result == 0 ? 0 : 1;
}

int32_t StorageAdapterManager::DeleteConf(const RecordType &aType, int32_t aId)
{
    const auto info = Find(aType.Name());
    if (!info) return 1;
    // The row 0 describes all others.
    if (aId != IStorageAdapter::TABLESTRUCT_ID && SQLiteHelper::Delete(info->ConfFile, aType.Name(), aId) == 0)
        return 0;
    return Logged("confname " + aType.Name() + " id: " + std::to_string(aId) + " delete conf err !");
}

int32_t StorageAdapterManager::DeleteConf(const RecordType &aType, const std::string &aIndexColumnName,
                                          const std::string &aIndexColumnValue)
{
    const auto info = Find(aType.Name());
    if (!info) return 1;
    const ConfScriptStruct *script = nullptr;
    // The result is not needed: without a readable description script stays null, and the value is
    // used as it was given.
    ReadScript(*info, AdapterOf(*info), script);
    const std::string value = script ? script->AsIndexed(aIndexColumnName, aIndexColumnValue) : aIndexColumnValue;
    if (SQLiteHelper::Delete(info->ConfFile, aType.Name(), aIndexColumnName, value) == 0) return 0;
    return Logged("confname " + aType.Name() + " IndexColumn: " + aIndexColumnName + " delete conf err !");
}

bool StorageAdapterManager::UnPack(const RecordType &aType, const SQLiteRowView &aRow, const ConfFileInfo &aInfo,
                                   const ConfScriptStruct *aStruct, void *aRecord) const
{
    static const ConfScriptStruct NONE;
    const auto fault =
        Fault([&] { return AdapterOf(aInfo).UnPackConfData(aType, aRow, aStruct ? *aStruct : NONE, aRecord); });
    if (!fault) return true;
    Log::Warn("confname:" + aType.Name() + " id:" + std::string(IStorageAdapter::IdOf(aRow)) +
              " unpack conf data err ! " + aInfo.ConfFile + ":" + *fault);
    return false;
}

bool StorageAdapterManager::QueryConfById(const RecordType &aType, int32_t aId, void *aDataObject)
{
    const auto info = Find(aType.Name());
    const ConfScriptStruct *script = nullptr;
    if (!info || !ReadScript(*info, AdapterOf(*info), script)) return false;
    const auto fail = [&](const char *aReason)
    {
        Log::Warn("confname:" + aType.Name() + " id:" + std::to_string(aId) + aReason);
        return false;
    };
    SQLiteRows rows(info->ConfFile, aType.Name(), aId);
    if (!rows) return fail(" select err !");
    // Row 0 may well be found, but it is no record, so its id is answered as if there were none.
    if (aId == IStorageAdapter::TABLESTRUCT_ID || !rows.Next())
        return fail(" unpack conf data err ! There is no such record");
    return UnPack(aType, rows.Row(), *info, script, aDataObject);
}

std::optional<std::vector<int32_t>> StorageAdapterManager::QueryAllId(const RecordType &aType) const
{
    const auto info = Find(aType.Name());
    // Find gives nothing in two cases, and asking the registry again tells them apart: no entry
    // gives no list at all, while an entry whose adapter has no table gives an empty list.
    if (!info && !mConfFileInfoDict(aType.Name())) return {};
    return info ? QueryAllId_db(*info) : std::vector<int32_t>();
}

std::vector<int32_t> StorageAdapterManager::QueryAllId_db(const ConfFileInfo &aConfFileInfo) const
{
    SQLiteRows rows(aConfFileInfo.ConfFile,
                    "SELECT id FROM " + SQLiteHelper::Quoted(aConfFileInfo.ConfName) + " ORDER BY id");
    if (!rows) Log::Warn("confname:" + aConfFileInfo.ConfName + " get all id err !");
    std::vector<int32_t> ids;
    while (rows.Next())
    {
        const auto id = Engine::ParseNumber<int32_t>(rows.Row().Value(0));
        if (id) ids.push_back(*id);
    }
    return ids;
}

void StorageAdapterManager::QueryByIndexColumn(const RecordType &aType, const std::string &aColumnName,
                                               const std::string &aColumnValue, IRecordList &aRecords)
{
    const auto info = Find(aType.Name());
    const ConfScriptStruct *script = nullptr;
    if (!info || !ReadScript(*info, AdapterOf(*info), script)) return;
    SQLiteRows rows(info->ConfFile,
                    "SELECT * FROM " + SQLiteHelper::Quoted(info->ConfName) + " WHERE " +
                        SQLiteHelper::Match(info->ConfName, aColumnName) + " ORDER BY id",
                    {script ? script->AsIndexed(aColumnName, aColumnValue) : aColumnValue});
    if (!rows) Log::Warn("confname:" + info->ConfName + " IndexColumn: " + aColumnName + " select err !");
    // Add makes the record before it is filled, so one that fails to unpack must be taken off
    // again; later rows are still read.
    while (rows.Next())
        if (!UnPack(aType, rows.Row(), *info, script, aRecords.Add())) aRecords.RemoveLast();
}

int32_t StorageAdapterManager::CleanConfFile(const RecordType &aType)
{
    const auto info = Find(aType.Name());
    if (!info) return 1;
    // Row 0 goes with the records. Were it still remembered, Write would take the table for
    // described and add records without putting row 0 back.
    mConfOriginalStructDict.erase(info->ConfName);
    if (SQLiteHelper::CleanTable(info->ConfFile, info->ConfName) == 0) return 0;
    return Logged("conf name:" + info->ConfName + " clean err !");
}

int32_t StorageAdapterManager::CloseConfFile(const RecordType &aType)
{
    const auto info = Find(aType.Name());
    if (!info) return 1;
    mConfOriginalStructDict.clear(); // all of them, for another file may be there when it is opened again
    if (SQLiteHelper::CloseDB(info->ConfFile) == 0) return 0;
    return Logged("conf name:" + info->ConfName + " close conf file err !");
}

int32_t StorageAdapterManager::CloseAllConfFile()
{
    mConfOriginalStructDict.clear();
    return SQLiteHelper::CloseAllDB() == 0 ? 0 : Logged("close all conf file err !");
}

// mResult is 1 until Commit gives 0, so a batch left early and a failed commit both clear the map.
// Otherwise a description read inside the batch could outlive its undone row 0, and Write would
// not write it anew.
StorageAdapterManager::Batch::~Batch()
{
    if (mResult != 0) mStore.mConfOriginalStructDict.clear(); // what it knows of may have been undone with the batch
}
}
