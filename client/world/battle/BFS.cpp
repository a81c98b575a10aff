/*
 * Looks for a way over a grid, diagonal steps included, by taking the open node with the smallest
 * F again and again. search keeps its state in openList and closeList, so one object can run only
 * one search at a time.
 */
#include "client/world/battle/BFS.h"

#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

static const auto nodes =
    Describe<BFS::Node>("BFS.Node")
        .Members<&BFS::Node::parent, &BFS::Node::pos, &BFS::Node::G, &BFS::Node::H, &BFS::Node::F>();
static const auto description = Describe<BFS>("BFS").Constructor<>().Members<&BFS::search>();

// Positions are compared exactly, so start and target must lie whole steps apart. If the target
// can't be reached, the search ends once no open node is left, and the path is empty.
BFS::Path BFS::search(const std::vector<int32_t> &aMap, const Vector2 &aMapSize, const Vector2 &aFrom,
                      const Vector2 &aTo)
{
    openList = {std::make_shared<Node>(Node{.parent = nullptr, .pos = aFrom})};
    closeList.clear();
    while (!openList.empty())
    {
        const auto nearest = GetMinFNode();
        // Copied before the erase, which makes the iterator invalid.
        const std::shared_ptr<Node> node = *nearest;
        openList.erase(nearest);
        closeList.push_back(node->pos);
        if (node->pos == aTo)
        {
            Path path{node};
            // The start is left out: from A over B to C the path is B, C. If start and target are
            // the same, it holds that one node.
            for (auto step = node->parent; step && step->parent; step = step->parent) path.insert(path.begin(), step);
            return path;
        }
        for (const std::shared_ptr<Node> &next : GetSurroundingNodes(aMap, node, aMapSize))
        {
            if (std::ranges::find(closeList, next->pos) != closeList.end()) continue;
            const auto open = std::ranges::find(openList, next->pos, &Node::pos);
            if (open == openList.end())
            {
                CalculateF(*next, aTo);
                openList.push_back(next);
            }
            else if (node->G + 1 < (*open)->G) (*open)->parent = node; // its own figures stay: the ways depend on that
        }
    }
    return {};
}

// Among equal F the earliest entry wins. The list must not be empty, as search reads through the
// result.
BFS::Path::iterator BFS::GetMinFNode() { return std::ranges::min_element(openList, {}, &Node::F); }

BFS::Path BFS::GetSurroundingNodes(const std::vector<int32_t> &aMap, const std::shared_ptr<Node> &aNode,
                                   const Vector2 &aMapSize)
{
    static constexpr Vector2 STEPS[] = {{1, 0}, {-1, 0}, {0, -1}, {0, 1}, {-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
    Path around;
    for (const Vector2 &step : STEPS)
    {
        const Vector2 place = aNode->pos + step;
        // Checked first, so that the index made in CheckAvailable can't be negative.
        const bool isInside = place.x >= 0 && place.x < aMapSize.x && place.y >= 0 && place.y < aMapSize.y;
        if (isInside && CheckAvailable(aMap, aMapSize, place.x, place.y))
            around.push_back(std::make_shared<Node>(Node{.parent = aNode, .pos = place}));
    }
    return around;
}

bool BFS::CheckAvailable(const std::vector<int32_t> &aMap, const Vector2 &aMapSize, float aRow, float aColumn)
{
    const float cell = aColumn + aMapSize.x * aRow;
    return cell < float(aMap.size()) && aMap[size_t(cell)] == 0;
}

// From (3, 1) to (0, 5), H is 3 + 4 = 7; with a parent whose G is 2, G is 3 and F is 10. The cap
// keeps H within an int32_t.
void BFS::CalculateF(Node &aNode, const Vector2 &aEnd)
{
    const Vector2 way = glm::abs(aNode.pos - aEnd);
    aNode.H = int32_t(std::min(1e6f, way.x + way.y));
    aNode.G = aNode.parent ? aNode.parent->G + 1 : 0;
    aNode.F = aNode.G + aNode.H;
}
