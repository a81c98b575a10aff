/*
 * Reads gradients from JSON keys and compares the colour found at a time with the expected one.
 * Without keys it is white, and outside the keys the nearest one counts.
 */
#include "engine/animation/Gradient.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using namespace Engine;

TEST(Gradients, GoFromColourToColour)
{
    struct Case
    {
        const char *Keys;
        float Time;
        Color Found;
    };
    // The mixed values are halves, which floats hold exactly, so plain equality will do. Of two
    // keys at one time the later given wins, and a time that is NAN gives the first colour.
    const Case cases[] = {
        {"[]", 0.5f, {1, 1, 1, 1}},
        {R"([[0.5, "#ff0000"]])", 0, {1, 0, 0, 1}},
        {R"([[1, "#0000ff00"], [0.5, "#ff0000"]])", 0.75f, {0.5f, 0, 0.5f, 0.5f}}, // in any order
        {R"([[1, "#0000ff00"], [0.5, "#ff0000"]])", 2, {0, 0, 1, 0}},
        {R"([[0, "#ff0000"], [0.5, "#00ff00"], [0.5, "#0000ff"]])", 0.5f, {0, 0, 1, 1}}, // at once
        {R"([[0, "#ff0000"], [1, "#00ff00"]])", NAN, {1, 0, 0, 1}},
    };
    const JsonReader reader([](const std::string &, const Class &) { return nullptr; });
    for (const auto &[keys, time, found] : cases)
    {
        Gradient gradient;
        reader.Read(ParseJson(keys), TypeOf<Gradient>(), &gradient);
        EXPECT_EQ(gradient.Evaluate(time), found) << keys << time;
    }
    EXPECT_THROW(Gradient(std::vector<Gradient::Key>{{NAN, {}}}), std::invalid_argument);
}
