#pragma once

#include "engine/scene/Component.h"

namespace Quillmark::UI
{
/// Keeps a place in templates, and does nothing.
class DummyApp : public Engine::Component
{
public:
    bool Dummy = true;
};
}
