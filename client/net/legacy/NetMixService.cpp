#include "client/net/legacy/NetMixService.h"

#include "client/notifications/NotificationCenter.h"

namespace Quillmark::Net
{
void NetMixService::Dispach(const Message &aMsg)
{
    if (const MessageHandler *found = core.FindMessageHandler(aMsg.Method))
    {
        const MessageHandler handler = *found; // the handler may take itself out of the list
        handler.notifier(aMsg);
        if (handler.MuteLua) return;
    }
    if (!LMessageHandler) return;
    LMessageHandler(aMsg.Handle, aMsg.Method, aMsg.Time, aMsg.ErrCode, aMsg.ErrMsg, aMsg.Seq, aMsg.IsResponse,
                    aMsg.Payload, core.EndResend(aMsg.Method));
}

void NetMixService::OnStateChanged(int32_t aPrev, int32_t aCurr)
{
    NotificationCenter::Default().PostNotification(STATE_CHANGED, aCurr);
    LStateWatcher(aPrev, aCurr);
    _ReceivedWaitEnd();
}

void NetMixService::OnWait() { NotificationCenter::Default().PostNotification(WAIT_BEGINS); }
void NetMixService::_ReceivedWaitEnd() { NotificationCenter::Default().PostNotification(WAIT_ENDS); }
}
