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
    /// In the world: all that it may draw now. While these stay where they are, the pictures around it can be drawn
    /// with few calls.
    virtual Engine::Bounds Bounds() const = 0;
    /// In the world, as an `Inset`: masks, colours, groups and veils hold without its help.
    virtual void Draw(Painter &aPainter) = 0;

    void MarkMesh() override {}
    void OnEnable() override;

protected:
    void Fill(UIMesh & /*aMesh*/) final {}

private:
    friend class CanvasMesh;

    bool mRoams = false; // it has left the room that its canvas kept for it, and may be anywhere now
};
}
