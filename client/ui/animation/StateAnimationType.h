#pragma once

#include "engine/scene/Component.h"

namespace Quillmark::Framework::UI
{
/// By which scripts and templates find what plays named states, whatever that is.
class StateAnimationType : public Engine::Component
{
};
}
