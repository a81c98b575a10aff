#pragma once

#include "client/config/tables/IStorageAdapter.h"

namespace google::protobuf
{
class Message;
}

namespace Quillmark::Tools
{
/// Its payload is the whole record as a message of the protocol.
class PbAdapter : public IStorageAdapter
{
public:
    static std::string SerializeBinary(const google::protobuf::Message &aDataObject);
    /// Throws `Protocol::Malformed`.
    static void DeserializeBinary(std::string_view aBinaryArr, google::protobuf::Message &aDataObject);

protected:
    std::string Describe(const RecordType &aType, const ConfFileInfo &aConfFileInfo) const override;
    int32_t ReadDescription(std::string_view, const std::string &, ConfScriptStruct &) const override { return 0; }
    void Write(const RecordType &aType, const void *aRecord, const ConfFileInfo &aConfFileInfo,
               SQLiteColumnData &aPayload) const override;
    void Read(const RecordType &aType, const SQLiteRowView &aRow, std::string_view aPayload,
              const ConfScriptStruct &aStruct, void *aRecord) const override;
};
}
