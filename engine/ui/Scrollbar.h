#pragma once

#include "engine/ui/SlidingControl.h"

namespace Engine
{
/// Shows and sets which part of something long is seen.
class Scrollbar : public SlidingControl
{
public:
    Event<float> OnChanged;

    /// From 0 to 1.
    float Value() const { return mValue; }
    void SetValue(float aValue);
    /// How much is seen at a time, from 0 to 1 of all.
    float Size() const { return mSize; }
    void SetSize(float aSize);

protected:
    void Follow() override;
    float Length() const override { return mSize; }
    void Slide(float aPlace) override { SetValue(aPlace); }
    float Place() const override { return mValue; }

private:
    float mValue = 0, mSize = 0.2f;
};
}
