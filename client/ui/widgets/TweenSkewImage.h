#pragma once

#include "client/ui/tween/UITweener.h"
#include "client/ui/widgets/SkewImage.h"

namespace Quillmark::UI
{
/// Moves the corners of the skewed image on its object.
class TweenSkewImage : public UITweener
{
public:
    /// Upper left, upper right, lower left, lower right.
    using Offsets = std::vector<Engine::Vector3>;
    Offsets from = Offsets(4), to = Offsets(4);

    Offsets value() const;
    void SetValue(const Offsets &aValue);
    void SetStartToCurrentValue() override { from = value(); }
    void SetEndToCurrentValue() override { to = value(); }
    // As in `TweenSizeDelta`.
    void ShowStart() { SetValue(from); }
    void ShowEnd() { SetValue(to); }

    void OnCreate() override;

protected:
    void OnFactor(float aFactor, bool aIsFinished) override;

private:
    Engine::Ref<SkewImage> mSkewImage;
};
}
