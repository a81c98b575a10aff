/*
 * Lends packets from one pool that all callers share; its callback resets `IsPing` alone and
 * doesn't touch `Msg`.
 */
#include "client/net/legacy/Packet.h"

#include "client/core/ObjectPool.h"

namespace Quillmark::Net
{
namespace
{
Framework::Core::ObjectPool<Packet> pool([](Packet &aPacket) { aPacket.IsPing = false; });
}

std::unique_ptr<Packet> Packet::Create() { return pool.New(); }
void Packet::Recycle(std::unique_ptr<Packet> aPacket) { pool.Restore(std::move(aPacket)); }
}
