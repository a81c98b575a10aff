#pragma once

#include "engine/ui/UIPart.h"

namespace Quillmark::UI
{
/// Sets the letters of the label on its object further apart, or closer. Each line keeps its alignment.
class LetterSpacing : public Engine::UIPart
{
public:
    /// In hundredths of the letters' size.
    float Spacing() const { return mSpacing; }
    void SetSpacing(float aSpacing) { Change(mSpacing, aSpacing); }

    /// By how much the longest line grows, at most; below 0 where letters stand closer.
    float MaxLineOffset() const;
    // All follows the label by itself; with these, scripts may ask for it.
    void RecalculateMaxSpacing() { MarkLayout(); }
    void RecheckSpacing() { MarkLayout(); }

    // The label may come later.
    bool IsArranging() const override { return true; }
    void Arrange(int32_t aAxis) override;
    void OnDisable() override;

private:
    float mSpacing = 0;
};
}
