#pragma once

#include "engine/render/ShaderText.h"

namespace Engine
{
/// Has all of its passes compiled, as they are and with each keyword. Throws `JsonError` with the card's own words and
/// the line if one of them can't be drawn. Wants a `Surface`.
void CheckShader(const ShaderText &aText);
}
