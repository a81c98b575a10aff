/*
 * Queues the pass that Create built. The pass has its own copy of the settings, so later changes
 * need another Create.
 */
#include "client/sky/passes/GrabRenderFeature.h"

#include "engine/core/Describe.h"

using namespace Engine;

static const auto description =
    Describe<GrabRenderFeature, RenderFeature>("GrabRenderFeature").Members<&GrabRenderFeature::settings>();

void GrabRenderFeature::AddRenderPasses(Camera & /*aCamera*/, RenderPasses &aPasses) { aPasses.push_back(mBlitPass); }
