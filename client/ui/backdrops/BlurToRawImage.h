#pragma once

#include "engine/ui/RawImage.h"

namespace Framework::UI::Component::V2
{
/// Each time it comes up, the raw image on its object shows what lies behind it, blurred, on all of the screen. That
/// stands still as long as the page does, and costs no more than any other picture.
class BlurToRawImage : public Engine::Component
{
public:
    /// How strongly, as the material "GlassBlur" takes it.
    float _blurSize = 5;
    /// Nothing goes by it.
    bool _withUI = false;

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    /// The window may have another shape: what fits into that is seen of a picture that was taken before.
    void OnResized() override;

private:
    /// The layers keep out of what the system covers, such as a notch.
    void FillScreen();
    Engine::Routine Blur();
    /// In place of the picture before, which ends if it was made here.
    void Show(Engine::Texture *aPicture, bool aIsOwn);
    void ShowBlurred(Engine::Texture *aBlurred) { Show(aBlurred, false); }

    Engine::Ref<Engine::RawImage> mImage;
    Engine::Vector2 mSize{}, mPlace{}; // as it has last filled the screen
    Engine::Ref<Engine::Texture> mOwn;
};
}
