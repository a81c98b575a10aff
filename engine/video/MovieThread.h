#pragma once

#include "engine/video/MovieQueue.h"

#include <thread>

namespace Engine
{
/// Decodes a movie on a thread of its own, as long as it lives. Main thread only.
class MovieThread
{
public:
    MovieThread(Movie::Source aSource, std::shared_ptr<MovieQueue> aQueue);
    ~MovieThread() { End(); }
    MovieThread(const MovieThread &) = delete;

    /// At its end, the movie begins again.
    std::atomic<bool> Loops = false;

private:
    static void EndAll();
    void End();
    void Run();
    /// Gives where the round ends that begins there. None if it was to end before.
    std::optional<double> Run(double aBegin);

    Movie::Source mSource; // the thread's own
    const std::shared_ptr<MovieQueue> mQueue;
    std::thread mThread;
};
}
