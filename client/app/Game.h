#pragma once

#include "client/app/Options.h"
#include "engine/audio/Recording.h"
#include "engine/render/Renderer.h"

/// A packed game, from its first scene to its end.
class Game
{
public:
    /// Throws if the package or the surface can't be opened.
    explicit Game(const Options &aOptions);
    ~Game();

    /// Frame after frame, until the player or a script quits. Gives the program's exit code.
    int32_t Run();

private:
    void WritePicture() const;

    Options mOptions;
    std::unique_ptr<Engine::Surface> mSurface;
    Engine::Renderer mRenderer;
    std::unique_ptr<Engine::Recording> mRecording;
};
