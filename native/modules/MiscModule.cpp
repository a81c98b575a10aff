/*
 * Gives Lua scripts conversions between bytes and hexadecimal or Base64 text, digests, a checksum
 * and two clocks. Each function reads its arguments from the Lua stack, raises a Lua error if they
 * don't fit, and pushes one result. All are registered through LuaEntry, so a standard exception
 * from the work below also reaches the script as a Lua error. Only the running time depends on
 * shared state, a starting point that initLuaBridge sets anew.
 */
#include "engine/coding/Base64.h"
#include "engine/coding/Digest.h"
#include "engine/coding/Hex.h"
#include "native/Native.h"
#include "native/modules/LuaClass.h"

#include <atomic>
#include <chrono>
#include <string>
#include <string_view>
#include <zlib.h>

namespace Native
{
namespace
{
using Clock = std::chrono::steady_clock;
// Set as the program loads and again by initLuaBridge. Being atomic, it can be set on one thread
// while a script reads it on another.
std::atomic<Clock::time_point> begin = Clock::now();

const uint8_t *Bytes(std::string_view aText) { return reinterpret_cast<const uint8_t *>(aText.data()); }

// Takes both cases and gives -1 for what is no digit, which FromHex turns into an error: 'b' gives
// 98 - 97 + 10 = 11.
int DigitOf(char aLetter)
{
    if (aLetter >= '0' && aLetter <= '9') return aLetter - '0';
    if (aLetter >= 'a' && aLetter <= 'f') return aLetter - 'a' + 10;
    if (aLetter >= 'A' && aLetter <= 'F') return aLetter - 'A' + 10;
    return -1;
}

int ToHex(lua_State *aState) { return PushText(aState, Engine::ToHex(TextAt(aState, 1))); }

int FromHex(lua_State *aState)
{
    const std::string_view text = TextAt(aState, 1);
    // Must come before the loop, which reads two letters at a time and would go past the end of an
    // odd text. An empty text passes and gives an empty string.
    luaL_argcheck(aState, text.size() % 2 == 0, 1, "must have two digits for each byte");
    std::string bytes;
    for (size_t place = 0; place < text.size(); place += 2)
    {
        const int high = DigitOf(text[place]), low = DigitOf(text[place + 1]);
        luaL_argcheck(aState, high >= 0 && low >= 0, 1, "must be hexadecimal digits");
        // The first digit is the upper half of the byte: "4f" gives 4 << 4 | 15 = 79.
        bytes += char(high << 4 | low);
    }
    return PushText(aState, bytes);
}

int ToBase64(lua_State *aState) { return PushText(aState, Engine::ToBase64(TextAt(aState, 1))); }

int FromBase64(lua_State *aState)
{
    const auto bytes = Engine::FromBase64(TextAt(aState, 1));
    luaL_argcheck(aState, bytes.has_value(), 1, "must be Base64");
    return PushText(aState, *bytes);
}

int Md5(lua_State *aState) { return PushText(aState, Engine::Digest::Of("MD5", TextAt(aState, 1))); }
int Sha256(lua_State *aState) { return PushText(aState, Engine::Digest::Of("SHA256", TextAt(aState, 1))); }

int Checksum(lua_State *aState)
{
    const std::string_view bytes = TextAt(aState, 1);
    // The checksum of what came before may be handed in, so a long text can be summed in pieces:
    // crc32(b, crc32(a)) equals crc32(a .. b).
    const auto before = uLong(luaL_optinteger(aState, 2, 0));
    lua_pushinteger(aState, lua_Integer(crc32_z(before, Bytes(bytes), bytes.size())));
    return 1;
}

template <class Duration>
int PushMilliseconds(lua_State *aState, Duration aTime)
{
    // Converts to a floating-point count, so parts of a millisecond are kept: 1500 microseconds
    // give 1.5.
    lua_pushnumber(aState, std::chrono::duration<lua_Number, std::milli>(aTime).count());
    return 1;
}

int RunTime(lua_State *aState) { return PushMilliseconds(aState, Clock::now() - begin.load()); }
int WallTime(lua_State *aState)
{
    // Counts from the start of 1970 and can jump when the system's time is set, unlike the steady
    // clock of RunTime.
    return PushMilliseconds(aState, std::chrono::system_clock::now().time_since_epoch());
}
}
}

void initLuaBridge() { Native::begin = Native::Clock::now(); }

int luaopen_misc(lua_State *aState)
{
    using namespace Native;
    const luaL_Reg functions[] = {{"toHex", LuaEntry<ToHex>},       {"fromHex", LuaEntry<FromHex>},
                                  {"toBase64", LuaEntry<ToBase64>}, {"fromBase64", LuaEntry<FromBase64>},
                                  {"crc32", LuaEntry<Checksum>},    {"md5", LuaEntry<Md5>},
                                  {"sha256", LuaEntry<Sha256>},     {"runTime", LuaEntry<RunTime>},
                                  {"wallTime", LuaEntry<WallTime>}, {nullptr, nullptr}};
    luaL_newlib(aState, functions);
    return 1;
}
