/*
 * Draws a particle system as part of a canvas. FindSource runs on creation, on enabling and on a
 * change of parent; it hides the system and gives it the nearest canvas above, and Bounds and Draw
 * pass on to it.
 */
#include "client/ui/effects/UIParticleRender.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"
#include "engine/ui/Canvas.h"

using namespace Engine;

namespace Quillmark::Framework::UI
{
static const auto description = Describe<UIParticleRender, LiveGraphic>("Quillmark.Framework.UI.UIParticleRender")
                                    .Members<&UIParticleRender::mParticleSystem, &UIParticleRender::HasErr>();

void UIParticleRender::OnCreate()
{
    LiveGraphic::OnCreate();
    FindSource();
    // Only the mesh look needs a mesh. Without a system this is false, and Draw checks for that
    // itself.
    HasErr = mParticleSystem && mParticleSystem->Look == ParticleSystem::ELook::MESH && !mParticleSystem->Mesh;
    if (HasErr) Log::Fatal("ParticleSystem " + Name() + " is missing mesh!");
}

void UIParticleRender::OnEnable()
{
    LiveGraphic::OnEnable();
    FindSource();
}

void UIParticleRender::OnParentChanged()
{
    LiveGraphic::OnParentChanged();
    FindSource();
}

void UIParticleRender::FindSource()
{
    if (!mParticleSystem) mParticleSystem = Owner().Get<ParticleSystem>();
    if (!mParticleSystem) return;
    mParticleSystem->Visible = false;
    // Looked up anew each time, since another parent can mean another canvas.
    mParticleSystem->SetGround(Owner().GetAbove<Engine::Canvas>());
}

Bounds UIParticleRender::Bounds() const { return mParticleSystem ? mParticleSystem->Bounds() : Engine::Bounds(); }

void UIParticleRender::Draw(Painter &aPainter)
{
    if (!HasErr && mParticleSystem && mParticleSystem->IsActive()) mParticleSystem->Draw(aPainter);
}
}
