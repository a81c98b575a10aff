/*
 * Draws through one object of its own, which is made at the first call and then used again with
 * whatever mesh and material come.
 */
#include "client/sky/SkyMesh.h"

#include "client/sky/values/HashDataCollect.h"
#include "engine/render/Renderer.h"

using namespace Engine;

void SkyMesh::Show(Mesh *aMesh, Material *aMaterial)
{
    if (!mObject)
    {
        mObject = SceneObject::MakeTemplate("Sky");
        auto *made = mObject->Add<MeshRenderer>();
        made->CastsShadows = made->TakesShadows = false;
    }
    // A negative number, as for a missing layer, becomes 0.
    mObject->SetLayer(std::max<int32_t>(HashDataCollect::Layer_Sky, 0));
    auto &renderer = *mObject->Get<MeshRenderer>();
    renderer.SetMesh(aMesh);
    renderer.SetMaterial(aMaterial);
    Renderer::Show(renderer);
}
