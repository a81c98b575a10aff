#include "client/config/tables/PbAdapter.h"

#include "protocol/Codec.h"

#include <chrono>
#include <google/protobuf/message.h>

namespace Quillmark::Tools
{
using google::protobuf::Message;

namespace
{
void CheckMessage(const RecordType &aType)
{
    if (!aType.IsMessage())
        throw std::invalid_argument("it is no message of the protocol: its table must be one of text");
}
}

std::string PbAdapter::SerializeBinary(const Message &aDataObject) { return Protocol::Encode(aDataObject); }

void PbAdapter::DeserializeBinary(std::string_view aBinaryArr, Message &aDataObject)
{
    aDataObject.Clear();
    Protocol::Decode(aBinaryArr, aDataObject);
}

std::string PbAdapter::Describe(const RecordType &aType, const ConfFileInfo &) const
{
    CheckMessage(aType);
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return "version:" + std::to_string(std::chrono::round<std::chrono::seconds>(now).count());
}

void PbAdapter::Write(const RecordType &aType, const void *aRecord, const ConfFileInfo &,
                      SQLiteColumnData &aPayload) const
{
    CheckMessage(aType);
    aPayload.ColumnValue = SerializeBinary(*static_cast<const Message *>(aRecord));
    aPayload.IsBinary = true;
}

void PbAdapter::Read(const RecordType &aType, const SQLiteRowView &, std::string_view aPayload,
                     const ConfScriptStruct &, void *aRecord) const
{
    CheckMessage(aType);
    DeserializeBinary(aPayload, *static_cast<Message *>(aRecord));
}
}
