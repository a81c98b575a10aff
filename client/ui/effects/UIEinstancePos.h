#pragma once

#include "engine/scene/Component.h"

namespace Quillmark::Framework::UI
{
/// Marks an object, for those who make templates.
class UIEinstancePos : public Engine::Component
{
};
}
