#pragma once

#include "client/config/tables/IStorageAdapter.h"

namespace Quillmark::Tools
{
/// Its payload is the whole record as a message of the protocol.
class PbAdapter : public IStorageAdapter
{
public:
    template <class M>
    static std::string SerializeBinary(const M &aDataObject)
    {
        return RecordType::Of<M>().Encode(RecordType::AddressOf(aDataObject));
    }
    /// Throws `std::exception` if these are the bytes of no such message.
    template <class M>
    static M DeserializeBinary(std::string_view aBinaryArr)
    {
        M record;
        RecordType::Of<M>().Decode(aBinaryArr, RecordType::AddressOf(record));
        return record;
    }

protected:
    std::string Describe(const RecordType &aType, const ConfFileInfo &aConfFileInfo) const override;
    int32_t ReadDescription(std::string_view, const std::string &, ConfScriptStruct &) const override { return 0; }
    void Write(const RecordType &aType, const void *aRecord, const ConfFileInfo &aConfFileInfo,
               SQLiteColumnData &aPayload) const override;
    void Read(const RecordType &aType, const SQLiteRowView &aRow, std::string_view aPayload,
              const ConfScriptStruct &aStruct, void *aRecord) const override;
};
}
