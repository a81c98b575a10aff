#include "client/net/NetThread.h"

#include "engine/core/Console.h"

#include <asio/executor_work_guard.hpp>
#include <openssl/ssl.h>
#include <thread>

namespace Quillmark::Framework::Net
{
namespace
{
class Runner
{
public:
    Runner()
    {
        OPENSSL_init_ssl(0, nullptr); // begun before this thread, it ends after it
        mThread = std::thread([this] { Run(); });
    }
    ~Runner()
    {
        mContext.stop();
        mThread.join();
    }
    asio::io_context &Context() { return mContext; }

private:
    void Run()
    {
        while (!mContext.stopped()) Engine::Guard("the network thread", [this] { mContext.run(); });
    }

    // It is never destroyed, for names may still be looked up, and their places are told to it.
    asio::io_context &mContext = *new asio::io_context(1);
    asio::executor_work_guard<asio::io_context::executor_type> mWork{mContext.get_executor()};
    std::thread mThread;
};
}

asio::io_context &NetThread::Context()
{
    static Runner runner;
    return runner.Context();
}
}
