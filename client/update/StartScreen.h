#pragma once

#include "engine/scene/SceneObject.h"

namespace Quillmark::Game
{
/// Makes a screen that is shown before the game begins. Its template needs that component and a canvas on top, and an
/// object for each reference that the component's description has. Throws what is wrong, also if there is no template.
Engine::Component &MakeStartScreen(const Engine::SceneObject *aTemplate, const Engine::Class &aComponent);
template <class T>
T &MakeStartScreen(const Engine::SceneObject *aTemplate)
{
    return static_cast<T &>(MakeStartScreen(aTemplate, Engine::ClassOf<T>()));
}
}
