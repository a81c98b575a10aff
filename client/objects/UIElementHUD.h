#pragma once

#include "engine/scene/Component.h"

namespace Quillmark::Public
{
/// Marks an object as part of the head-up display.
class UIElementHUD : public Engine::Component
{
};
}
