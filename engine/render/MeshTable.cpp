/*
 * Finds the renderers in a view by their boxes, first 64 at a time and then one by one. `Add`,
 * `Remove` and `Reshape` leave the measuring to `Find`, which does it before it looks. A
 * renderer's `mPlace` is its index in both `mAll` and `mBoxes`, and divided by `BLOCK` that of its
 * block, so the three lists have to change together.
 */
#include "engine/render/MeshTable.h"

#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

#include <cmath>
#include <limits>

namespace Engine
{
namespace
{
constexpr size_t BLOCK = 64; // renderers with a common box
constexpr float INFINITE = std::numeric_limits<float>::infinity();
constexpr Bounds NOWHERE{{}, Vector3(-INFINITE)};
}

void MeshTable::Add(MeshRenderer &aRenderer)
{
    aRenderer.mPlace = mAll.size();
    if (mAll.size() % BLOCK == 0) mBlocks.emplace_back();
    mAll.push_back(&aRenderer);
    mBoxes.push_back(NOWHERE); // until a camera looks for some
    Reshape(aRenderer);
}

void MeshTable::Remove(MeshRenderer &aRenderer)
{
    const size_t place = aRenderer.mPlace;
    mAll[place] = mAll.back();
    mAll[place]->mPlace = place;
    mBoxes[place] = mBoxes.back();
    // One block gets another box, the other loses one. With 65 renderers, removing place 3 moves
    // number 64 there, and block 1, now empty, is dropped below.
    mBlocks[place / BLOCK].IsOld = mBlocks.back().IsOld = true;
    mAll.pop_back();
    mBoxes.pop_back();
    if (mAll.size() % BLOCK == 0) mBlocks.pop_back();
}

void MeshTable::Reshape(MeshRenderer &aRenderer) { mMoved.Follow(aRenderer.Transform()); }

void MeshTable::Measure(size_t aPlace)
{
    const Bounds bounds = mAll[aPlace]->Bounds();
    // One infinite or NaN box would spoil the common box of its whole block, so it counts as
    // nowhere.
    const Vector3 reach = glm::abs(bounds.Center) + bounds.Extents;
    mBoxes[aPlace] = std::isfinite(reach.x + reach.y + reach.z) ? bounds : NOWHERE;
    mBlocks[aPlace / BLOCK].IsOld = true;
}

void MeshTable::Measure(Block &aBlock, size_t aFirst) const
{
    Vector3 min(INFINITE), max(-INFINITE);
    for (size_t i = aFirst, end = std::min(aFirst + BLOCK, mBoxes.size()); i < end; ++i)
    {
        if (mBoxes[i].Extents.x < 0) continue;
        min = glm::min(min, mBoxes[i].Center - mBoxes[i].Extents);
        max = glm::max(max, mBoxes[i].Center + mBoxes[i].Extents);
    }
    aBlock = {NOWHERE, false};
    if (min.x > max.x) return;
    // Where one is far away, the sums lose what its neighbours are small against.
    constexpr float ROUNDING = 1e-6f;
    // Adds a millionth of the largest coordinate: at 1000000, where floats are 0.0625 apart, the
    // box grows by 1.
    aBlock.Around = {(min + max) * 0.5f, (max - min) * 0.5f + glm::max(glm::abs(min), glm::abs(max)) * ROUNDING};
}

void MeshTable::Renew()
{
    for (const Ref<Transform> &transform : mMoved.TakeMoved())
    {
        if (!transform) continue;
        // One object may have several of them. Inactive ones are left out, since their `mPlace`
        // may belong to another by now.
        for (Component *component : transform->Owner().Components())
            if (auto *renderer = dynamic_cast<MeshRenderer *>(component); renderer && renderer->IsActive())
                Measure(renderer->mPlace);
    }
}

void MeshTable::Find(const View &aView, std::vector<Drawable *> &aFound)
{
    // Has to come first, as it marks the blocks whose boxes are then measured again below.
    Renew();
    for (size_t block = 0; block < mBlocks.size(); ++block)
    {
        const size_t first = block * BLOCK;
        if (mBlocks[block].IsOld) Measure(mBlocks[block], first);
        if (!aView.Sees(mBlocks[block].Around)) continue;
        for (size_t i = first, end = std::min(first + BLOCK, mAll.size()); i < end; ++i)
            if (aView.Sees(mBoxes[i])) aFound.push_back(mAll[i]);
    }
}
}
