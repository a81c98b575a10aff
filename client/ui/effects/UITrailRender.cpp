/*
 * Draws a trail as part of a canvas: FindSource hides the TrailRenderer of the same object and
 * gives it the nearest canvas above, and Bounds and Draw pass on to it.
 */
#include "client/ui/effects/UITrailRender.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"
#include "engine/ui/Canvas.h"

using namespace Engine;

namespace Quillmark::Framework::UI
{
static const auto description = Describe<UITrailRender, LiveGraphic>("Quillmark.Framework.UI.UITrailRender");

void UITrailRender::OnEnable()
{
    LiveGraphic::OnEnable();
    FindSource();
    Log::Info("UITrailRender " + Name() + (Canvas() ? "" : " Canvas is null."));
}

void UITrailRender::OnParentChanged()
{
    LiveGraphic::OnParentChanged();
    FindSource();
}

void UITrailRender::FindSource()
{
    // Once found it is kept. One that is added later is found at the next enabling or change of
    // parent.
    if (!mTrailRenderer) mTrailRenderer = Owner().Get<TrailRenderer>();
    if (!mTrailRenderer) return;
    mTrailRenderer->Visible = false;
    mTrailRenderer->SetGround(Owner().GetAbove<Engine::Canvas>());
}

Bounds UITrailRender::Bounds() const { return mTrailRenderer ? mTrailRenderer->Bounds() : Engine::Bounds(); }

void UITrailRender::Draw(Painter &aPainter)
{
    if (mTrailRenderer && mTrailRenderer->IsActive()) mTrailRenderer->Draw(aPainter);
}
}
