#pragma once

#include "engine/core/AsPart.h"
#include "engine/render/Sprite.h"
#include "engine/ui/Graphic.h"

namespace Engine
{
/// Shows a sprite on a canvas, or a plain colour without one. A sprite's pixel is a unit, if it has 100 to a unit of
/// the world.
class Image : public Graphic, public ShowsSprite
{
public:
    enum class EKind : int32_t
    {
        SIMPLE,
        SLICED, // only the middle is stretched: see `Sprite::Border`
        TILED,  // again and again in its own size
        FILLED, // a part of it, as bars and clocks show
    };
    enum class EFill : int32_t
    {
        HORIZONTAL, // from the left, or from the right with another origin
        VERTICAL,   // from below, or from above
        QUARTER,    // about a corner: lower left, upper left, upper right, lower right
        HALF,       // about the middle of a side: bottom, left, top, right
        CIRCLE,     // about the middle, from: bottom, right, top, left
    };

    Engine::Sprite *Sprite() const { return mSprite.Get(); }
    void SetSprite(Engine::Sprite *aSprite) override { Resettle(mSprite, aSprite); }
    /// Shows another one in place of its own, until that is none: a pressed button, say.
    void ShowInstead(Engine::Sprite *aSprite) { Remake(mInstead, aSprite); }

    EKind Kind() const { return mKind; }
    void SetKind(EKind aKind) { Remake(mKind, aKind); }
    /// Fits into the rect without being stretched.
    bool KeepsShape() const { return mKeepsShape; }
    void SetKeepsShape(bool aKeeps) { Remake(mKeepsShape, aKeeps); }

    float FillAmount() const { return mFillAmount; }
    /// What is no number, such as a part of nothing, counts as 0.
    void SetFillAmount(float aAmount) { Remake(mFillAmount, AsPart(aAmount)); }
    EFill FillMethod() const { return mFill; }
    void SetFillMethod(EFill aFill) { Remake(mFill, aFill); }
    /// Where it begins, of those that the way of filling has.
    int32_t FillOrigin() const { return mFillOrigin; }
    void SetFillOrigin(int32_t aOrigin) { Remake(mFillOrigin, aOrigin); }
    bool FillsClockwise() const { return mFillsClockwise; }
    void SetFillsClockwise(bool aClockwise) { Remake(mFillsClockwise, aClockwise); }

    /// Pointers meet it only where it is at least so opaque, if that is above 0.
    float LeastAlpha = 0;

    void SetNativeSize();

    Wish Wants(int32_t aAxis) const override;
    bool IsHit(const Vector2 &aScreenPoint, const Camera *aCamera) const override;

protected:
    void Fill(UIMesh &aMesh) override;
    Texture *Picture() const override;

private:
    /// Corners of a part of the sprite, in its texture from 0 to 1.
    struct Part
    {
        Vector2 Min{0}, Max{1};
    };

    const Engine::Sprite *Shown() const { return mInstead ? mInstead.Get() : mSprite.Get(); }
    Engine::Rect Area() const;
    Part PartOf(const Engine::Sprite &aSprite) const;
    void FillSlices(UIMesh &aMesh, const Engine::Rect &aArea, const Part &aPart, Pixel aColor) const;
    void FillTiles(UIMesh &aMesh, const Engine::Rect &aArea, const Part &aPart, Pixel aColor) const;
    void FillPart(UIMesh &aMesh, const Engine::Rect &aArea, const Part &aPart, Pixel aColor) const;

    Ref<Engine::Sprite> mSprite, mInstead;
    EKind mKind = EKind::SIMPLE;
    bool mKeepsShape = false;
    float mFillAmount = 1;
    EFill mFill = EFill::CIRCLE;
    int32_t mFillOrigin = 0;
    bool mFillsClockwise = true;
};
}
