#include "client/net/legacy/NetMono.h"

#include "engine/core/Describe.h"
#include "engine/core/Device.h"

using namespace Engine;

namespace Quillmark::Net
{
static const auto description = Describe<NetMono, Component>("Quillmark.Net.NetMono");

void NetMono::OnStart() { CallLater(Bind(this, &NetMono::CheckInternet), 1, 1); }

void NetMono::OnUpdate() { netService.Update(); }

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
