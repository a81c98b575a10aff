#pragma once

#include "client/net/legacy/NetCore.h"

namespace Quillmark::Net
{
/// Brings what the older socket client hears to the host's handlers and to the game's scripts.
class NetMixService : public INetCoreService
{
public:
    /// Is called with what the server sent: handle, method, its time, error code and text, number, whether it is an
    /// answer, the message, and whether it answers a call that was sent again.
    using MessageWatcher = Engine::Delegate<void(uint32_t, const std::string &, uint32_t, int32_t, const std::string &,
                                                 uint32_t, int32_t, const Engine::Bytes &, bool)>;
    using StateWatcher = Engine::Delegate<void(int32_t aPrev, int32_t aCurr)>;

    /// What observers of the `NotificationCenter` hear: the new state, and that the player waits or waits no more.
    static constexpr int32_t STATE_CHANGED = 100001, WAIT_BEGINS = 300001, WAIT_ENDS = 300002;

    StateWatcher LStateWatcher;
    MessageWatcher LMessageHandler;
    NetCore core{*this};

    void Update() { core.Update(); }

    void Dispach(const Message &aMsg) override;
    void OnStateChanged(int32_t aPrev, int32_t aCurr) override;
    void OnWait() override;
    void _ReceivedWaitEnd() override;
};
}
