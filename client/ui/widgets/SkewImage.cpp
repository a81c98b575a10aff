#include "client/ui/widgets/SkewImage.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::UI
{
static const auto description =
    Describe<SkewImage, Image>("Quillmark.UI.SkewImage")
        .Members<&SkewImage::OffsetLeftTop, &SkewImage::OffsetRightTop, &SkewImage::OffsetLeftButtom,
                 &SkewImage::OffsetRightButtom, &SkewImage::GetOffsetVector>();

const Vector3 &SkewImage::GetOffsetVector(int32_t aIndex) const
{
    switch (aIndex)
    {
    case 0: return OffsetLeftButtom;
    case 1: return OffsetLeftTop;
    case 2: return OffsetRightTop;
    default: return OffsetRightButtom;
    }
}

void SkewImage::Fill(UIMesh &aMesh)
{
    Image::Fill(aMesh);
    int32_t index = 0;
    for (Vertex &vertex : aMesh.Vertices) vertex.Position += GetOffsetVector(index++);
}
}
