#pragma once

#include "engine/assets/Asset.h"
#include "engine/render/RenderPass.h"

namespace Engine
{
/// An asset that adds passes to what cameras draw, if their `CameraFeatures` name it.
class RenderFeature : public Asset
{
public:
    /// Once, before the first passes are asked for.
    virtual void Create() {}
    /// In every frame, for each camera that has it. The passes may be new ones or always the same.
    virtual void AddRenderPasses(Camera &aCamera, RenderPasses &aPasses) = 0;

private:
    friend class CameraFeatures;

    bool mIsCreated = false;
};
}
