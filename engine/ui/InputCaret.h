#pragma once

#include "engine/ui/Graphic.h"

namespace Engine
{
/// Draws the caret of an input field, and what is selected in it.
class InputCaret : public Graphic
{
public:
    /// Where it blinks; none for nothing.
    std::optional<Engine::Rect> Caret;
    std::vector<Engine::Rect> Selection;
    Engine::Color SelectionColor;

protected:
    void Fill(UIMesh &aMesh) override;
};
}
