#pragma once

#include "engine/ui/MeshEffect.h"

namespace Engine
{
/// Colours a graphic from top to bottom, on top of its own colour; each letter of a label by itself.
class VerticalGradient : public MeshEffect
{
public:
    const Color &Top() const { return mTop; }
    void SetTop(const Color &aColor);
    const Color &Bottom() const { return mBottom; }
    void SetBottom(const Color &aColor);

    void Change(UIMesh &aMesh, bool aHasDistances) override;

private:
    Color mTop, mBottom;
};
}
