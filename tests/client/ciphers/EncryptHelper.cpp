/*
 * Sends texts, Lua code and bundles through EncryptHelper and back, from C++ and from scripts. The
 * key is shared state in Encrypt, so a test that changes it must restore it.
 */
#include "client/ciphers/EncryptHelper.h"

#include "client/ciphers/Encrypt.h"
#include "engine/lua/LuaEnvironment.h"

#include <gtest/gtest.h>

using Engine::Bytes;

TEST(EncryptHelper, TurnsTextsBackToWhatTheyWere)
{
    // The last text is not valid UTF-8, so coding has to work on plain bytes.
    for (const std::string text : {"", "12345船\n\n", "\xFF\x80 no UTF-8"})
    {
        const std::string code = EncryptHelper::EncodeStr(text);
        EXPECT_NE(code, text);
        EXPECT_EQ(EncryptHelper::DecodeStr(code), text);
    }
}

TEST(EncryptHelper, LeavesBlankLinesWhereAnArrayKeepsItsLength)
{
    const Bytes source{'r', 'e', 't', 'u', 'r', 'n', ' ', '1'};
    Bytes code = EncryptHelper::EncryptCodeStr(source), expected = source;
    // Decrypting in place keeps the array's length, which may exceed that of the source. The rest
    // becomes line breaks, which Lua skips at the end of a chunk.
    expected.resize(code.size(), '\n');
    EncryptHelper::DecryptCodeStrNoCopy(code);
    EXPECT_EQ(code, expected);

    Bytes bundle = source;
    EncryptHelper::EncryptBundleNoCopy(bundle);
    EXPECT_NE(bundle, source);
    EncryptHelper::DecryptBundleNoCopy(bundle);
    EXPECT_EQ(bundle, source);
}

TEST(EncryptHelper, UsesTheKeyOfTheBuild)
{
    const std::string code = EncryptHelper::EncodeStr("secret");
    Encrypt::SetKey(1);
    EXPECT_NE(EncryptHelper::DecodeStr(code), "secret");
    // Without this the tests that follow would run with key 1.
    Encrypt::SetKey(Encrypt::EncryptKey);
    EXPECT_EQ(EncryptHelper::DecodeStr(code), "secret");
}

TEST(EncryptHelper, ServesScripts)
{
    Engine::LuaEnvironment lua;
    lua.Run(R"lua(
        local code = EncryptHelper.EncodeStr("船")
        assert(code ~= "船" and EncryptHelper.DecodeStr(code) == "船")
        local source = EncryptHelper.DecryptCodeStrNoCopy(EncryptHelper.EncryptCodeStr("return 5"))
        assert(load(source)() == 5)
        local bundle = EncryptHelper.EncryptBundleNoCopy("bundle")
        assert(bundle ~= "bundle" and EncryptHelper.DecryptBundleNoCopy(bundle) == "bundle")
    )lua",
            "test");
}
