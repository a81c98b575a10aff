#pragma once

#include "engine/ui/Graphic.h"

/// Meets pointers all over its rect, and is never seen.
class TransparentGraphic : public Engine::Graphic
{
protected:
    void Fill(Engine::UIMesh & /*aMesh*/) override {}
};
