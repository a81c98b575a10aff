/*
 * Adds the rects of the selection first and the caret's after them, so that the caret is drawn on
 * top.
 */
#include "engine/ui/InputCaret.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto caret = Describe<InputCaret, Graphic>("Engine.InputCaret");

void InputCaret::Fill(UIMesh &aMesh)
{
    for (const Engine::Rect &part : Selection)
        aMesh.AddRect(part.Position, part.Max(), {}, {}, ToPixel(SelectionColor));
    if (Caret) aMesh.AddRect(Caret->Position, Caret->Max(), {}, {}, ToPixel(Color()));
}
}
