#pragma once

#include "engine/ui/SlidingControl.h"

namespace Engine
{
/// Sets a value between two others.
class Slider : public SlidingControl
{
public:
    /// Reaches from the low end to the value.
    Ref<SceneObject> Fill;
    Event<float> OnChanged;

    float Least() const { return mLeast; }
    void SetLeast(float aLeast);
    float Most() const { return mMost; }
    void SetMost(float aMost);
    bool IsWhole() const { return mIsWhole; }
    void SetWhole(bool aWhole);

    /// Held between the two; tells only if that changes it.
    float Value() const { return mValue; }
    virtual void SetValue(float aValue);
    /// Without telling.
    void ShowValue(float aValue);

protected:
    void Follow() override;
    void Slide(float aPlace) override { SetValue(mLeast + aPlace * (mMost - mLeast)); }
    float Place() const override { return mMost == mLeast ? 0 : (mValue - mLeast) / (mMost - mLeast); }

private:
    float Fitting(float aValue) const;

    float mLeast = 0, mMost = 1, mValue = 0;
    float mWanted = 0; // as it was set: its limits may be set after it
    bool mIsWhole = false;
};
}
