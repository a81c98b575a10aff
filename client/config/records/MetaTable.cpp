/*
 * Fills a table when it is first asked for and finds its records by id. GetAll calls the virtual
 * Init as long as mInited is false; for a JsonDao that leads to Load, which learns the record type
 * through RecordClass and Make. mInited means that loading has finished, mHasDict that there is a
 * map to show, even an empty one.
 */
#include "client/config/records/MetaTable.h"

#include "client/assets/AssetMgr.h"
#include "client/core/Log.h"
#include "engine/assets/TextAsset.h"
#include "engine/core/Console.h"
#include "engine/core/Json.h"

#include <nlohmann/json.hpp>

using namespace Engine;
using namespace Quillmark::Framework::AssetManager;
using Quillmark::Framework::Log;

namespace Quillmark::Meta::Dao
{
void MetaTable::Init()
{
    mDict.clear();
    mHasDict = true;
}

const MetaTable::Records *MetaTable::GetAll()
{
    if (!mInited) Init();
    return mHasDict ? &mDict : nullptr;
}

Value MetaTable::Find(int32_t aId)
{
    const Records *records = GetAll();
    if (records)
        if (const auto found = records->find(aId); found != records->end()) return found->second;
    Console::Error(std::string(RecordClass().ShortName()) + " id " + std::to_string(aId) + " not found");
    return {};
}

void MetaTable::Clear()
{
    mDict.clear();
    mHasDict = mInited = false;
}

void MetaTable::Load(std::string_view aPath)
{
    if (mInited) return;
    // Must name the class: a plain Init() would reach the override in JsonDao, which calls Load
    // again, without end.
    MetaTable::Init();
    const std::string path(aPath);
    const AssetReferencePtr reference = AssetMgr::Instance->LoadAssetSync(path, AssetLoadPriority::Normal);
    const auto *text = dynamic_cast<const TextAsset *>(reference->Asset()); // ends with the reference
    // No asset and an asset of another type both end here, and the message tells them apart.
    // mInited stays false, so the next GetAll tries again.
    if (!text)
        return Log::Fatal("Load Dao " + path + " Error " +
                          (reference->Asset() ? "it is no text" : std::string(NameOf(reference->Errno()))));
    const Class &type = RecordClass();
    // The record type must describe an int32_t member "id", as the key is read straight from its
    // offset.
    const Member &id = *type.Find("id");
    try
    {
        const Json file = ParseJson(text->text());
        if (!file.is_object()) throw JsonError("must be an object of records");
        for (const auto &[name, json] : file.items())
            ReadAt(name,
                   [&]
                   {
                       if (!json.is_object()) throw JsonError("must be a record");
                       const Value made = Make();
                       auto *record = static_cast<std::byte *>(made.If<Boxed>()->Data.get());
                       JsonReader::Lenient().Read(json, *type.Self, record);
                       const int32_t number = *reinterpret_cast<const int32_t *>(record + id.Offset);
                       if (!mDict.emplace(number, made).second)
                           Log::Warn(path + ": " + name + ": id " + std::to_string(number) +
                                     " is there twice: the first one holds");
                   });
    }
    catch (const JsonError &error)
    {
        throw std::runtime_error(path + ": " + error.what());
    }
    // Set last: if a record throws, the next attempt begins by clearing the half-filled map.
    mInited = true;
}
}
