#include "client/ui/effects/UIParticleRender.h"

#include "client/core/Log.h"
#include "client/ui/effects/AddMesh.h"
#include "engine/core/Describe.h"
#include "engine/ui/Canvas.h"

using namespace Engine;

namespace Quillmark::Framework::UI
{
static const auto description = Describe<UIParticleRender, Graphic>("Quillmark.Framework.UI.UIParticleRender")
                                    .Members<&UIParticleRender::mParticleSystem, &UIParticleRender::HasErr>();

void UIParticleRender::OnCreate()
{
    Graphic::OnCreate();
    IsTarget = false;
    if (!mParticleSystem) mParticleSystem = Owner().Get<ParticleSystem>();
    if (!mParticleSystem) return;
    mParticleSystem->Visible = false;
    HasErr = mParticleSystem->Look == ParticleSystem::ELook::MESH && !mParticleSystem->Mesh;
    if (HasErr) Log::Fatal("ParticleSystem " + Name() + " is missing mesh!");
}

void UIParticleRender::Fill(UIMesh &aMesh)
{
    if (HasErr || !mParticleSystem) return;
    if (!mMesh) mMesh = New<Mesh>("");
    mParticleSystem->Bake(&*mMesh, Engine::Canvas::CameraAt(Owner()), false);
    const bool isLocal = mParticleSystem->Space == ParticleSystem::ESpace::LOCAL;
    AddMesh(aMesh, *mMesh, isLocal ? Matrix(1) : Transform().FromWorld());
}

Texture *UIParticleRender::Picture() const { return mParticleSystem ? mParticleSystem->Picture() : nullptr; }
}
