/*
 * Describes a component that only holds settings, with its two numbers, four curves and script
 * table, under one name; it adds no behaviour.
 */
#include "client/ui/lists/cells/QuillSnakeScrollView.h"

#include "engine/core/Describe.h"

namespace Quillmark::UI
{
using Snake = QuillSnakeScrollView;

static const auto description = Engine::Describe<Snake, Engine::Component>("Quillmark.UI.QuillSnakeScrollView")
                                    .Members<&Snake::cellNum, &Snake::scrollLength, &Snake::yCurve, &Snake::xCurve,
                                             &Snake::scaleCurve, &Snake::alphaCurve, &Snake::lua_adapter>();
}
