#pragma once

#include "client/ui/widgets/SectionedBar.h"
#include "engine/render/PixelTexture.h"

namespace Quillmark::Framework::UI
{
/// A life bar with two shields, whose sections are parted softly from its top on. `EnvPath::LifeBarShaderPath` names
/// the shader that paints it; without one it paints itself.
class Lifebar : public SectionedBar
{
public:
    /// Each as wide as the whole bar. Without one, a bar that paints itself has a colour there.
    Engine::Ref<Engine::Sprite> mBloodSprite, mFallSprite, mShieldSprite, mMagicShieldSprite;
    float mMagicShieldValue = 0.2f;
    /// What is between two sections. Clear means that nothing is there.
    Engine::Color mSectionSplitColor{0, 0, 0, 0};
    float mSectionSplitHeight = 0.8f;

    void SetMagicShieldValue(float aValue) { SetValue(MAGIC_SHIELD, mMagicShieldValue, aValue); }
    void SetValueInfo(float aLife, float aFall, float aShield, float aMagicShield);

    void OnFocus(bool aHasIt) override;
    void OnDestroy() override;

protected:
    float MagicShield() const override { return mMagicShieldValue; }
    Engine::Material *MakeMaterial() override;
    void Send(Engine::Material &aMaterial) override;
    std::optional<Cuts> FindCuts() const override;
    void SendCuts(Engine::Material &aMaterial) override;
    Look LookOf(EValue aValue) const override;
    void FillForShader(Engine::UIMesh &aMesh, const Cuts &aCuts) override;

private:
    /// Pixels of a texture that tells the shader where the sections are.
    struct Pixels
    {
        int32_t Section, Split, All;
    };
    std::optional<Pixels> FindPixels() const;

    Engine::Ref<Engine::PixelTexture> mAlphaTexture;
};
}
