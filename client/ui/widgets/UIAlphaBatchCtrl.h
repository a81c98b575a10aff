#pragma once

#include "engine/ui/Graphic.h"

namespace Quillmark::Framework::UI
{
/// Gives all pictures and texts on its object and below one alpha, which animations and lists change. They are solid
/// again once it is switched off.
class UIAlphaBatchCtrl : public Engine::UIPart
{
public:
    float Alpha() const { return mAlpha; }
    void SetAlpha(float aAlpha);
    /// Also those on objects that are switched off.
    bool ContainsInactive = false;

    /// Looks up anew what is below: whatever came there since then keeps its own alpha until the next change.
    void CollectAlphaComp();
    /// Shows another alpha than its own, until that changes.
    void UpdateAlpha(float aAlpha);
    float ShownAlpha() const { return mShownAlpha; }

    void OnEnable() override;
    void OnDisable() override;

private:
    void Apply();

    float mAlpha = 1, mShownAlpha = 1;
    std::vector<Engine::Ref<Engine::Graphic>> mGraphics;
};
}
