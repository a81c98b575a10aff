#pragma once

#include "engine/ui/ScrollRect.h"

#include <algorithm>
#include <cmath>

namespace Quillmark::UI
{
/// 0 for what is endless or no number: scripts may divide by the number of gaps, which is 0 for a single row.
inline float Finite(float aValue) { return std::isfinite(aValue) ? aValue : 0; }

/// The way in which a list runs. Places along it count in units from the list's start: downwards, or to the right.
/// Across it, they count from the left, or downwards.
class Axis
{
public:
    constexpr explicit Axis(bool aIsVertical) : mAlong(aIsVertical ? 1 : 0) {}

    bool IsVertical() const { return mAlong == 1; }
    float Along(const Engine::Vector2 &aSize) const { return aSize[mAlong]; }
    float Across(const Engine::Vector2 &aSize) const { return aSize[1 - mAlong]; }
    /// With each along its axis.
    Engine::Vector2 Size(float aAlong, float aAcross) const { return Ordered(aAlong, aAcross); }

    /// The anchored position of something whose pivot and anchors are at the upper left.
    Engine::Vector2 PositionOf(float aAlong, float aAcross) const
    {
        return Ordered(aAlong, aAcross) * Engine::Vector2(1, -1);
    }

    /// The part of a list that is seen through that. Scripts and layouts may make it any size, or none that is a
    /// number; nobody has rows for more than this.
    static Engine::Vector2 ViewSize(const Engine::RectTransform &aView)
    {
        constexpr float MOST = 100'000;
        const Engine::Vector2 size = aView.Size();
        return {size.x > 0 ? std::min(size.x, MOST) : 0, size.y > 0 ? std::min(size.y, MOST) : 0};
    }
    float ViewLength(const Engine::RectTransform &aView) const { return Along(ViewSize(aView)); }

    // Of a scroll rect whose content begins where its view does, if it isn't scrolled: see `Prepare`.
    /// The place at which its view begins; below 0 while the player pulls it beyond the start.
    float ViewStart(const Engine::RectTransform &aContent) const
    {
        return Finite(Along(aContent.AnchoredPosition()) * Backwards());
    }
    void SetViewStart(Engine::RectTransform &aContent, float aPlace) const
    {
        aContent.SetAnchoredPosition(PositionFor(aContent, aPlace));
    }
    /// For lists that follow what the scroll rect tells.
    void SetViewStart(Engine::ScrollRect &aView, float aPlace) const
    {
        if (aView.Content) aView.PutContent(PositionFor(aView.Content->MakeRect(), aPlace));
    }
    /// Whether scripts can send the view there: see `ScrollRect::Obeys`.
    bool CanGo(Engine::ScrollRect &aView, float aPlace) const
    {
        if (!aView.Content) return false;
        return aView.Obeys(mAlong, (aPlace - ViewStart(aView.Content->MakeRect())) * Backwards());
    }
    /// Keeps the size across, and what of it is in view.
    void SetLength(Engine::RectTransform &aContent, float aLength) const
    {
        Engine::Vector2 size = aContent.SizeDelta();
        size[mAlong] = aLength;
        aContent.SetSizeDelta(size);
    }
    /// Has its places along the list counted from the start to its own start. It keeps its size.
    void Pin(Engine::RectTransform &aRect) const
    {
        const float length = Along(aRect.Size()), start = IsVertical() ? 1 : 0;
        Engine::Vector2 low = aRect.AnchorMin(), high = aRect.AnchorMax(), pivot = aRect.Pivot();
        low[mAlong] = high[mAlong] = pivot[mAlong] = start;
        aRect.SetAnchorMin(low);
        aRect.SetAnchorMax(high);
        aRect.SetPivot(pivot);
        SetLength(aRect, length);
    }
    /// Lets it scroll along the list only, and pins its content to the start.
    void Prepare(Engine::ScrollRect &aView) const
    {
        aView.IsVertical = IsVertical();
        aView.IsHorizontal = !IsVertical();
        if (aView.Content) Pin(aView.Content->MakeRect());
    }

private:
    Engine::Vector2 PositionFor(const Engine::RectTransform &aContent, float aPlace) const
    {
        Engine::Vector2 position = aContent.AnchoredPosition();
        position[mAlong] = aPlace * Backwards();
        return position;
    }
    Engine::Vector2 Ordered(float aAlong, float aAcross) const
    {
        return IsVertical() ? Engine::Vector2(aAcross, aAlong) : Engine::Vector2(aAlong, aAcross);
    }
    /// Contents move up or to the left as the view goes on.
    float Backwards() const { return IsVertical() ? 1 : -1; }

    int mAlong;
};
}
