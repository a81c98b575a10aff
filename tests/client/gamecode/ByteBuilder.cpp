#include "client/gamecode/ByteBuilder.h"

#include <gtest/gtest.h>

using Quillmark::Framework::Core::ByteBuilder;

TEST(ByteBuilder, GrowsUntilItFits)
{
    ByteBuilder builder;
    EXPECT_EQ(builder.Capcity(), 2048);
    builder.Append(std::string(2000, 'a'));
    builder.Append({1, 2, 3, 4}, 1, 2);
    EXPECT_EQ(builder.Length(), 2002);
    builder.Append(std::string(100, 'b'));
    EXPECT_EQ(builder.Capcity(), 4096);
    builder.Append(std::string(9000, 'c'));
    EXPECT_EQ(builder.Length(), 11102);
    EXPECT_EQ(builder.FreeSpace(), 16384 - 11102);
    EXPECT_EQ(builder.Bytes()[2001], 3);
    EXPECT_EQ(builder.Bytes()[11101], 'c');
    builder.Remove(11101);
    EXPECT_EQ(builder.Length(), 1);
    builder.Remove(5);
    EXPECT_EQ(builder.Length(), 0);
    EXPECT_THROW(builder.Append({1, 2}, 1, 2), std::out_of_range);
    EXPECT_THROW(builder.SetLength(20000), std::out_of_range);
}
