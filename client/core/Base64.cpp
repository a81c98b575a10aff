/*
 * Converts between bytes and Base64 text with OpenSSL's block functions, which work in groups of 3
 * bytes and 4 characters.
 */
#include "client/core/Base64.h"

#include <openssl/evp.h>

namespace Quillmark
{
std::string ToBase64(std::string_view aBytes)
{
    // The extra byte holds the NUL that EVP_EncodeBlock writes; resize cuts it off.
    std::string text((aBytes.size() + 2) / 3 * 4 + 1, '\0');
    const auto *bytes = reinterpret_cast<const uint8_t *>(aBytes.data());
    text.resize(size_t(EVP_EncodeBlock(reinterpret_cast<uint8_t *>(text.data()), bytes, int(aBytes.size()))));
    return text;
}

std::optional<std::string> FromBase64(std::string_view aText)
{
    if (aText.empty()) return std::string();
    if (aText.size() % 4) return std::nullopt;
    std::string bytes(aText.size() / 4 * 3, '\0');
    const auto *text = reinterpret_cast<const uint8_t *>(aText.data());
    if (EVP_DecodeBlock(reinterpret_cast<uint8_t *>(bytes.data()), text, int(aText.size())) < 0) return std::nullopt;
    // The decoder gives padding back as zero bytes, so one byte goes for each '=': "QQ==" yields
    // 3, then 1.
    for (size_t filling = aText.size(); aText[filling - 1] == '=' && !bytes.empty(); --filling) bytes.pop_back();
    return bytes;
}
}
