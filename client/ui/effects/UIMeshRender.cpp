#include "client/ui/effects/UIMeshRender.h"

#include "client/core/Log.h"
#include "client/ui/effects/AddMesh.h"
#include "engine/core/Describe.h"
#include "engine/particles/SoftDot.h"

using namespace Engine;

namespace Quillmark::Framework::UI
{
static const auto description =
    Describe<UIMeshRender, Graphic>("Quillmark.Framework.UI.UIMeshRender").Members<&UIMeshRender::HasErr>();

void UIMeshRender::OnCreate()
{
    Graphic::OnCreate();
    IsTarget = false;
    mMeshRenderer = Owner().Get<MeshRenderer>();
    if (mMeshRenderer) mMeshRenderer->SetEnabled(false);
    else Log::Fatal("Can't find MeshRenderer in object " + Name() + "!");
    HasErr = mMeshRenderer && !mMeshRenderer->Mesh();
    if (HasErr) Log::Fatal("MeshRender " + Name() + " is missing mesh or material!");
}

void UIMeshRender::Fill(UIMesh &aMesh)
{
    if (mMeshRenderer && mMeshRenderer->Mesh()) AddMesh(aMesh, *mMeshRenderer->Mesh(), Matrix(1));
}

Texture *UIMeshRender::Picture() const { return mMeshRenderer ? PictureOf(mMeshRenderer->Material()) : nullptr; }
}
