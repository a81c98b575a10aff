#pragma once

#include "engine/scene/SceneObject.h"

namespace Engine
{
class Camera;

/// The components that want to know which cameras see their objects.
class Audience
{
public:
    /// A camera has chosen these objects. False if nobody wanted to know before it draws them.
    bool TellOfDrawing(const std::vector<const SceneObject *> &aObjects, Camera &aCamera);
    /// After all cameras of a frame: who came into view, and who left it.
    void TellOfView();

private:
    using Components = std::vector<Ref<Component>>;

    Components mSeen;    // in this frame, some more than once
    Components mVisible; // have heard `OnVisible`; sorted
};
}
