#pragma once

#include "engine/ui/UIPart.h"

namespace Engine
{
/// Makes its object as large as what is on it wishes.
class ContentFitter : public UIPart
{
public:
    enum class EFit : int32_t
    {
        NONE,
        LEAST,
        PREFERRED,
    };

    EFit Width() const { return mFits[0]; }
    void SetWidth(EFit aFit);
    EFit Height() const { return mFits[1]; }
    void SetHeight(EFit aFit);

    void Fit(int32_t aAxis) override;
    bool IsArranging() const override { return true; }
    void OnResized() override { MarkLayout(); }

private:
    EFit mFits[2] = {EFit::NONE, EFit::NONE};
};
}
