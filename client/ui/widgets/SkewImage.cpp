/*
 * Shifts each vertex of an ordinary image by an offset kept for its corner. A changed offset marks
 * the mesh, and a fill lets the base image lay out its vertices before the offsets are added.
 */
#include "client/ui/widgets/SkewImage.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::UI
{
static const auto description = Describe<SkewImage, Image>("Quillmark.UI.SkewImage")
                                    .Property<&SkewImage::Offset<0>, &SkewImage::SetOffset<0>>("OffsetLeftButtom")
                                    .Property<&SkewImage::Offset<1>, &SkewImage::SetOffset<1>>("OffsetLeftTop")
                                    .Property<&SkewImage::Offset<2>, &SkewImage::SetOffset<2>>("OffsetRightTop")
                                    .Property<&SkewImage::Offset<3>, &SkewImage::SetOffset<3>>("OffsetRightButtom")
                                    .Members<&SkewImage::GetOffsetVector>();

void SkewImage::SetOffsetVector(int32_t aIndex, const Vector3 &aOffset)
{
    constexpr float UNSEEN = 1e-10f;
    const Vector3 way = aOffset - GetOffsetVector(aIndex);
    // The squared length is compared, so moves shorter than 0.00001 units are dropped and cost no
    // new mesh.
    if (glm::dot(way, way) < UNSEEN) return;
    // A negative index turns into a huge unsigned one and lands on corner 3, as in the getter.
    mOffsets[std::min(uint32_t(aIndex), 3u)] = aOffset;
    MarkMesh();
}

void SkewImage::Fill(UIMesh &aMesh)
{
    Image::Fill(aMesh);
    int32_t index = 0;
    for (Vertex &vertex : aMesh.Vertices()) vertex.Position += GetOffsetVector(index++);
}
}
