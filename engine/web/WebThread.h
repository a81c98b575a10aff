#pragma once

#include "engine/web/Transfer.h"

#include <list>
#include <map>
#include <mutex>
#include <thread>
#include <unordered_map>
#include <vector>

namespace Engine
{
/// The thread that carries out all web requests. It starts with the first one and ends with the program; what is still
/// under way then is given up.
class WebThread
{
public:
    static WebThread &Instance();

    void Take(std::shared_ptr<WebRequest> aRequest);
    /// Makes it look at once for what is new or cancelled.
    void Wake() { mConnections.Wake(); }

private:
    WebThread();

    void Stop();
    void Run();
    /// False if the program ends.
    bool BeginNew();
    void Begin(std::shared_ptr<WebRequest> aRequest);
    void BeginTransfer(std::shared_ptr<WebRequest> aRequest);
    void EndTransfer(CURL *aHandle, CURLcode aCode);
    /// Begins as many of those that wait as may be under way.
    void BeginWaiting();

    const Connections mConnections;
    std::unordered_map<CURL *, std::unique_ptr<Transfer>> mTransfers;
    struct Queue
    {
        size_t UnderWay = 0;
        std::list<std::shared_ptr<WebRequest>> Waiting;
    };
    Queue &QueueOf(const WebRequest &aRequest);
    std::map<std::string, Queue> mQueues; // of each server, since one may be silent, and of all downloads as ""

    std::mutex mMutex; // of the next two
    std::vector<std::shared_ptr<WebRequest>> mNew;
    bool mEnding = false;

    std::thread mThread;
};
}
