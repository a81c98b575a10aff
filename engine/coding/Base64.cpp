/*
 * Turns bytes into Base64 and back with OpenSSL, whose block functions work on whole groups of
 * three bytes and four characters; the sizes are put right here.
 */
#include "engine/coding/Base64.h"

#include <openssl/evp.h>

namespace Engine
{
std::string ToBase64(std::string_view aBytes)
{
    std::string text((aBytes.size() + 2) / 3 * 4 + 1, '\0'); // the library writes a 0 behind it
    const auto *bytes = reinterpret_cast<const uint8_t *>(aBytes.data());
    text.resize(size_t(EVP_EncodeBlock(reinterpret_cast<uint8_t *>(text.data()), bytes, int(aBytes.size()))));
    return text;
}

std::optional<std::string> FromBase64(std::string_view aText)
{
    constexpr const char *DIGITS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    const size_t filling = aText.ends_with("==") ? 2 : aText.ends_with('='), length = aText.size() - filling;
    // A = before the filling is found here as well, since it is no digit.
    if (aText.size() % 4 || aText.find_first_not_of(DIGITS) < length) return std::nullopt;
    std::string bytes(aText.size() / 4 * 3, '\0');
    const auto *text = reinterpret_cast<const uint8_t *>(aText.data());
    EVP_DecodeBlock(reinterpret_cast<uint8_t *>(bytes.data()), text, int(aText.size()));
    // The library decodes each = as zero bits and counts them: "QQ==" gives three bytes, of which
    // one is real.
    bytes.resize(bytes.size() - filling);
    return bytes;
}
}
