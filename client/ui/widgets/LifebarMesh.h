#pragma once

#include "client/ui/widgets/SectionedBar.h"

namespace Quillmark::Framework::UI
{
/// A life bar of plain colours, with sharp gaps between its sections. `mMaterialTemplete` may name a material whose
/// shader paints it: each bar then has a copy of that. Otherwise it paints itself.
class LifebarMesh : public SectionedBar
{
public:
    /// As wide as the whole bar, in each of its colours.
    Engine::Ref<Engine::Sprite> mSpriteAsset;
    Engine::Ref<Engine::Material> mMaterialTemplete;
    Engine::Color mBloodColor{0, 1, 0}, mShieldColor, mFallColor{1, 0, 0};

    void SetValueInfo(float aLife, float aShield, float aFall);

    static float Mapping(float aValue, float aStart, float aLength) { return aStart + aValue * aLength; }

protected:
    Engine::Material *MakeMaterial() override;
    void Send(Engine::Material &aMaterial) override;
    std::optional<Cuts> FindCuts() const override;
    Look LookOf(EValue aValue) const override;
    void FillForShader(Engine::UIMesh &aMesh, const Cuts &aCuts) override;
};
}
