/*
 * Copies the fields of two components into the global shader values on each update. Those values
 * are shared, so with several such components the last one to update wins.
 */
#include "client/sky/values/ViewInfo.h"

#include "client/sky/values/HashDataCollect.h"
#include "engine/core/Describe.h"
#include "engine/render/ShaderValues.h"

using namespace Engine;
using Names = HashDataCollect;

static const auto reflection =
    Describe<ReflectionInfo, Component>("ReflectionInfo")
        .Members<&ReflectionInfo::reflectionProbe, &ReflectionInfo::rp, &ReflectionInfo::UpdateProjectionBox>();
static const auto background =
    Describe<CameraForwardInfo, Component>("CameraForwardInfo")
        .Members<&CameraForwardInfo::bgVTile, &CameraForwardInfo::bgVOffset, &CameraForwardInfo::rollRate,
                 &CameraForwardInfo::cameraForward2UVOffset, &CameraForwardInfo::maxCameraPicthAngle,
                 &CameraForwardInfo::maxCameraPitchOffset>();

void ReflectionInfo::UpdateProjectionBox()
{
    if (!reflectionProbe) return;
    // Once found or set, rp is kept; whoever changes reflectionProbe later has to change rp too.
    if (!rp) rp = reflectionProbe->Owner().Get<ReflectionProbe>();
    if (!rp) return;
    PropertyMap<Vector4> &vectors = ShaderValues::Global.Vectors;
    // A centre of (0, 1, 0) and a size of (10, 4, 6) give corners (-5, -1, -3) and (5, 3, 3).
    vectors[Names::SceneReflectionBBoxMin] = Vector4(rp->BoxCenter - rp->BoxSize * 0.5f, 0);
    vectors[Names::SceneReflectionBBoxMax] = Vector4(rp->BoxCenter + rp->BoxSize * 0.5f, 0);
    // The place of the probe's object, which need not be the centre of the box.
    vectors[Names::SceneReflectionEnviCubeMapPos] = Vector4(reflectionProbe->Position(), 0);
}

void CameraForwardInfo::OnUpdate()
{
    // Static, so the names are looked up only at the first update.
    static const PropertyName TILE = "_VTile", OFFSET = "_VOffset", ROLL = "_VRoll";
    PropertyMap<float> &floats = ShaderValues::Global.Floats;
    floats[TILE] = bgVTile;
    floats[OFFSET] = bgVOffset;
    floats[ROLL] = rollRate;
}
