#pragma once

#include "engine/scene/Component.h"

namespace Quillmark::Tools::SceneEditor
{
/// A cell of a map's grid.
struct BridgeCell
{
    int32_t x = 0, y = 0;
};

/// Keeps where a bridge begins and ends, for the tools that build maps.
class BridgeSE : public Engine::Component
{
public:
    BridgeCell StartPos, EndPos;
};
}

template <>
inline constexpr bool Engine::IS_VALUE<Quillmark::Tools::SceneEditor::BridgeCell> = true;
