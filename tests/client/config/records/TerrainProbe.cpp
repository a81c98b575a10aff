/*
 * Expects one guide call in total: none before the callback is set, one after, and none while hide
 * is set or persistGuides cleared.
 */
#include "client/config/records/TerrainProbe.h"

#include <gtest/gtest.h>

TEST(TerrainProbe, DrawsItsGuidesUnlessTheyAreHidden)
{
    Quillmark::Tools::TerrainProbe probe;
    probe.OnDrawGuides(); // without a tool
    int drawn = 0;
    probe.DrawGuides = [&](int32_t aWay) { drawn += aWay; };
    probe.OnDrawGuides();
    probe.hide = true;
    probe.OnDrawGuides();
    probe.hide = probe.persistGuides = false;
    probe.OnDrawGuides();
    EXPECT_EQ(drawn, 1);
}
