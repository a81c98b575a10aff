#pragma once

#include "engine/ui/MeshEffect.h"

namespace Engine
{
/// The graphic once more behind itself, shifted and in one colour.
class Shadow : public MeshEffect
{
public:
    const Engine::Color &Color() const { return mColor; }
    void SetColor(const Engine::Color &aColor);
    const Vector2 &Offset() const { return mOffset; }
    void SetOffset(const Vector2 &aOffset);

    void Change(UIMesh &aMesh, bool aHasDistances) override;

protected:
    /// Puts copies behind all that is there: shifted, and drawn up to another distance.
    void PutBehind(UIMesh &aMesh, std::span<const Vector2> aOffsets, float aWider = 0) const;

private:
    Engine::Color mColor{0, 0, 0, 0.5f};
    Vector2 mOffset{1, -1};
};

/// A line around the graphic, as wide as its offset.
class Outline : public Shadow
{
public:
    void Change(UIMesh &aMesh, bool aHasDistances) override;
};
}
