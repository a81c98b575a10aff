#pragma once

#include "Session.h"

#include <condition_variable>
#include <mutex>
#include <thread>

/// The thread on which a session lives, and all is answered. Its calls are for one other thread.
class VoiceThread
{
public:
    static VoiceThread &Instance();
    ~VoiceThread() { End(); }

    /// Where the app keeps its files.
    std::filesystem::path Files = ".";

    void Begin(Account aAccount, Listener aListener);
    void Do(std::function<void(Session &)> aCommand);
    /// Whatever is under way is given up. The thread has ended when it returns.
    void End();

private:
    VoiceThread() = default;
    void Work(const Account &aAccount, Listener aListener);
    void Serve(Session &aSession);

    std::thread mThread;
    std::mutex mMutex;
    std::condition_variable mNews;
    std::vector<std::function<void(Session &)>> mCommands;
    bool mIsEnding = false;
};
