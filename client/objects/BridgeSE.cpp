/*
 * Describes the bridge component and its grid cell to the engine, so that both are known by name,
 * with their fields and the cell's constructor from two integers.
 */
#include "client/objects/BridgeSE.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Tools::SceneEditor
{
static const auto cell = Describe<BridgeCell>("Quillmark.Tools.SceneEditor.BridgeCell")
                             .Constructor<int32_t, int32_t>()
                             .Members<&BridgeCell::x, &BridgeCell::y>();
static const auto description = Describe<BridgeSE, Component>("Quillmark.Tools.SceneEditor.BridgeSE")
                                    .Members<&BridgeSE::StartPos, &BridgeSE::EndPos>();
}
