#pragma once

#include "protocol/envelope.pb.h"

#include <string>
#include <vector>

namespace Quillmark::Net
{
class MsgRecorder
{
public:
    virtual ~MsgRecorder() = default;
    virtual void BeginRecord() = 0;
    virtual void EndRecord() = 0;
};

class TRequestRecroder
{
public:
    virtual ~TRequestRecroder() = default;
    virtual bool Recording() const = 0;
};

/// Writes down the calls that are sent, to look into a fault: to "msgRecord.json" beside the app's folder, without the
/// player's token.
class SocketMsgRecorder : public TRequestRecroder, public MsgRecorder
{
public:
    /// Forgets what it recorded before, unless it is recording.
    void BeginRecord() override;
    void RecordTRequest(const pb_vesper::TRequest &aRequest);
    /// Writes the file.
    void EndRecord() override;
    bool Recording() const override { return _recording; }

private:
    std::vector<std::string> _recList;
    bool _recording = false;
    double _lastTime = 0;
};
}
