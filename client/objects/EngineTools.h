#pragma once

#include "client/objects/EngineExtension.h"
#include "engine/scene/RectTransform.h"

/// Small work on scene objects.
class EngineTools
{
public:
    /// Puts it below the parent, at its origin, unturned and unscaled.
    static void SetParent(Engine::Transform &aTransform, Engine::Transform *aParent)
    {
        aTransform.SetParent(aParent, false);
        aTransform.SetLocalPosition({0, 0, 0});
        aTransform.SetLocalRotation({1, 0, 0, 0});
        aTransform.SetLocalScale({1, 1, 1});
    }
    /// The same, and it lies over all of the parent's rect then.
    static void SetFullScreenParent(Engine::Transform &aTransform, Engine::Transform *aParent)
    {
        Engine::SceneObject &object = aTransform.Owner(); // its transform may become another one
        SetParent(aTransform, aParent);
        Engine::RectTransform &rect = object.MakeRect();
        rect.SetAnchorMin({0, 0});
        rect.SetAnchorMax({1, 1});
        rect.SetSizeDelta({0, 0});
        rect.SetAnchoredPosition({0, 0});
    }

    /// Also of all objects below.
    static void SetLayer(int32_t aLayer, const Engine::Transform &aTransform)
    {
        Quillmark::EngineExtension::SetLayerRecursively(aTransform.Owner(), aLayer);
    }
};
