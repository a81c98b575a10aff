/*
 * Holds a CSV file as rows of texts, makes records of these rows and rows of records, and writes
 * them to a file. mRows has the rows by their ids and mOrder has each id once, in the order of
 * writing; the AddRowData that takes an index and a list changes both, and the other overloads and
 * Deserialize go through it. A record is filled by matching the names in row 0 with the type's
 * members, so rows 0 and 1 must be there before records can be read. The free functions at the top
 * serve scripts, which get them under the names of the methods.
 */
#include "client/config/tables/CsvHelper.h"

#include "client/config/tables/ConfigUtils.h"
#include "client/config/tables/TypedText.h"
#include "client/core/Log.h"
#include "client/files/FileUtils.h"
#include "engine/core/Call.h"
#include "engine/core/Describe.h"
#include "engine/core/Files.h"

#include <fstream>

using namespace Engine;
namespace fs = std::filesystem;

namespace Quillmark::Framework::Config
{
namespace
{
/// For scripts: the row's texts, or a record of that class.
Value GetRowForScripts(CsvHelper &aFile, int32_t aRowIndex, const Class *aDataType, int32_t aDefaultRowIndex)
{
    if (!aDataType) return Value::From(Engine::TypeOf<CsvHelper::StringList>(), &aFile.GetRowData(aRowIndex));
    return Boxed{aFile.GetRowData(aRowIndex, RecordType::Of(*aDataType), aDefaultRowIndex), aDataType};
}

void AddForScripts(CsvHelper &aFile, CsvHelper::StringList aRowData) { aFile.AddRowData(std::move(aRowData)); }
void PutForScripts(CsvHelper &aFile, int32_t aIndex, CsvHelper::StringList aRowData)
{
    aFile.AddRowData(aIndex, std::move(aRowData));
}
void PutRecordForScripts(CsvHelper &aFile, int32_t aIndex, const Value &aRow)
{
    const auto *record = aRow.If<Boxed>();
    // Values of value types are refused along with plain ones: only a boxed object of a described
    // class can be taken apart into members.
    if (!record || !record->Type->IsDescribed() || record->Type->IsValue)
        throw std::invalid_argument("a row must be a record or a list of texts");
    aFile.AddRowData(aIndex, RecordType::Of(*record->Type), record->Data.get());
}

/// A member as the file has it.
std::string TextOf(const RecordType &aType, const void *aRow, size_t aMember)
{
    std::string text;
    const auto write = [&](const Type &aKind, const void *aValue)
    {
        // Only arrays of one dimension get their outer brackets here; everything else stands as
        // TypedText writes it.
        const bool isArray = TypedText::DimensionOf(aKind) == 1;
        if (isArray) text += '[';
        TypedText::Append(text, aKind, aValue);
        if (isArray) text += ']';
    };
    const Member *part = aType.Part(aMember);
    // A property is read by calling its first function on the record, and the type of the result
    // decides how it is written. The cast is needed because the call takes a pointer that isn't
    // const.
    if (part && part->Kind == EMember::PROPERTY)
    {
        const Result got(part->Functions[0], const_cast<void *>(aRow), nullptr);
        write(got.Type(), got.Get());
    }
    else
    {
        MemberValue room;
        const MemberView value = aType.Get(aRow, aMember, room);
        write(part ? *part->Type : Config::TypeOf(value.Kind), value.Value);
    }
    return text;
}

void Append(const fs::path &aPath, const std::string &aText)
{
    std::error_code isNew;
    // An error here is taken to mean that there is no file yet; the size is kept to undo a write
    // that fails.
    const auto size = fs::file_size(aPath, isNew);
    // Reading is needed to look at the last byte. With `app`, each write goes to the end wherever
    // reading has moved to, and a missing file is created.
    std::fstream file(aPath, std::ios::in | std::ios::out | std::ios::app | std::ios::binary);
    if (!isNew && size)
    {
        file.seekg(-1, std::ios::end);
        if (file.get() != '\n') file << "\r\n"; // without it, two rows would become one
    }
    file << aText;
    // Closing writes out what is still buffered, so a full disk may show only now; the state must
    // be checked after it.
    file.close();
    if (file) return;
    // Taken before the file is cut back, since that call may change errno.
    const std::error_code reason(errno, std::generic_category());
    // The error code is used again only to keep this call from throwing, so that the caller gets
    // the first reason and not this one.
    if (!isNew) fs::resize_file(aPath, size, isNew); // takes away the half row
    throw fs::filesystem_error("can't be written", aPath, reason);
}
}

// The overloads of AddRowData can't be given as template arguments by their name alone, so
// functions with names of their own stand in for them.
static const auto description = Describe<CsvHelper>("Quillmark.Framework.Config.CsvHelper")
                                    .Constructor<std::string>()
                                    .Members<&CsvHelper::Open, &CsvHelper::Deserialize, &CsvHelper::Save,
                                             &CsvHelper::SaveAs, &CsvHelper::RowCount>()
                                    .Defaults<&CsvHelper::Save>({false})
                                    .Defaults<&CsvHelper::SaveAs>({false})
                                    .Method<&GetRowForScripts>("GetRowData")
                                    .Defaults<&GetRowForScripts>({Value(), -1})
                                    .Method<&AddForScripts>("AddRowData")
                                    .Method<&PutForScripts>("AddRowData")
                                    .Method<&PutRecordForScripts>("AddRowData")
                                    .Derived<&CsvHelper::CSVData>();

void CsvHelper::Deserialize()
{
    mRows.clear();
    mOrder.clear();
    const std::optional<std::string> text = FileUtils::LoadFile(mCSVFile);
    if (!text || text->empty()) return Log::Warn("Load File " + mCSVFile + " Error !");
    // Both containers were just emptied, so the ids are the rows' positions in the file: 0, 1, 2
    // and so on.
    for (StringList &row : ConfigUtils::SplitAsCsv(*text)) AddRowData(int32_t(mOrder.size()), std::move(row));
    // Rows that are added later don't change this count.
    RowCount = int32_t(mOrder.size());
}

void CsvHelper::SaveAs(const std::string &aSavePath, bool aAppend) const
{
    // The whole text is made before the file is touched, so an error while making it leaves the
    // file as it was.
    std::string text;
    // Goes by mOrder and not by the map's order: rows added as 0, 1, 5, 3 are written in just that
    // order.
    for (const int32_t index : mOrder)
    {
        const StringList &row = mRows.at(index);
        for (const std::string &value : row)
        {
            // Compares addresses, not texts, so only the first value goes without a comma, even if
            // others equal it.
            if (&value != row.data()) text += ',';
            if (value.find_first_of(",\"\r\n") == value.npos) text += value;
            else ConfigUtils::AppendQuoted(text, value, true);
        }
        text += "\r\n";
    }
    if (aAppend) Append(aSavePath, text);
    else Files::Write(aSavePath, text);
}

const CsvHelper::StringList *CsvHelper::Find(int32_t aRowIndex) const
{
    // The pointer that is returned leads into the map. Adding other rows doesn't move it, but
    // Deserialize makes it invalid.
    const auto row = mRows.find(aRowIndex);
    if (row != mRows.end()) return &row->second;
    Log::Warn(mCSVFile + " : Can't find Data in Row " + std::to_string(aRowIndex));
    return nullptr;
}

const CsvHelper::StringList &CsvHelper::GetRowData(int32_t aRowIndex) const
{
    // Static, because callers get a reference that must outlive this call.
    static const StringList NONE;
    const StringList *row = Find(aRowIndex);
    return row ? *row : NONE;
}

std::shared_ptr<void> CsvHelper::GetRowData(int32_t aRowIndex, const RecordType &aDataType,
                                            int32_t aDefaultRowIndex) const
{
    // Made before the rows are looked up: if the row is missing, the caller gets the record as it
    // was made.
    std::shared_ptr<void> record = aDataType.Make();
    const StringList *defaults = aDefaultRowIndex == -1 ? nullptr : Find(aDefaultRowIndex);
    const StringList *row = Find(aRowIndex);
    if (!row) return record;
    const StringList &names = GetRowData(0), &types = GetRowData(1);
    const auto &members = aDataType.Members();
    // Rows may be shorter than row 0; a missing cell counts as an empty one, so it can still get
    // its default.
    const auto textAt = [](const StringList &aRow, size_t aColumn)
    { return aColumn < aRow.size() ? std::string_view(aRow[aColumn]) : std::string_view(); };

    for (size_t i = 0; i < names.size(); ++i)
    {
        const bool isInOrder = i < members.size() && members[i].Name == names[i]; // nearly always the case
        const size_t member = isInOrder ? i : aDataType.Find(names[i]);
        // Columns without a member are passed over, and members without a column stay as they were
        // made.
        if (member == RecordType::NONE) continue;
        std::string_view text = textAt(*row, i);
        if (text.empty() && defaults) text = textAt(*defaults, i);
        // Handed over as a function, so that the text for messages isn't put together for each
        // cell in advance.
        const auto place = [&] { return mCSVFile + ", row " + std::to_string(aRowIndex) + ", " + names[i]; };
        const EMemberKind kind = members[member].Kind;
        const std::string type(textAt(types, i));
        if (const Member *part = kind == EMemberKind::OTHER ? aDataType.Part(member) : nullptr)
        {
            // The value is read into room of its own first, and the record is changed only if that
            // succeeds.
            const Space value(*part->Type);
            if (ConfigUtils::ProcessProperty(type, text, *part->Type, value.Get(), std::cref(place)))
                WriteMember(*part, record.get(), Value::From(*part->Type, value.Get()));
        }
        else if (auto held = ConfigUtils::ProcessProperty(type, text, kind, std::cref(place)))
            aDataType.Set(record.get(), member, std::move(*held));
    }
    return record;
}

void CsvHelper::AddRowData(StringList aRowData)
{
    // With rows 0, 1 and 3 the search starts at 3, which is taken, and ends at 4.
    int32_t index = int32_t(mRows.size());
    while (mRows.contains(index)) ++index;
    AddRowData(index, std::move(aRowData));
}

void CsvHelper::AddRowData(int32_t aIndex, StringList aRowData)
{
    // `second` is true only for a new id. A replaced row keeps its place, and listing its id again
    // would write it twice.
    if (mRows.insert_or_assign(aIndex, std::move(aRowData)).second) mOrder.push_back(aIndex);
}

void CsvHelper::AddRowData(int32_t aIndex, const RecordType &aType, const void *aRow)
{
    StringList row;
    // The cells follow the order of the type's members, whatever row 0 says, so row 0 must have
    // the names in this order for the record to be read back.
    for (size_t i = 0; i < aType.Members().size(); ++i) row.push_back(TextOf(aType, aRow, i));
    AddRowData(aIndex, std::move(row));
}
}
