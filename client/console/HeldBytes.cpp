/*
 * Works out what an asset takes beside its fields, by telling its kind and adding up sizes from
 * its dimensions or element counts. Objects that aren't assets, and kinds that aren't asked for,
 * give 0. HostHeap adds the result to the object's own size.
 */
#include "client/console/HeldBytes.h"

#include "engine/assets/TextAsset.h"
#include "engine/audio/AudioClip.h"
#include "engine/render/Mesh.h"
#include "engine/render/PixelTexture.h"
#include "engine/render/RenderTexture.h"
#include "engine/text/Font.h"

namespace Quillmark::Framework
{
using namespace Engine;

namespace
{
int64_t BytesOf(const TargetForm &aForm)
{
    constexpr int64_t COLORS[] = {4, 8, 1, 2, 4}; // bytes of a pixel, by format
    const int64_t color = COLORS[size_t(aForm.Format)], depth = aForm.HasDepth ? 4 : 0;
    // With several samples, color and depth are counted once per sample beside the finished image.
    // 100 x 50 pixels of 4 bytes with depth and 4 samples take 5000 * (4 + 4 * 8) = 180,000 bytes.
    const int64_t drawnOn = aForm.Samples > 1 ? aForm.Samples * (color + depth) : depth;
    return int64_t(aForm.Width) * aForm.Height * (color * (aForm.IsCube ? 6 : 1) + drawnOn);
}

int64_t BytesOf(const Texture &aTexture)
{
    // Asked first, because a render texture is a Texture too, and its depth and samples would be
    // missed below.
    if (const auto *target = dynamic_cast<const RenderTexture *>(&aTexture)) return BytesOf(target->Form());
    const int64_t pixels = int64_t(aTexture.Width()) * aTexture.Height() * (aTexture.IsCube() ? 6 : 1);
    const bool isHereToo = dynamic_cast<const PixelTexture *>(&aTexture);
    return pixels * int64_t(sizeof(Pixel)) * (isHereToo ? 2 : 1);
}

int64_t BytesOf(const Mesh &aMesh)
{
    size_t size = aMesh.Vertices().size() * sizeof(MeshVertex) + aMesh.Holds.size() * sizeof(Mesh::Hold);
    for (const Mesh::Indices &part : aMesh.Parts()) size += part.size() * sizeof part[0];
    for (const Mesh::Shape &shape : aMesh.Shapes)
        size += (shape.Points.size() + shape.Normals.size()) * sizeof(Vector3);
    return int64_t(size);
}
}

int64_t HeldBytes(const Object &aObject)
{
    if (!aObject.Is(ClassOf<Asset>())) return 0;
    if (const auto *texture = dynamic_cast<const Texture *>(&aObject)) return BytesOf(*texture);
    if (const auto *mesh = dynamic_cast<const Mesh *>(&aObject)) return BytesOf(*mesh);
    if (const auto *file = dynamic_cast<const TextAsset *>(&aObject)) return int64_t(file->bytes().size());
    if (const auto *font = dynamic_cast<const Font *>(&aObject)) return int64_t(font->File().size());
    if (const auto *sound = dynamic_cast<const AudioClip *>(&aObject)) return sound->Sound->HeldBytes();
    return 0;
}
}
