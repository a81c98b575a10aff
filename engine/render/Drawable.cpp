#include "engine/render/Drawable.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto description = Describe<Drawable, Component>("Engine.Drawable").Derived<&Drawable::Bounds>();
}
