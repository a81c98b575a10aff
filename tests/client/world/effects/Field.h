#pragma once

#include "engine/animation/AnimationClip.h"
#include "tests/client/ui/ScriptDesk.h"

/// A world of 20 x 20 units with the origin in the middle, seen from the front: 20 pixels are a unit.
class Field : public ScriptDesk
{
protected:
    Field();

    /// Copies an object template into the world, where scripts know its component of that class by that name. It can
    /// refer to what is in `mNamed`.
    Engine::SceneObject *Put(const std::string &aName, const std::string &aJson, const std::string &aClass);

    /// A clip that moves its object, under that name.
    Engine::AnimationClip *AddClip(const std::string &aName,
                                   std::vector<Engine::AnimationClip::Key<Engine::Vector3>> aPositions);

    /// Draws a frame that takes no time.
    Engine::Picture Look() const;
    Engine::Pixel At(Engine::Vector2 aPoint) const;
    /// Of the whole picture: so many white pixels.
    static float Light(const Engine::Picture &aPicture);

    std::map<std::string, Engine::Object *, std::less<>> mNamed;
    Engine::Camera *mCamera = AddCamera();
};
