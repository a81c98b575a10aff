#include "engine/ui/UIMesh.h"

#include <algorithm>
#include <stdexcept>
#include <string>

namespace Engine
{
void UIMesh::Clear()
{
    Vertices.clear();
    mIndices.clear();
    mQuadVertices = mCopies = 0;
}

void UIMesh::AddQuads(std::span<const Quad> aQuads)
{
    if (aQuads.empty()) return;
    const size_t first = Vertices.size();
    const Vertex *corners = aQuads.front().data();
    Vertices.insert(Vertices.end(), corners, corners + aQuads.size() * 4);
    if (first == mQuadVertices) mQuadVertices = Vertices.size();
    else
        for (auto i = uint32_t(first); i < Vertices.size(); i += 4)
            mIndices.insert(mIndices.end(), {i, i + 1, i + 2, i + 2, i + 3, i});
}

void UIMesh::SetOwn(std::span<const Quad> aQuads)
{
    Vertices.resize(mCopies);
    mQuadVertices = mCopies;
    AddQuads(aQuads);
}

void UIMesh::AddRect(const Vector2 &aMin, const Vector2 &aMax, const Vector2 &aUvMin, const Vector2 &aUvMax,
                     Pixel aColor)
{
    AddQuad({Vertex{{aMin, 0}, aColor, aUvMin}, Vertex{{aMin.x, aMax.y, 0}, aColor, {aUvMin.x, aUvMax.y}},
             Vertex{{aMax, 0}, aColor, aUvMax}, Vertex{{aMax.x, aMin.y, 0}, aColor, {aUvMax.x, aUvMin.y}}});
}

void UIMesh::Check() const
{
    const auto isMissing = [this](uint32_t aIndex) { return aIndex >= Vertices.size(); };
    if (mQuadVertices > Vertices.size() || mIndices.size() % 3 != 0 || std::ranges::any_of(mIndices, isMissing))
        throw std::out_of_range("its triangles have corners that are not among its " + std::to_string(Vertices.size()) +
                                " vertices");
}
}
