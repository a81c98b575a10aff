#pragma once

#include "client/core/Singleton.h"

namespace Quillmark::Game::Shared
{
/// Keeps nothing: shaders are assets like any other.
class ShaderManager : public Framework::Singleton<ShaderManager>
{
public:
    void Clear() {}
};
}
