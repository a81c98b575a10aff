#pragma once

#include "engine/scene/SceneObject.h"

namespace Quillmark::Framework::SpriteAsset
{
/// Shows a flat figure of a template on a canvas, with its pivot where that of the widget is.
class UISprite : public Engine::Component
{
public:
    /// What it has loaded. A copy of the widget has a copy of that, in whose place it loads its own.
    Engine::Ref<Engine::SceneObject> mCopy;

    void OnDestroy() override;

protected:
    /// The copy comes later, unless the path is empty.
    void Load(const std::string &aPath);
    Engine::SceneObject *Copy() const { return mCopy.Get(); }

private:
    virtual void OnLoaded(Engine::SceneObject &aCopy) = 0;
};
}
