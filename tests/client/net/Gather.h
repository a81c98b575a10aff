#pragma once

#include "client/net/NetworkMgr.h"
#include "tests/support/WaitUntil.h"

/// Begins, and lets so many messages come while no frame delivers any: each takes a packet out of the pool.
template <class F>
void Gather(int aCount, F &&aBegin)
{
    using Quillmark::Framework::Net::Packet;
    auto &pool = Quillmark::Framework::Net::NetworkMgr::PacketObjectPool;
    pool.Clear();
    for (int i = 0; i < aCount; ++i) pool.Restore(std::make_unique<Packet>());
    aBegin();
    WaitUntil(
        [&]
        {
            int idle = 0;
            pool.Each([&](const Packet &) { ++idle; });
            return idle == 0;
        });
}
