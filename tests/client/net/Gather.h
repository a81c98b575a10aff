#pragma once

#include "client/net/NetworkMgr.h"

#include <chrono>
#include <thread>

/// Begins, and lets so many messages come while no frame delivers any: each takes a packet out of the pool.
template <class F>
void Gather(int aCount, F &&aBegin)
{
    using Quillmark::Framework::Net::Packet;
    auto &pool = Quillmark::Framework::Net::NetworkMgr::PacketObjectPool;
    pool.Clear();
    for (int i = 0; i < aCount; ++i) pool.Restore(std::make_unique<Packet>());
    aBegin();
    for (int idle = aCount; idle > 0;)
    {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        idle = 0;
        pool.Each([&](const Packet &) { ++idle; });
    }
}
