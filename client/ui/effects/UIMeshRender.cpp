/*
 * Lets a mesh take part in a canvas: OnCreate fetches the MeshRenderer of the same object and
 * switches it off, and Draw then calls it directly with the painter.
 */
#include "client/ui/effects/UIMeshRender.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::Framework::UI
{
static const auto description =
    Describe<UIMeshRender, LiveGraphic>("Quillmark.Framework.UI.UIMeshRender").Members<&UIMeshRender::HasErr>();

void UIMeshRender::OnCreate()
{
    LiveGraphic::OnCreate();
    mMeshRenderer = Owner().Get<MeshRenderer>();
    if (!mMeshRenderer) return Log::Fatal("Can't find MeshRenderer in object " + Name() + "!");
    mMeshRenderer->SetEnabled(false);
    HasErr = !mMeshRenderer->Mesh();
    if (HasErr) Log::Fatal("MeshRender " + Name() + " is missing mesh or material!");
}

Bounds UIMeshRender::Bounds() const
{
    if (!mMeshRenderer || !mMeshRenderer->Mesh()) return {Transform().Position(), {}};
    // The same however it turns.
    const Engine::Bounds &own = mMeshRenderer->Mesh()->Bounds();
    const Vector3 scale = glm::abs(Transform().Scale());
    // A center of (1, 0, 0) with extents of (1, 2, 2) reaches the length of (2, 2, 2), about 3.46,
    // from the object's origin.
    const float reach = glm::length(glm::abs(own.Center) + own.Extents);
    return {Transform().Position(), Vector3(reach * std::max({scale.x, scale.y, scale.z}))};
}

void UIMeshRender::Draw(Painter &aPainter)
{
    // The mesh is asked for again, as it may have gone since creation.
    if (!HasErr && mMeshRenderer && mMeshRenderer->Mesh()) mMeshRenderer->Draw(aPainter);
}
}
