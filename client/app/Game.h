#pragma once

#include "client/app/Options.h"
#include "engine/assets/Archive.h"
#include "engine/render/Renderer.h"

#include <map>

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
    void LoadScene(const std::string &aName);
    std::optional<Engine::Bytes> FindSource(const std::string &aPath) const;
    Engine::Object *FindAsset(const std::string &aName, const Engine::Class &aType);
    void WritePicture() const;

    Options mOptions;
    Engine::Archive mContent;
    std::unique_ptr<Engine::Surface> mSurface;
    Engine::Renderer mRenderer;
    std::map<std::string, Engine::Ref<Engine::Texture>> mTextures;
};
