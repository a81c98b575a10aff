/*
 * Collects requests as JSON text in memory, and writes them out as one file when the recording
 * ends. Until then nothing reaches the disk.
 */
#include "client/net/legacy/SocketMsgRecorder.h"

#include "engine/core/Console.h"
#include "engine/core/Files.h"
#include "engine/core/Folders.h"
#include "engine/core/Time.h"

#include <google/protobuf/util/json_util.h>

using namespace Engine;

namespace Quillmark::Net
{
void SocketMsgRecorder::BeginRecord()
{
    _lastTime = Time::Real();
    Console::Info("BeginRecord");
    // A second call during a recording keeps the entries, but the clock above has already started
    // anew.
    if (std::exchange(_recording, true)) return;
    _recList.clear();
}

void SocketMsgRecorder::RecordTRequest(const pb_vesper::TRequest &aRequest)
{
    // A copy, since the caller's request must keep its token.
    pb_vesper::TRequest shown = aRequest;
    shown.clear_token();
    google::protobuf::util::JsonPrintOptions options;
    options.add_whitespace = true;
    options.preserve_proto_field_names = true;
    std::string entry;
    google::protobuf::util::MessageToJsonString(shown, &entry, options);
    // Each entry ends with the time since the start: 1.5 gives "1500#".
    _recList.push_back(entry + std::to_string(int64_t((Time::Real() - _lastTime) * 1000)) + "#");
}

void SocketMsgRecorder::EndRecord()
{
    Console::Info("EndRecord");
    if (!std::exchange(_recording, false)) return;
    std::string text;
    for (const std::string &entry : _recList) text += entry + "\n";
    Files::Write(Folders::App / ".." / "msgRecord.json", text);
}
}
