#pragma once

#include "client/config/tables/RecordType.h"

#include <map>

namespace Quillmark::Framework::Config
{
/// A CSV file as rows of texts. In a file of records, the row 0 names their members, the row 1 says the types of these
/// as `ConfigUtils` knows them, and each further one is a record.
class CsvHelper
{
public:
    using StringList = std::vector<std::string>;

    /// Names the file, but doesn't read it yet.
    explicit CsvHelper(std::string aCSVFile) : mCSVFile(std::move(aCSVFile)) {}

    void Open() { Deserialize(); }
    /// Reads the file anew, also one of the app package. It has no rows if it can't be read, which is logged.
    void Deserialize();

    /// Other files are replaced as a whole or not at all; otherwise the rows go behind those in the file. Throws what
    /// fails.
    void Save(bool aAppend) const { SaveAs(mCSVFile, aAppend); }
    void SaveAs(const std::string &aSavePath, bool aAppend) const;

    /// Empty if there is none, which is logged.
    const StringList &GetRowData(int32_t aRowIndex) const;
    /// A record of the row. What is empty in it is taken from the row of defaults, unless that is -1. A number or text
    /// that doesn't fit is logged and left out; throws `BadText` for such in an array, and for unknown types.
    std::shared_ptr<void> GetRowData(int32_t aRowIndex, const RecordType &aDataType, int32_t aDefaultRowIndex) const;
    template <class M>
    M GetRowData(int32_t aRowIndex, int32_t aDefaultRowIndex = -1) const
    {
        return std::move(*RecordType::At<M>(GetRowData(aRowIndex, RecordType::Of<M>(), aDefaultRowIndex).get()));
    }

    /// Adds a row under the number of rows that are there, or the next one that is free.
    void AddRowData(StringList aRowData);
    /// Replaces that row if there is one. Otherwise it is written behind all others, whatever its index.
    void AddRowData(int32_t aIndex, StringList aRowData);
    void AddRowData(int32_t aIndex, const RecordType &aType, const void *aRow);
    template <class M>
    void AddRowData(int32_t aIndex, const M &aRow)
    {
        AddRowData(aIndex, RecordType::Of<M>(), RecordType::AddressOf(aRow));
    }

    const std::map<int32_t, StringList> &CSVData() const { return mRows; }
    /// How many rows were read last.
    int32_t RowCount = 0;

private:
    const StringList *Find(int32_t aRowIndex) const;

    std::string mCSVFile;
    std::map<int32_t, StringList> mRows;
    std::vector<int32_t> mOrder; // the rows' ids, in the order in which they are written
};
}
