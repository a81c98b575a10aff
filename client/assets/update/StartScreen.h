#pragma once

#include "engine/scene/SceneObject.h"

namespace Quillmark::Game
{
/// Makes a screen that is shown before the game begins, from the app's own template. The template needs that component
/// and a canvas on top, and an object for each reference that the component's description has. Throws what is wrong.
Engine::Component &MakeStartScreen(const std::string &aTemplate, const Engine::Class &aComponent);
template <class T>
T &MakeStartScreen(const std::string &aTemplate)
{
    return static_cast<T &>(MakeStartScreen(aTemplate, Engine::ClassOf<T>()));
}
}
