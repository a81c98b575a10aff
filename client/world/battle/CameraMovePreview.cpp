/*
 * Places the camera anew in each update between StartTrans and EndTrans, so a change of
 * MoveProgress or of either end shows at once.
 */
#include "client/world/battle/CameraMovePreview.h"

#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

static const auto description = Describe<CameraMovePreview, Component>("CameraMovePreview")
                                    .Members<&CameraMovePreview::RenderCamera, &CameraMovePreview::StartTrans,
                                             &CameraMovePreview::EndTrans, &CameraMovePreview::MoveProgress>();

void CameraMovePreview::OnUpdate()
{
    if (!RenderCamera || !StartTrans || !EndTrans) return;
    // Keeps to the way between the ends: -0.5 gives 0 and 1.5 gives 1.
    const float progress = MoveProgress > 0 ? std::min(MoveProgress, 1.0f) : 0;
    RenderCamera->Transform().SetPosition(glm::mix(StartTrans->Position(), EndTrans->Position(), progress));
}
