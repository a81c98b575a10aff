#pragma once

#include "engine/ui/ScrollRect.h"

namespace Quillmark::Framework::UI
{
/// A scroll rect under a name of the framework's.
class ScrollViewRect : public Engine::ScrollRect
{
};
}
