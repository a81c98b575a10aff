#include "client/world/fog/MistyRender.h"

#include "client/world/fog/MistyCore.h"
#include "engine/core/Describe.h"
#include "engine/render/MeshRenderer.h"

using namespace Engine;

namespace Quillmark::Game::Adventure
{
static const auto description =
    Describe<MistyRender, Component>("Quillmark.Game.Adventure.MistyRender").Property<&MistyRender::IsActive>();

bool MistyRender::IsActive() const { return Owner().Active(); }

void MistyRender::OnStart()
{
    auto *renderer = Owner().GetBelow<MeshRenderer>();
    mMat = renderer ? renderer->Material() : nullptr;
    if (!mMat) return SetEnabled(false);
    renderer->SetSortingLayer("UINormal");
}

void MistyRender::OnDraw(Component &)
{
    const MistyCore *fog = MistyCore::Existing();
    if (!mMat || !fog || !fog->Texture()) return;
    mMat->Textures["_MainTex"] = fog->Texture();
    mMat->Floats["_BlendFactor"] = fog->BlendFactor();
    mMat->Floats["_Ratio"] = fog->Ratio();
    // The fog's object is turned half round. A pixel's middle, not its corner, is at the place that it stands for.
    const Vector2 part = fog->Part(), half = 0.5f / Vector2(fog->Texture()->Width(), fog->Texture()->Height());
    mMat->Vectors["_MainTex_ST"] = {-part.x, part.y, part.x + half.x, half.y};
    // How much of the picture a unit of the world is.
    mMat->Vectors["_Unit"] = {part.x / fog->WorldSizeWidth(), part.y / fog->WorldSizeHeight(), 0, 0};
}
}
