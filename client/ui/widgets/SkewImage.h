#pragma once

#include "engine/ui/Image.h"

namespace Quillmark::UI
{
/// An image whose corners can be moved: a ribbon, say, or a card that is seen from the side.
class SkewImage : public Engine::Image
{
public:
    // How far each corner is from where it would be, in units. They go by the numbers of their vertices: lower left,
    // upper left, upper right, and lower right for all others.
    const Engine::Vector3 &GetOffsetVector(int32_t aIndex) const { return mOffsets[std::min(uint32_t(aIndex), 3u)]; }
    void SetOffsetVector(int32_t aIndex, const Engine::Vector3 &aOffset);

    /// Of one corner.
    template <int32_t Index>
    const Engine::Vector3 &Offset() const
    {
        return GetOffsetVector(Index);
    }
    template <int32_t Index>
    void SetOffset(const Engine::Vector3 &aOffset)
    {
        SetOffsetVector(Index, aOffset);
    }

protected:
    void Fill(Engine::UIMesh &aMesh) override;

private:
    std::array<Engine::Vector3, 4> mOffsets{};
};
}
