#pragma once

#include "client/config/tables/IStorageAdapter.h"

namespace Quillmark::Tools
{
/// Its payload is a line of text with the members' values, and the row 0 says which they are: the same records always
/// make the same database.
class CsvAdapter : public IStorageAdapter
{
protected:
    std::string Describe(const RecordType &aType, const ConfFileInfo &aConfFileInfo) const override;
    int32_t ReadDescription(std::string_view aDescription, const std::string &aTable,
                            ConfScriptStruct &aStruct) const override;
    void Write(const RecordType &aType, const void *aRecord, const ConfFileInfo &aConfFileInfo,
               SQLiteColumnData &aPayload) const override;
    void Read(const RecordType &aType, const SQLiteRowView &aRow, std::string_view aPayload,
              const ConfScriptStruct &aStruct, void *aRecord) const override;
};
}
