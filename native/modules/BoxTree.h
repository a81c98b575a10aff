#pragma once

#include <algorithm>
#include <cstdint>
#include <glm/geometric.hpp>
#include <glm/vec2.hpp>
#include <vector>

namespace Native
{
/// Finds the things near a place: a balanced tree of the boxes around them.
class BoxTree
{
public:
    struct Box
    {
        glm::dvec2 Least, Greatest;
        uint32_t Thing;
    };

    /// To be filled in before `Build`, which puts them into another order.
    std::vector<Box> Boxes;
    void Build();

    /// Calls the function for each thing whose box is closer to the place than the reach, near ones rather first. It
    /// may lower the reach as it goes.
    template <class F>
    void Near(const glm::dvec2 &aPlace, const double &aReach, F &&aFunction) const
    {
        if (!Boxes.empty()) Visit({0, 0, Boxes.size()}, aPlace, aReach, aFunction);
    }

private:
    /// Some of the boxes in a row, and the place of the box around them all.
    struct Branch
    {
        size_t Node, First, End;

        bool IsLeaf() const { return End - First <= 8; }
        Branch Left() const { return {Node * 2 + 1, First, (First + End) / 2}; }
        Branch Right() const { return {Node * 2 + 2, (First + End) / 2, End}; }
    };

    static double SquareDistance(const glm::dvec2 &aPlace, const Box &aBox)
    {
        const glm::dvec2 way = aPlace - glm::clamp(aPlace, aBox.Least, aBox.Greatest);
        return glm::dot(way, way);
    }

    template <class F>
    void Visit(const Branch &aBranch, const glm::dvec2 &aPlace, const double &aReach, F &aFunction) const
    {
        if (aBranch.IsLeaf())
        {
            for (size_t i = aBranch.First; i < aBranch.End; ++i)
                if (SquareDistance(aPlace, Boxes[i]) < aReach * aReach) aFunction(Boxes[i].Thing);
            return;
        }
        Branch near = aBranch.Left(), far = aBranch.Right();
        double nearDistance = SquareDistance(aPlace, mNodes[near.Node]);
        double farDistance = SquareDistance(aPlace, mNodes[far.Node]);
        if (farDistance < nearDistance)
        {
            std::swap(near, far);
            std::swap(nearDistance, farDistance);
        }
        if (nearDistance < aReach * aReach) Visit(near, aPlace, aReach, aFunction);
        if (farDistance < aReach * aReach) Visit(far, aPlace, aReach, aFunction);
    }

    void Build(const Branch &aBranch);

    std::vector<Box> mNodes;
};
}
