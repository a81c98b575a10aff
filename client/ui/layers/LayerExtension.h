#pragma once

#include "engine/scene/Component.h"

namespace Quillmark::Framework::UI
{
/// Marks an object of a template for its tools.
class LayerExtension : public Engine::Component
{
};
}
