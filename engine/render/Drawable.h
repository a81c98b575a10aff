#pragma once

#include "engine/core/Maths.h"
#include "engine/scene/Component.h"

namespace Engine
{
/// What cameras can see: the base of all components that draw something where their object is.
class Drawable : public Component
{
public:
    /// In the world.
    virtual Engine::Bounds Bounds() const = 0;
};
}
