#pragma once

#include "engine/video/MovieQueue.h"

namespace Engine
{
/// Decodes a player's movies beside the game, one after the other. Nobody waits for it: a movie ends with its queue, as
/// soon as it can.
class MovieThread : public std::enable_shared_from_this<MovieThread>
{
public:
    /// After the last one, which is to end by now.
    void Play(Movie::Source aSource, std::shared_ptr<MovieQueue> aQueue);

private:
    struct Work;

    void Run();
    std::shared_ptr<Work> Next();

    std::mutex mMutex;
    std::shared_ptr<Work> mNext;
    bool mIsRunning = false;
};
}
