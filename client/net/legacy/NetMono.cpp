#include "client/net/legacy/NetMono.h"

#include "engine/core/Describe.h"
#include "engine/core/Device.h"

using namespace Engine;

namespace Quillmark::Net
{
static const auto description = Describe<NetMono, Component>("Quillmark.Net.NetMono");

void NetMono::OnEnable() { Start(WatchInternet()); }

void NetMono::OnUpdate() { netService.Update(); }

Routine NetMono::WatchInternet()
{
    for (;;)
    {
        co_await RealSeconds(1);
        CheckInternet();
    }
}

void NetMono::CheckInternet()
{
    if (netService.core.GetNetState() && !Device::HasNetwork()) netService.core.Disconnect();
}

void NetMono::OnPause(bool aPaused)
{
    if (!aPaused) netService.core.SendPing();
}

void NetMono::OnDestroy() { netService.core.Close(); }
}
