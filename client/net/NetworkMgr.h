#pragma once

#include "client/core/ObjectPool.h"
#include "client/core/Singleton.h"
#include "client/net/Buffer.h"
#include "client/net/Packet.h"

#include <memory>
#include <vector>

namespace Quillmark::Framework::Net
{
class NetConnection;

/// Has all connections take part in the frames of the game, until it shuts them down.
class NetworkMgr : public Singleton<NetworkMgr>
{
public:
    using Singleton::Init;
    /// Is called when the game starts, and again when it restarts.
    void Init();
    void Shutdown();

    void Add(std::shared_ptr<NetConnection> aConn) { mNetConnectionArr.push_back(std::move(aConn)); }
    void Remove(const std::shared_ptr<NetConnection> &aConn);

    /// The address of this device as the first connection that stands has it, or none.
    Engine::Value LocalIP() const;

    static Core::ObjectPool<Packet> PacketObjectPool;
    static Core::ObjectPool<Buffer> BufferObjectPool;

private:
    void Loop(float aDeltaTime);

    std::vector<std::shared_ptr<NetConnection>> mNetConnectionArr;
};
}
