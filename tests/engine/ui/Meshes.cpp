/*
 * Checks that a UIMesh gives back its quads in the order they were added, whichever way each came
 * in. Four steps, each paired with the quad it should yield, are run in every order on a new mesh.
 * What Each reports is then compared corner by corner, once as built and once more after the
 * vertices were changed directly.
 */
#include "engine/ui/UIMesh.h"
#include "tests/engine/render/Stage.h"

#include <algorithm>
#include <functional>

using namespace Engine;

namespace
{
// Corners go round from the upper left to the upper right, lower right and lower left.
Quad Upright(const Vector2 &aMin, const Vector2 &aMax, Pixel aColor, float aEdge)
{
    const Vector2 extra(aEdge, 0), uvMin = aMin / 8.0f, uvMax = aMax / 8.0f;
    return {Vertex{{aMin.x, aMax.y, 0}, aColor, {uvMin.x, uvMax.y}, extra}, Vertex{{aMax, 0}, aColor, uvMax, extra},
            Vertex{{aMax.x, aMin.y, 0}, aColor, {uvMax.x, uvMin.y}, extra}, Vertex{{aMin, 0}, aColor, uvMin, extra}};
}

bool IsSame(const Vertex &aLeft, const Vertex &aRight)
{
    return aLeft.Position == aRight.Position && aLeft.Color == aRight.Color && aLeft.Uv == aRight.Uv &&
           aLeft.Extra == aRight.Extra;
}
}

TEST(UIMeshes, HaveTheCornersThatWereAddedInTheirOrderHoweverTheyKeepThem)
{
    const Quad letter = Upright({1, 2}, {3, 5}, RED, 0), soft = Upright({2, 2}, {4, 7}, GREEN, 0.5f),
               picture = Upright({-3, 1}, {2, 2}, BLUE, 0);
    Quad turned = picture;
    // Leaves the quad neither upright nor flat, and makes this corner the largest on all three
    // axes, so Max is the same in every order.
    turned[0].Position = {9, 9, 4};
    const Vertex tip{{7, 7, 0}, RED, {1, 1}};

    using Step = std::pair<std::function<void(UIMesh &)>, Quad>;
    std::vector<Step> steps{{[&](UIMesh &aMesh) {
                                 aMesh.AddLetters(std::array{letter, Quad{}});
                             },
                             letter}, // a tag has no extent
                            {[&](UIMesh &aMesh) {
                                 aMesh.AddLetters({&soft, 1});
                             },
                             soft},
                            {[](UIMesh &aMesh) {
                                 // Expected from the lower left corner on: the same way round as
                                 // Upright, from another start.
                                 aMesh.AddRect({-3, 1}, {2, 2}, Vector2(-3, 1) / 8.0f, Vector2(2, 2) / 8.0f, BLUE);
                             },
                             {picture[3], picture[0], picture[1], picture[2]}},
                            {[&](UIMesh &aMesh) { aMesh.AddQuad(turned); }, turned}};
    // Must start sorted, or next_permutation would stop before all 24 orders were seen.
    std::vector<int> order{0, 1, 2, 3};
    do
    {
        UIMesh mesh;
        std::vector<Quad> expected;
        for (int step : order)
        {
            steps[size_t(step)].first(mesh);
            expected.push_back(steps[size_t(step)].second);
        }
        for (const bool isChanged : {false, true})
        {
            if (isChanged) // a triangle comes last, after what may be changed now
            {
                mesh.Vertices().push_back(tip);
                mesh.AddTriangle(0, 1, uint32_t(mesh.Vertices().size()) - 1);
                // A triangle is reported as a quad with its last corner doubled.
                expected.push_back({expected[0][0], expected[0][1], tip, tip});
            }
            mesh.Finish();
            EXPECT_EQ(mesh.Max(), Vector3(9, 9, 4));
            std::vector<Quad> found;
            mesh.Each([&](const Quad &aQuad) { found.push_back(aQuad); });
            EXPECT_EQ(mesh.Count(), expected.size());
            EXPECT_TRUE(std::ranges::equal(found, expected,
                                           [](const Quad &aLeft, const Quad &aRight)
                                           { return std::ranges::equal(aLeft, aRight, IsSame); }));
        }
    } while (std::ranges::next_permutation(order).found);
}
