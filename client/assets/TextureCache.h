#pragma once

#include "client/assets/manager/AssetReference.h"
#include "engine/render/Texture.h"

#include <unordered_map>

namespace Quillmark::Framework::AssetManager
{
/// Pictures that stay loaded until they are given back. Paths may leave out "Assets/GameResources/".
class TextureCache
{
public:
    /// None if there is no such picture, which is logged.
    Engine::Texture *Load(const std::string &aPath);
    void Release(const std::string &aPath);
    void ReleaseAll();

private:
    std::unordered_map<std::string, Quillmark::AssetManager::AssetReferencePtr> mReferences; // by complete path
};
}
