/*
 * Calls the cipher functions of the native library and checks that they undo each other, still
 * produce the bytes stored earlier and leave foreign data as it was. The fixture sets one key
 * before each test, except in the last one, which needs a process without a key. NATIVE makes a
 * library function callable by its name in the scope where it stands.
 */
#include "NativeTest.h"

#include <algorithm>
#include <numeric>

namespace
{
using Bytes = std::vector<uint8_t>;

class Cipher : public NativeTest
{
protected:
    Cipher() { Encrypt_SetKey(0x5C3D82F9); }

    // Copies the result at once, so the tests don't depend on how long the library keeps its
    // memory.
    Bytes Coded(const Bytes &aClear)
    {
        int32_t length = 0;
        const uint8_t *coded = Encrypt_Coding(aClear.data(), int32_t(aClear.size()), &length);
        return {coded, coded + length};
    }

    NATIVE(Encrypt_SetKey);
    NATIVE(Encrypt_Coding);
    NATIVE(Encrypt_Decoding);
    NATIVE(Encrypt_DecodingNoCopy);
    NATIVE(Encrypt_FreeMemory);
    NATIVE(Encrypt_SafeClear);
    NATIVE(Encrypt_File);
    NATIVE(BasicEncrypt);
    NATIVE(BasicDecrypt);
};

class WithoutKey : public NativeTest
{
};
}

TEST_F(Cipher, DeciphersWhatItEnciphered)
{
    // Nothing, a single byte, the sizes around 16, and a large one.
    for (const size_t size : {0, 1, 15, 16, 17, 100'000})
    {
        Bytes clear(size);
        std::iota(clear.begin(), clear.end(), uint8_t(0));
        const Bytes coded = Coded(clear);
        // The same text must come out differently each time, even when it is empty.
        EXPECT_NE(coded, Coded(clear)) << "two texts with one key stream, of length " << size;

        int32_t length = -1;
        const uint8_t *decoded = Encrypt_Decoding(coded.data(), int32_t(coded.size()), &length);
        EXPECT_EQ(Bytes(decoded, decoded + length), clear);

        Bytes inPlace = coded;
        const int32_t shorter = Encrypt_DecodingNoCopy(inPlace.data(), int32_t(inPlace.size()));
        // A negative length would turn into a huge size_t and fail here, before the resize.
        EXPECT_LT(size_t(shorter), coded.size());
        inPlace.resize(size_t(shorter));
        EXPECT_EQ(inPlace, clear);
        Encrypt_FreeMemory();
    }
    Coded({1, 2, 3});
    Encrypt_SafeClear();
}

TEST_F(Cipher, ReadsWhatWasStoredBefore)
{
    const Bytes clear{'V', 'e', 's', 'p', 'e', 'r'};
    Bytes coded(clear.size() + 16);
    EXPECT_EQ(Encrypt_File(clear.data(), int64_t(clear.size()), coded.data()), int64_t(coded.size()));
    // 6 bytes of text and 16 more make these 22. Unlike Encrypt_Coding, Encrypt_File has to give
    // the same bytes each time. If this fails, files written earlier can no longer be read.
    const Bytes stored{0xe5, 0x56, 0x63, 0x01, 0x06, 0x11, 0x0f, 0x3d, 0xd1, 0x3d, 0xf8,
                       0xed, 0xf1, 0xcc, 0xb6, 0x56, 0xc9, 0x56, 0x8e, 0xab, 0xec, 0xf4};
    EXPECT_EQ(coded, stored);
}

TEST_F(Cipher, LeavesOtherDataAlone)
{
    // Two texts too short for a header and one long enough, so that both ways of recognising
    // foreign data are tried.
    for (const std::string text : {"", "short", "a text that is long enough to have a header"})
    {
        const ExpectedLine warning("never enciphered");
        Bytes data(text.begin(), text.end());
        EXPECT_EQ(Encrypt_DecodingNoCopy(data.data(), int32_t(data.size())), int32_t(text.size()));
        EXPECT_TRUE(std::ranges::equal(data, text));
    }
    const ExpectedLine warning("never enciphered");
    int32_t length = -1;
    EXPECT_EQ(Encrypt_Decoding(nullptr, 0, &length), nullptr);
    EXPECT_EQ(length, 0);
}

TEST_F(Cipher, KeepsTheLengthWhereAskedTo)
{
    const Bytes clear(100, 7);
    Bytes data = clear;
    BasicEncrypt(data.data(), 100, 33);
    EXPECT_TRUE(std::equal(data.begin(), data.begin() + 33, clear.begin()));
    // Compares bytes 33 to 49 with the first 17 of the clear text, which serve as well because all
    // are 7.
    EXPECT_FALSE(std::equal(data.begin() + 33, data.begin() + 50, clear.begin()));
    BasicDecrypt(data.data(), 100, 33);
    EXPECT_EQ(data, clear);

    const ExpectedLine warning("outside of the data");
    // Starting at 101 in 100 bytes must bring a warning. A start of 33 above left the first 33
    // bytes as they were.
    BasicEncrypt(data.data(), 100, 101);
}

TEST_F(WithoutKey, ItSaysSoAndFails)
{
    // This style starts the program anew for the death test rather than just forking.
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // a process in which no other test has set one
    const auto encipher = []
    {
        NATIVE(Encrypt_Coding);
        int32_t length = -1;
        // The exit code carries the outcome to the parent: 0 if there was neither a result nor a
        // length.
        std::exit(Encrypt_Coding(nullptr, 0, &length) == nullptr && length == 0 ? 0 : 1);
    };
    EXPECT_EXIT(encipher(), testing::ExitedWithCode(0), "the cipher has no key");
}
