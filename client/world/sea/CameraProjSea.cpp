#include "client/world/sea/CameraProjSea.h"

#include "engine/core/Describe.h"

using namespace Engine;

static const auto description = Describe<CameraProjSea, Component>("CameraProjSea")
                                    .Members<&CameraProjSea::camera, &CameraProjSea::seaMat, &CameraProjSea::rt>();

static const PropertyName PICTURE("_ShadowTex");

/// Made in a late part of a frame, it starts in the next one, and the camera would draw on the screen before.
void CameraProjSea::OnCreate()
{
    if (camera) OnStart();
}

void CameraProjSea::OnStart()
{
    if (!rt) rt = Keep(New<RenderTexture>(Name(), TargetForm{.Width = 2048, .Height = 2048, .HasDepth = false}));
    if (camera) camera->Target = rt;
    if (seaMat) seaMat->Textures[PICTURE] = rt;
}

/// The camera keeps what it drew on, though that has ended: otherwise it would go on on the screen.
void CameraProjSea::OnDestroy()
{
    const Ref<Texture> drawn = std::exchange(rt, nullptr), *picture = seaMat ? seaMat->Textures.Find(PICTURE) : nullptr;
    if (!drawn && picture && *picture == drawn) seaMat->Textures.Erase(PICTURE);
}
