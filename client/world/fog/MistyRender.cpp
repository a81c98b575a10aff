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
    mRenderer = Owner().GetBelow<MeshRenderer>();
    if (!mRenderer || !mRenderer->Material()) return SetEnabled(false);
    mRenderer->SetSortingLayer("UINormal");
}

void MistyRender::OnDraw(Component &)
{
    const MistyCore *fog = MistyCore::Existing();
    Material *material = mRenderer ? mRenderer->Material() : nullptr; // one that has faded has another material
    if (!material || !fog || !fog->Texture()) return;
    material->Textures["_MainTex"] = fog->Texture();
    material->Floats["_BlendFactor"] = fog->BlendFactor();
    material->Floats["_Ratio"] = fog->Ratio();
    // The fog's object is turned half round. A pixel's middle, not its corner, is at the place that it stands for.
    const Vector2 part = fog->Part(), half = 0.5f / Vector2(fog->Texture()->Width(), fog->Texture()->Height());
    material->Vectors["_MainTex_ST"] = {-part.x, part.y, part.x + half.x, half.y};
    // How much of the picture a unit of the world is.
    material->Vectors["_Unit"] = {part.x / fog->WorldSizeWidth(), part.y / fog->WorldSizeHeight(), 0, 0};
}
}
