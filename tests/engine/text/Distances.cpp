/*
 * Checks ToDistances against shapes whose distances can be calculated. Each shape is drawn as
 * coverage per pixel, turned into distances, and these are compared with the formula it was drawn
 * from, by the worst slip and by the mean one.
 */
#include "engine/text/Distances.h"

#include "engine/text/Letters.h"

#include <functional>
#include <gtest/gtest.h>

using namespace Engine;

TEST(Distances, AreThoseOfTheShapeThatWasDrawn)
{
    constexpr int32_t WIDTH = 40, HEIGHT = 36, ROW = 48, REACH = Letters::DISTANCE_REACH;
    const Vector2 middle(19.3f, 18.6f);
    const auto box = [&](Vector2 aPoint, Vector2 aExtents) // turned by 20 degrees
    {
        // Along the box's own axes the distance is simple. With extents of 14 and 9, a point 17
        // across and 13 up is beyond by 3 and 4, so 5 outside; the middle gives -9, the way to the
        // nearest side.
        const Vector2 way = aPoint - middle, across(0.9397f, 0.3420f), up(-0.3420f, 0.9397f);
        const Vector2 beyond = glm::abs(Vector2(glm::dot(way, across), glm::dot(way, up))) - aExtents;
        return glm::length(glm::max(beyond, 0.0f)) + std::min(std::max(beyond.x, beyond.y), 0.0f);
    };
    // How far outside the shape a point is.
    const std::pair<const char *, std::function<float(Vector2)>> shapes[] = {
        {"a disc", [&](Vector2 aPoint) { return glm::distance(aPoint, middle) - 13.4f; }},
        {"a ring", [&](Vector2 aPoint) { return std::abs(glm::distance(aPoint, middle) - 11.7f) - 1.5f; }},
        {"a box", [&](Vector2 aPoint) { return box(aPoint, Vector2(14, 9)); }},
        {"a stroke", [&](Vector2 aPoint) { return box(aPoint, Vector2(15, 1)); }},
    };
    for (const auto &[name, outside] : shapes)
    {
        constexpr int32_t FINE = 16;                           // points to a side of each pixel
        std::vector<uint8_t> drawn(size_t(ROW * HEIGHT), 255); // what is behind the rows doesn't count
        for (int32_t y = 0; y < HEIGHT; ++y)
            for (int32_t x = 0; x < WIDTH; ++x)
            {
                int32_t covered = 0;
                for (int32_t i = 0; i < FINE * FINE; ++i)
                    covered += outside(Vector2(x, y) + (Vector2(i % FINE, i / FINE) + 0.5f) / float(FINE)) < 0;
                // A pixel wholly inside counts 256 points, one more than a byte holds.
                drawn[size_t(y * ROW + x)] = uint8_t(std::min(covered, 255));
            }
        const std::vector<uint8_t> distances = ToDistances(drawn.data(), WIDTH, HEIGHT, ROW);
        ASSERT_EQ(distances.size(), size_t((WIDTH + 2 * REACH) * (HEIGHT + 2 * REACH)));
        float most = 0, sum = 0;
        for (size_t i = 0; i < distances.size(); ++i)
        {
            const Vector2 pixel(int32_t(i) % (WIDTH + 2 * REACH), int32_t(i) / (WIDTH + 2 * REACH));
            // The result has a margin of REACH on each side, so its pixels are moved back by that
            // much to meet the drawing.
            const float expected = std::clamp(outside(pixel + 0.5f - float(REACH)), -float(REACH), float(REACH));
            // 128 stands for the edge and larger bytes for the inside: 64 means half of REACH
            // outside.
            const float slip = std::abs((128 - float(distances[i])) * REACH / 128 - expected);
            most = std::max(most, slip);
            sum += slip;
        }
        EXPECT_LT(most, 0.5f) << name;
        EXPECT_LT(sum / float(distances.size()), 0.05f) << name;
    }
}
