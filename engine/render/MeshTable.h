#pragma once

#include "engine/render/View.h"
#include "engine/scene/Follower.h"

namespace Engine
{
class Drawable;
class MeshRenderer;

/// Finds the active mesh renderers that are in a view. Those that stand still cost next to nothing, however many there
/// are, provided that neighbours were made one after the other, as the tiles of a map are.
class MeshTable
{
public:
    void Add(MeshRenderer &aRenderer);
    void Remove(MeshRenderer &aRenderer);
    /// It shows something of another size. Its movements are noticed without that.
    void Reshape(MeshRenderer &aRenderer);

    void Find(const View &aView, std::vector<Drawable *> &aFound);

private:
    /// Around the boxes of some neighbours.
    struct Block
    {
        Bounds Around;
        bool IsOld = true;
    };

    void Renew();
    void Measure(size_t aPlace);
    void Measure(Block &aBlock, size_t aFirst) const;

    std::vector<MeshRenderer *> mAll;
    std::vector<Bounds> mBoxes; // one for each renderer
    std::vector<Block> mBlocks;
    Follower mMoved;
};
}
