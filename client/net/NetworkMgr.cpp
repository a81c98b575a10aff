#include "client/net/NetworkMgr.h"

#include "client/core/MainLoop.h"
#include "client/net/NetConnection.h"
#include "engine/core/Describe.h"
#include "engine/scene/GameEnd.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::Framework::Net
{
static const auto description = Describe<NetworkMgr>("Quillmark.Framework.Net.NetworkMgr")
                                    .Property<&NetworkMgr::Instance>()
                                    .Property<&NetworkMgr::LocalIP>();
static const bool registered = (GameEnd::On<&NetworkMgr::Shutdown>(EGameEnd::PARTS), true);

Core::ObjectPool<Packet> NetworkMgr::PacketObjectPool([](Packet &aPacket) { aPacket.Recycle(); });
Core::ObjectPool<Buffer> NetworkMgr::BufferObjectPool([](Buffer &aBuffer) { aBuffer.Recycle(); });

void NetworkMgr::Init() { MainLoop::OnUpdateEvent += Bind(this, &NetworkMgr::Loop); }

void NetworkMgr::Shutdown()
{
    MainLoop::OnUpdateEvent -= Bind(this, &NetworkMgr::Loop);
    for (const auto &connection : std::exchange(mNetConnectionArr, {})) connection->Shutdown();
}

void NetworkMgr::Remove(const std::shared_ptr<NetConnection> &aConn)
{
    const auto found = std::ranges::find(mNetConnectionArr, aConn);
    if (found != mNetConnectionArr.end()) mNetConnectionArr.erase(found);
}

Value NetworkMgr::LocalIP() const
{
    for (const auto &connection : mNetConnectionArr)
        if (std::string address = connection->LocalAddress(); !address.empty()) return address;
    return {};
}

void NetworkMgr::Loop(float /*aDeltaTime*/)
{
    const auto connections = mNetConnectionArr; // handlers may add some
    for (const auto &connection : connections)
        Guard([&] { return "a message from " + connection->HostAddr(); }, [&] { connection->CheckPacket(); });
}
}
