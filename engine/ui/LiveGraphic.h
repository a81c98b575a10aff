#pragma once

#include "engine/ui/Graphic.h"

namespace Engine
{
class Painter;

/// A graphic that may change in every frame. At its place among the others it draws itself anew each time, wherever it
/// is in the world; so nothing else on its canvas has to be put together again.
class LiveGraphic : public Graphic
{
public:
    /// In the world: all that it may draw now.
    virtual Engine::Bounds Bounds() const = 0;
    /// In the world, as an `Inset`: masks, colours and groups hold without its help.
    virtual void Draw(Painter &aPainter) = 0;

    void MarkMesh() override {}

protected:
    void Fill(UIMesh & /*aMesh*/) final {}
};
}
