#pragma once

#include "engine/ui/Graphic.h"

/// Meets pointers all over its rect, and is never seen: only a new rect makes its canvas look at it again.
class TransparentGraphic : public Engine::Graphic
{
public:
    void MarkMesh() override {}
    void OnEnable() override;
    void OnResized() override { Graphic::MarkMesh(); }

protected:
    void Fill(Engine::UIMesh & /*aMesh*/) override {}
};
