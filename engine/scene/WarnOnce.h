#pragma once

#include <string>

namespace Engine
{
class SceneObject;

/// Says what is wrong with an object, after its path: once, though whoever finds it may look again in every frame.
void WarnOnce(const SceneObject &aObject, const std::string &aWhat);
}
