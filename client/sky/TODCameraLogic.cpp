#include "client/sky/TODCameraLogic.h"

#include "client/sky/values/HashDataCollect.h"
#include "engine/core/Describe.h"

using namespace Engine;

static const auto description =
    Describe<TODCameraLogic, CamFOV2Shader>("TODCameraLogic")
        .Members<&TODCameraLogic::sun, &TODCameraLogic::useHighQuality, &TODCameraLogic::SelfCamera>();

void TODCameraLogic::OnCreate()
{
    CamFOV2Shader::OnCreate();
    sun = uNimbSun::instance;
    // Shadows on the sea belong to battles, whose own camera switches them on.
    ShaderValues::Global.SetKeyword(HashDataCollect::Keyword_OceanBattleShadow, false);
}
