#include "tools/pack/Tables.h"

#include "client/config/tables/StorageAdapterManager.h"
#include "engine/assets/BundleFiles.h"
#include "engine/core/LowerCase.h"
#include "tools/pack/TableFile.h"

#include <algorithm>
#include <set>

using namespace Quillmark::Framework::Config;
using namespace Quillmark::Tools;
namespace fs = std::filesystem;

namespace
{
const std::string SETTINGS(Engine::BundleFiles::SETTINGS);

std::string FaultInName(const Source &aSource, const auto &aFind)
{
    std::string path = aSource.Path;
    if (path.ends_with(SETTINGS) && !aFind(path.erase(path.size() - SETTINGS.size())))
        return "there is no " + fs::path(path).filename().string();
    if (!path.ends_with(".csv")) return "only CSV files and their settings can be here";
    if (std::ranges::count(path, '/') > 1) return "tables can't lie in a folder of their own";
    const std::string name = fs::path(path).stem();
    const bool isTaken = Engine::ToLower(name).starts_with("sqlite_");
    return IsName(name) && !isTaken ? "" : "a table can't have that name: letters and digits alone";
}

void Write(const std::vector<TableFile> &aTables, const fs::path &aDatabase)
{
    StorageAdapterManager store;
    store.Initialize(
        [&](const std::string &aType)
        {
            const TableFile &table = *std::ranges::find(aTables, aType, &TableFile::Name);
            return std::make_shared<ConfFileInfo>(ConfFileInfo{table.Name, aDatabase, table.Index, table.Unique});
        });
    fs::create_directories(aDatabase.parent_path());
    const auto check = [](int32_t aResult, const std::string &aTable)
    {
        if (aResult) throw std::runtime_error("the table " + aTable + " can't be written");
    };
    StorageAdapterManager::Batch batch(store, aDatabase);
    for (const TableFile &table : aTables)
    {
        const auto type = RecordType::OfPlain(table.Name, table.Columns);
        check(store.CreateConfFile(*type), table.Name);
        for (const RecordType::Plain &record : table.Records) check(store.InsertConf(*type, &record), table.Name);
    }
    check(batch.Commit(), aDatabase);
    SQLiteHelper::CloseDB(aDatabase);
}
}

std::vector<MadeAsset> MakeTables(const std::vector<Source> &aSources, const fs::path &aDatabase, Faults &aFaults)
{
    const size_t before = aFaults.size();
    std::vector<MadeAsset> assets;
    std::vector<TableFile> tables;
    const auto find = [&](const std::string &aPath)
    {
        const auto found = std::ranges::find(aSources, aPath, &Source::Path);
        return found == aSources.end() ? nullptr : &*found;
    };
    for (const Source &source : aSources)
    {
        if (const std::string fault = FaultInName(source, find); !fault.empty())
            aFaults.push_back(source.File.string() + ": " + fault);
        if (!source.Path.ends_with(".csv")) continue;
        tables.push_back(ReadTable(source, find(source.Path + SETTINGS), aFaults));
        assets.push_back({source.Path, {}, {}, tables.back().Needs});
    }
    std::set<std::string> names;
    for (const TableFile &table : tables) names.insert(Engine::ToLower(table.Name));
    // Two names that only the letter case tells apart are refused among all assets.
    if (aFaults.size() == before && names.size() == tables.size()) Write(tables, aDatabase);
    return assets;
}
