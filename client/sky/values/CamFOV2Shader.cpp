/*
 * Gives the shaders of characters the camera's field of view relative to 30 degrees at each cull:
 * 60 gives 2, and a camera without perspective gives 1.
 */
#include "client/sky/values/CamFOV2Shader.h"

#include "client/sky/values/HashDataCollect.h"
#include "engine/core/Describe.h"

using namespace Engine;

static const auto description = Describe<CamFOV2Shader, Component>("CamFOV2Shader").Members<&CamFOV2Shader::selfCam>();

void CamFOV2Shader::OnCreate() { selfCam = Owner().Get<Camera>(); }

void CamFOV2Shader::OnCull()
{
    constexpr float USUAL = 30; // degrees
    if (!selfCam) return;
    ShaderValues::Global.Floats.Set(HashDataCollect::CharacterFOVFactor,
                                    selfCam->HasPerspective() ? selfCam->FieldOfView / USUAL : 1);
}
