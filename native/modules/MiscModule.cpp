#include "native/Native.h"
#include "native/modules/LuaClass.h"

#include <atomic>
#include <chrono>
#include <openssl/evp.h>
#include <string>
#include <string_view>
#include <zlib.h>

namespace Native
{
namespace
{
using Clock = std::chrono::steady_clock;
std::atomic<Clock::time_point> begin = Clock::now();

std::string_view TextAt(lua_State *aState, int aIndex)
{
    size_t length = 0;
    const char *text = luaL_checklstring(aState, aIndex, &length);
    return {text, length};
}

const uint8_t *Bytes(std::string_view aText) { return reinterpret_cast<const uint8_t *>(aText.data()); }

int Push(lua_State *aState, std::string_view aText)
{
    lua_pushlstring(aState, aText.data(), aText.size());
    return 1;
}

std::string Hex(std::string_view aBytes)
{
    constexpr char DIGITS[] = "0123456789abcdef";
    std::string text;
    text.reserve(aBytes.size() * 2);
    for (const char byte : aBytes)
    {
        text += DIGITS[uint8_t(byte) >> 4];
        text += DIGITS[uint8_t(byte) & 15];
    }
    return text;
}

int DigitOf(char aLetter)
{
    if (aLetter >= '0' && aLetter <= '9') return aLetter - '0';
    if (aLetter >= 'a' && aLetter <= 'f') return aLetter - 'a' + 10;
    if (aLetter >= 'A' && aLetter <= 'F') return aLetter - 'A' + 10;
    return -1;
}

int ToHex(lua_State *aState) { return Push(aState, Hex(TextAt(aState, 1))); }

int FromHex(lua_State *aState)
{
    const std::string_view text = TextAt(aState, 1);
    luaL_argcheck(aState, text.size() % 2 == 0, 1, "must have two digits for each byte");
    std::string bytes;
    for (size_t place = 0; place < text.size(); place += 2)
    {
        const int high = DigitOf(text[place]), low = DigitOf(text[place + 1]);
        luaL_argcheck(aState, high >= 0 && low >= 0, 1, "must be hexadecimal digits");
        bytes += char(high << 4 | low);
    }
    return Push(aState, bytes);
}

int ToBase64(lua_State *aState)
{
    const std::string_view bytes = TextAt(aState, 1);
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0'); // the end is written too
    EVP_EncodeBlock(reinterpret_cast<uint8_t *>(text.data()), Bytes(bytes), int(bytes.size()));
    return Push(aState, std::string_view(text).substr(0, text.size() - 1));
}

int FromBase64(lua_State *aState)
{
    constexpr const char *DIGITS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    const std::string_view text = TextAt(aState, 1);
    const size_t filling = text.ends_with("==") ? 2 : text.ends_with('='), length = text.size() - filling;
    const bool isValid = text.size() % 4 == 0 && text.find_first_not_of(DIGITS) >= length;
    luaL_argcheck(aState, isValid, 1, "must be Base64");
    std::string bytes(text.size() / 4 * 3, '\0');
    EVP_DecodeBlock(reinterpret_cast<uint8_t *>(bytes.data()), Bytes(text), int(text.size()));
    return Push(aState, std::string_view(bytes).substr(0, bytes.size() - filling));
}

template <const EVP_MD *(*Kind)()>
int Digest(lua_State *aState)
{
    const std::string_view bytes = TextAt(aState, 1);
    uint8_t digest[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    if (!EVP_Digest(bytes.data(), bytes.size(), digest, &length, Kind(), nullptr))
        return luaL_error(aState, "this digest can't be computed here");
    return Push(aState, Hex({reinterpret_cast<const char *>(digest), length}));
}

int Checksum(lua_State *aState)
{
    const std::string_view bytes = TextAt(aState, 1);
    const auto before = uLong(luaL_optinteger(aState, 2, 0));
    lua_pushinteger(aState, lua_Integer(crc32_z(before, Bytes(bytes), bytes.size())));
    return 1;
}

template <class Duration>
int PushMilliseconds(lua_State *aState, Duration aTime)
{
    lua_pushnumber(aState, std::chrono::duration<lua_Number, std::milli>(aTime).count());
    return 1;
}

int RunTime(lua_State *aState) { return PushMilliseconds(aState, Clock::now() - begin.load()); }
int WallTime(lua_State *aState)
{
    return PushMilliseconds(aState, std::chrono::system_clock::now().time_since_epoch());
}
}
}

void initLuaBridge() { Native::begin = Native::Clock::now(); }

int luaopen_misc(lua_State *aState)
{
    using namespace Native;
    const luaL_Reg functions[] = {{"toHex", LuaEntry<ToHex>},
                                  {"fromHex", LuaEntry<FromHex>},
                                  {"toBase64", LuaEntry<ToBase64>},
                                  {"fromBase64", LuaEntry<FromBase64>},
                                  {"crc32", LuaEntry<Checksum>},
                                  {"md5", LuaEntry<Digest<EVP_md5>>},
                                  {"sha256", LuaEntry<Digest<EVP_sha256>>},
                                  {"runTime", LuaEntry<RunTime>},
                                  {"wallTime", LuaEntry<WallTime>},
                                  {nullptr, nullptr}};
    luaL_newlib(aState, functions);
    return 1;
}
