#pragma once

#include "engine/ui/Image.h"

namespace Quillmark::UI
{
/// An image whose corners can be moved: a ribbon, say, or a card that is seen from the side.
class SkewImage : public Engine::Image
{
public:
    /// In units, from where the corners would be. `MarkMesh` shows what was set.
    Engine::Vector3 OffsetLeftTop{}, OffsetRightTop{}, OffsetLeftButtom{}, OffsetRightButtom{};

    /// By the number of the vertex: lower left, upper left, upper right, and lower right for all others.
    const Engine::Vector3 &GetOffsetVector(int32_t aIndex) const;

protected:
    void Fill(Engine::UIMesh &aMesh) override;
};
}
