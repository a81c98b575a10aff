/*
 * Checks the sums that tell where each row of a list begins and which row lies at a given place.
 */
#include "client/ui/lists/rows/RowLengths.h"

#include <gtest/gtest.h>

using Quillmark::UI::RowLengths;

TEST(RowLengths, TellWhereRowsAreAndWhichIsAtAPlace)
{
    RowLengths rows;
    EXPECT_EQ(rows.Total(), 0);
    EXPECT_EQ(rows.At(5), -1);

    rows.Assign(100'000, 110.1f);
    const double end = 100'000 * double(110.1f);
    EXPECT_NEAR(rows.Total(), end, 0.01); // nothing is lost on the way
    EXPECT_EQ(rows.At(end - 1), 99'999);
    EXPECT_EQ(rows.At(1e9), 99'999);
    EXPECT_EQ(rows.At(-1), 0);

    rows.Assign(3, 10);
    EXPECT_EQ(rows.Total(), 30);
    EXPECT_TRUE(rows.Set(1, 50));
    // Set tells whether the length has changed.
    EXPECT_FALSE(rows.Set(1, 50));
    EXPECT_TRUE(rows.Set(0, 0)); // after a later one
    EXPECT_EQ(rows.Start(1), 0);
    EXPECT_EQ(rows.Start(2), 50);
    EXPECT_EQ(rows.Total(), 60);
    // The rows now begin at 0, 0 and 50, so 49.9 still belongs to row 1 and 50 to row 2.
    EXPECT_EQ(rows.At(49.9), 1);
    EXPECT_EQ(rows.At(50), 2);
    rows.Assign(-3, 10);
    EXPECT_EQ(rows.Count(), 0);
}
