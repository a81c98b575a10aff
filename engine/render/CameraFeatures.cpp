/*
 * Adds the passes of the listed features to cameras on the same object, by listening to the
 * renderer while enabled.
 */
#include "engine/render/CameraFeatures.h"

#include "engine/core/Describe.h"
#include "engine/render/Renderer.h"

namespace Engine
{
static const auto features = Describe<RenderFeature, Asset>("Engine.RenderFeature");
static const auto description =
    Describe<CameraFeatures, Component>("Engine.CameraFeatures").Members<&CameraFeatures::Features>();

void CameraFeatures::OnEnable() { Renderer::Features += Bind(this, &CameraFeatures::AddPasses); }

void CameraFeatures::OnDisable() { Renderer::Features -= Bind(this, &CameraFeatures::AddPasses); }

void CameraFeatures::AddPasses(Camera &aCamera, RenderPasses &aPasses) const
{
    if (&aCamera.Owner() != &Owner()) return;
    for (const Ref<RenderFeature> &feature : Features)
    {
        if (!feature) continue;
        // The mark is on the feature, so several cameras share one `Create`. It is set beforehand:
        // a `Create` that throws isn't repeated.
        if (!std::exchange(feature->mIsCreated, true)) feature->Create();
        feature->AddRenderPasses(aCamera, aPasses);
    }
}
}
