#pragma once

#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

/// Small work on scene objects.
class EngineTools
{
public:
    /// Puts it below the parent, over all of whose rect it lies then.
    static void SetFullScreenParent(Engine::Transform &aTransform, Engine::Transform *aParent)
    {
        Engine::SceneObject &object = aTransform.Owner(); // its transform may become another one
        aTransform.SetParent(aParent);
        Engine::RectTransform &rect = object.MakeRect();
        rect.SetAnchorMin({0, 0});
        rect.SetAnchorMax({1, 1});
        rect.SetSizeDelta({0, 0});
        rect.SetAnchoredPosition({0, 0});
    }
};
