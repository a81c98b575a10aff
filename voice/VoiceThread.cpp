/*
 * Runs a session on a thread of its own: Begin starts it, Do queues commands, End stops and joins
 * it. The mutex guards the queue and the ending flag. The listener is called from that thread,
 * with INIT once the session stands and QUIT after it is gone.
 */
#include "VoiceThread.h"

#include "Refusal.h"

#include <SDL.h>
#include <cstdlib>

VoiceThread &VoiceThread::Instance()
{
    static VoiceThread instance;
    return instance;
}

void VoiceThread::Begin(Account aAccount, Listener aListener)
{
    // Assigning to a thread that is still joinable would end the program. Once it is joined, no
    // worker reads the flag or the queue.
    End();
    mIsEnding = false;
    mCommands.clear();
    mThread = std::thread([=, this] { Work(aAccount, aListener); });
}

void VoiceThread::Do(std::function<void(Session &)> aCommand)
{
    const std::lock_guard lock(mMutex);
    mCommands.push_back(std::move(aCommand));
    mNews.notify_one();
}

void VoiceThread::End()
{
    if (!mThread.joinable()) return;
    {
        const std::lock_guard lock(mMutex);
        mIsEnding = true;
        mNews.notify_one();
    }
    // The lock is released by now, as the thread needs it to leave its loop.
    mThread.join();
}

void VoiceThread::Work(const Account &aAccount, Listener aListener)
{
    const auto tell = [&](EAnswer aAnswer, const nlohmann::json &aJson)
    { aListener(int32_t(aAnswer), aJson.dump().c_str()); };
    try
    {
        Session session(Files / "qmvoice", aAccount, aListener);
        // When the program ends, before the libraries do that this session has begun to use: each may have new ones.
        std::atexit([] { Instance().End(); });
        tell(EAnswer::INIT, {{"code", 0}});
        Serve(session);
    }
    catch (const Refusal &refusal)
    {
        return tell(EAnswer::INIT, {{"code", int32_t(refusal.Code)}, {"reason", refusal.what()}});
    }
    SDL_TLSCleanup(); // what it keeps for this thread
    tell(EAnswer::QUIT, {{"code", 0}});
}

void VoiceThread::Serve(Session &aSession)
{
    constexpr auto STEP = std::chrono::milliseconds(10);
    std::unique_lock lock(mMutex);
    for (bool isAtWork = false; !mIsEnding;)
    {
        const auto hasNews = [&] { return mIsEnding || !mCommands.empty(); };
        // With work under way it waits 10 ms at most, so that Advance keeps being called.
        if (isAtWork) mNews.wait_for(lock, STEP, hasNews);
        else mNews.wait(lock, hasNews);
        // Commands run without the lock, so Do needn't wait for them; later ones are for the next
        // round.
        const auto commands = std::exchange(mCommands, {});
        lock.unlock();
        for (const auto &command : commands) command(aSession);
        isAtWork = aSession.Advance();
        lock.lock();
    }
}
