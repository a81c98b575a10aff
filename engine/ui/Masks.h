#pragma once

#include "engine/ui/UIPart.h"

namespace Engine
{
class Camera;

/// May keep pointers from graphics on its object and below.
class IPointerFilter
{
public:
    /// Whether a pointer at that place gets through. Without a camera, the canvas lies over the screen.
    virtual bool LetsThrough(const Vector2 &aScreenPoint, const Camera *aCamera) const = 0;
    /// It does so because nothing is drawn there: graphics that masks don't cut are met all the same.
    virtual bool IsMask() const { return false; }

protected:
    ~IPointerFilter() = default;
};

/// Shows what is below its object only within its rect. It costs nothing, but can't be turned.
class RectMask : public UIPart, public IPointerFilter
{
public:
    bool IsMask() const override { return true; }
    bool LetsThrough(const Vector2 &aScreenPoint, const Camera *aCamera) const override;
    void OnEnable() override;
    void OnDisable() override;
};

/// Shows what is below its object only where the graphic on the object is: a round frame for a portrait, say.
class Mask : public UIPart, public IPointerFilter
{
public:
    bool IsMask() const override { return true; }
    bool ShowsGraphic() const { return mShowsGraphic; }
    void SetShowsGraphic(bool aShows);

    bool LetsThrough(const Vector2 &aScreenPoint, const Camera *aCamera) const override;
    void OnEnable() override;
    void OnDisable() override;

private:
    bool mShowsGraphic = true;
};
}
