#pragma once

#include "engine/video/MoviePlayer.h"

namespace Quillmark::GD::Video
{
/// Hears what a movie's player tells.
class VideoPlayMessagePort
{
public:
    virtual ~VideoPlayMessagePort() = default;

    virtual void OnVideoEvent(Engine::MoviePlayer * /*aPlayer*/, Engine::EMovieNews /*aKind*/,
                              Engine::EMovieFault /*aFault*/)
    {
    }
};

/// Tells one function of the end, and then another one of everything. Either may be none.
class NormalPlayerMessagePort : public VideoPlayMessagePort
{
public:
    using FinishedCallback = Engine::Delegate<void()>;
    using EventCallback =
        Engine::Delegate<void(Engine::MoviePlayer *aPlayer, Engine::EMovieNews aKind, Engine::EMovieFault aFault)>;

    NormalPlayerMessagePort(FinishedCallback aFuncCB, EventCallback aFuncDefault)
        : funcCB(std::move(aFuncCB)), funcDefault(std::move(aFuncDefault))
    {
    }

    void OnVideoEvent(Engine::MoviePlayer *aPlayer, Engine::EMovieNews aKind, Engine::EMovieFault aFault) override;

    FinishedCallback funcCB;
    EventCallback funcDefault;
};

/// The same for functions of scripts.
class NormalLuaPlayerMessagePort : public NormalPlayerMessagePort
{
public:
    using NormalPlayerMessagePort::NormalPlayerMessagePort;
};
}
