/*
 * Stores a record as one binary payload and leaves the encoding to its RecordType, so Read needs
 * neither the row nor the struct.
 */
#include "client/config/tables/PbAdapter.h"

#include <chrono>

namespace Quillmark::Tools
{
std::string PbAdapter::Describe(const RecordType &aType, const ConfFileInfo &) const
{
    // RecordType's own Encode doesn't look at its argument, so null will do.
    if (!aType.IsMessage()) aType.Encode(nullptr); // throws
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return "version:" + std::to_string(std::chrono::round<std::chrono::seconds>(now).count());
}

void PbAdapter::Write(const RecordType &aType, const void *aRecord, const ConfFileInfo &,
                      SQLiteColumnData &aPayload) const
{
    aPayload.ColumnValue = aType.Encode(aRecord);
    aPayload.IsBinary = true;
}

void PbAdapter::Read(const RecordType &aType, const SQLiteRowView &, std::string_view aPayload,
                     const ConfScriptStruct &, void *aRecord) const
{
    aType.Decode(aPayload, aRecord);
}
}
