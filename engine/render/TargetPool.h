#pragma once

#include "engine/render/RenderTexture.h"

#include <string>

namespace Engine
{
/// Textures to draw on that are needed for a moment only, as by the passes of a camera. The same ones serve in every
/// frame.
class TargetPool
{
public:
    /// Left on it is what others drew: clear it, or draw over all. Whoever knows its name gets the same one until it is
    /// given back.
    static RenderTexture *Take(const TargetForm &aForm, const std::string &aName);
    static RenderTexture *Find(const std::string &aName);

    /// Others may have it now. Until one takes it, it keeps what is on it. None is let pass.
    static void Release(RenderTexture *aTarget);
    static void ReleaseNamed(const std::string &aName) { Release(Find(aName)); }

    /// A frame has ended: those that nobody has taken for a while go.
    static void EndFrame();
};
}
