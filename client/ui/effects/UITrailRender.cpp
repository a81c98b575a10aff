#include "client/ui/effects/UITrailRender.h"

#include "client/ui/effects/AddMesh.h"
#include "engine/core/Describe.h"
#include "engine/ui/Canvas.h"

using namespace Engine;

namespace Quillmark::Framework::UI
{
static const auto description = Describe<UITrailRender, Graphic>("Quillmark.Framework.UI.UITrailRender");

void UITrailRender::OnCreate()
{
    Graphic::OnCreate();
    mTrailRenderer = Owner().Get<TrailRenderer>();
}

void UITrailRender::Fill(UIMesh &aMesh)
{
    if (!mTrailRenderer) return;
    if (!mMesh) mMesh = New<Mesh>("");
    mTrailRenderer->Bake(&*mMesh, Engine::Canvas::CameraAt(Owner()));
    AddMesh(aMesh, *mMesh, Transform().FromWorld());
}

Texture *UITrailRender::Picture() const { return mTrailRenderer ? PictureOf(mTrailRenderer->Material()) : nullptr; }
}
