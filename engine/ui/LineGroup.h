#pragma once

#include "engine/ui/LayoutGroup.h"

namespace Engine
{
/// Places children one after the other.
class LineGroup : public LayoutGroup
{
public:
    float Spacing() const { return mSpacing; }
    void SetSpacing(float aSpacing) { Change(mSpacing, aSpacing); }
    /// Gives children the size that they wish; otherwise they keep their own.
    bool ControlsWidth() const { return mControls[0]; }
    void SetControlsWidth(bool aControls) { Change(mControls[0], aControls); }
    bool ControlsHeight() const { return mControls[1]; }
    void SetControlsHeight(bool aControls) { Change(mControls[1], aControls); }
    /// Shares out what room is left, also to children that don't ask for it.
    bool ExpandsWidth() const { return mExpands[0]; }
    void SetExpandsWidth(bool aExpands) { Change(mExpands[0], aExpands); }
    bool ExpandsHeight() const { return mExpands[1]; }
    void SetExpandsHeight(bool aExpands) { Change(mExpands[1], aExpands); }

    void Measure(int32_t aAxis) override;
    void Arrange(int32_t aAxis) override;

protected:
    explicit LineGroup(int32_t aAxis) : mAxis(aAxis) {}

private:
    Wish NeedOf(const RectTransform &aChild, int32_t aAxis) const;

    const int32_t mAxis;
    float mSpacing = 0;
    bool mControls[2] = {false, false}, mExpands[2] = {false, false};
};

class HorizontalGroup : public LineGroup
{
public:
    HorizontalGroup() : LineGroup(0) {}
};

class VerticalGroup : public LineGroup
{
public:
    VerticalGroup() : LineGroup(1) {}
};
}
