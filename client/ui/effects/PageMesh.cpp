/*
 * Draws the mesh of an object as part of a page: OnCreate finds its MeshRenderer and disables it,
 * and the other methods pass their questions and the drawing on to it.
 */
#include "client/ui/effects/PageMesh.h"

#include "engine/core/Describe.h"
#include "engine/render/Painter.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Quillmark::UI
{
static const auto description = Describe<PageMesh, Drawable>("Quillmark.UI.PageMesh");

void PageMesh::OnCreate()
{
    mMesh = Owner().Get<MeshRenderer>();
    if (mMesh) mMesh->SetEnabled(false); // or the camera would show it behind the page
}

Bounds PageMesh::Bounds() const { return mMesh ? mMesh->Bounds() : Engine::Bounds(); }

bool PageMesh::IsFor(const Camera *aCamera) const { return mMesh && mMesh->IsFor(aCamera); }

// Needs a mesh; IsFor is false without one.
void PageMesh::Draw(Painter &aPainter)
{
    aPainter.Begin(Inset());
    mMesh->Draw(aPainter);
    aPainter.EndInset();
}
}
