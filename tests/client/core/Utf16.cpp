/*
 * Converts between UTF-8 and UTF-16 and expects U+FFFD wherever the input is malformed.
 */
#include "client/core/Utf16.h"

#include <gtest/gtest.h>

TEST(Utf16, KeepsTextsAndMarksWhatIsNone)
{
    using namespace Quillmark;
    const std::string text = "aë船\U0001F6A2";
    EXPECT_EQ(ToUtf16(text), u"aë船\U0001F6A2");
    EXPECT_EQ(FromUtf16(ToUtf16(text)), text);
    for (const char *none : {"\x80", "\xC0\x80", "\xE8\x88"})
        EXPECT_TRUE(ToUtf16(std::string("a") + none + "b").starts_with(u"a\uFFFD"));
    EXPECT_EQ(ToUtf16("a\xFF"
                      "b"),
              u"a\uFFFDb");
    // D83D needs a low half right behind it and DEA2 a high one before.
    const char16_t half[] = {u'a', 0xD83D, u'b', 0xDEA2, 0xD83D};
    EXPECT_EQ(FromUtf16({half, 5}), "a\uFFFDb\uFFFD\uFFFD");
}
