/*
 * Checks the module's checksums, digests and encodings against known results, its refusal of
 * malformed input, and its clocks. The scripts run in the fixture's Lua environment, and a failed
 * assertion there fails the test. Conversions are tried in both directions.
 */
#include "Module.h"

namespace
{
class Misc : public ModuleTest
{
protected:
    Misc() : ModuleTest("misc", "luaopen_misc") {}
};
}

TEST_F(Misc, GivesThePublishedValues)
{
    // A checksum given as second argument is carried on, so a text may come in pieces: "12345" and
    // then "6789" give the value of the whole.
    Run(R"lua(
        assert(misc.crc32("123456789") == 0xcbf43926)
        assert(misc.crc32("6789", misc.crc32("12345")) == 0xcbf43926)
        assert(misc.md5("") == "d41d8cd98f00b204e9800998ecf8427e")
        assert(misc.sha256("abc") == "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad")
        for text, code in pairs({ [""] = "", f = "Zg==", fo = "Zm8=", foo = "Zm9v", ["\0\xff\xfe"] = "AP/+" }) do
            assert(misc.toBase64(text) == code and misc.fromBase64(code) == text)
        end
        assert(misc.toHex("\0\xaf9") == "00af39" and misc.fromHex("00aF39") == "\0\xaf9")
    )lua");
    ExpectErrors({
        {"misc.fromBase64('Zg=')", "must be Base64"},
        {"misc.fromBase64('Zg==Zg==')", "must be Base64"},
        {"misc.fromBase64('=')", "must be Base64"},
        {"misc.fromBase64(' Zg=')", "must be Base64"},
        {"misc.fromHex('abc')", "two digits for each byte"},
        {"misc.fromHex('0x')", "must be hexadecimal digits"},
        {"misc.md5({})", "string expected, got table"},
    });
}

TEST_F(Misc, TellsTheTime)
{
    const Engine::Entry<void()> begin{"native", "initLuaBridge"};
    Run("before = misc.runTime()");
    begin();
    // Since os.time drops the fraction of a second, the two may differ by almost 1 even when read
    // together.
    Run(R"lua(
        local now = misc.runTime()
        assert(now >= 0 and misc.runTime() >= now)
        assert(math.abs(misc.wallTime() / 1000 - os.time()) < 2)
    )lua");
}
