#pragma once

#include "engine/video/MovieQueue.h"

namespace Engine
{
/// Decodes movies beside the game. Nobody waits for one to end, but those that begin later.
class MovieThread
{
public:
    static void Play(Movie::Source aSource, std::shared_ptr<MovieQueue> aQueue);
    /// As soon as it can.
    static void End(MovieQueue &aQueue);
};
}
