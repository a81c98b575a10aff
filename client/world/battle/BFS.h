#pragma once

#include "engine/core/Maths.h"

#include <memory>
#include <vector>

/// Finds ways over a small grid of cells, by what they still seem to need; also across corners. Cells are numbered
/// along y, column by column.
class BFS
{
public:
    struct Node
    {
        std::shared_ptr<Node> parent;
        Engine::Vector2 pos{};
        /// Steps from the beginning, those that it seems to need to the end, and both.
        int32_t G = 0, H = 0, F = 0;
    };
    using Path = std::vector<std::shared_ptr<Node>>;

    /// From the first step up to the end; empty if there is no way. Cells that have 0 in the map are free.
    Path search(const std::vector<int32_t> &aMap, const Engine::Vector2 &aMapSize, const Engine::Vector2 &aFrom,
                const Engine::Vector2 &aTo);

private:
    /// The first of the open cells that seem to be nearest to the goal.
    Path::iterator GetMinFNode();
    static Path GetSurroundingNodes(const std::vector<int32_t> &aMap, const std::shared_ptr<Node> &aNode,
                                    const Engine::Vector2 &aMapSize);
    static bool CheckAvailable(const std::vector<int32_t> &aMap, const Engine::Vector2 &aMapSize, float aRow,
                               float aColumn);
    static void CalculateF(Node &aNode, const Engine::Vector2 &aEnd);

    Path openList;
    std::vector<Engine::Vector2> closeList;
};
