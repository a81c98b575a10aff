/*
 * Offers the ciphers of Encrypt on byte buffers and strings. Enciphering code goes through library
 * memory, which is copied and freed; deciphering it, and both directions for bundles, work in
 * place.
 */
#include "client/ciphers/EncryptHelper.h"

#include "client/ciphers/Encrypt.h"
#include "engine/core/Describe.h"

#include <stdexcept>

using namespace Engine;

namespace
{
// Turns a method that changes its argument into one that gives back a changed copy, so callers
// through the description get a result and keep their own data.
template <void (*Change)(Bytes &)>
Bytes Changed(Bytes aData)
{
    Change(aData);
    return aData;
}
}

static const auto description =
    Describe<EncryptHelper>("EncryptHelper")
        .Members<&EncryptHelper::EncryptCodeStr, &EncryptHelper::EncodeStr, &EncryptHelper::DecodeStr>()
        .Method<&Changed<&EncryptHelper::DecryptCodeStrNoCopy>>("DecryptCodeStrNoCopy")
        .Method<&Changed<&EncryptHelper::EncryptBundleNoCopy>>("EncryptBundleNoCopy")
        .Method<&Changed<&EncryptHelper::DecryptBundleNoCopy>>("DecryptBundleNoCopy");

Bytes EncryptHelper::EncryptCodeStr(const Bytes &aCodeStr)
{
    int32_t length = 0;
    const uint8_t *code = Encrypt::Coding(aCodeStr.data(), int32_t(aCodeStr.size()), length);
    if (!code) throw std::runtime_error("the native library can't encipher this; its own log line says why");
    Bytes result(code, code + length);
    // Only after the copy, since the code lies in memory that this call frees.
    Encrypt::FreeMemory();
    return result;
}

void EncryptHelper::DecryptCodeStrNoCopy(Bytes &aEncodedCodeStr)
{
    const int32_t length = Encrypt::DecodingNoCopy(aEncodedCodeStr.data(), int32_t(aEncodedCodeStr.size()));
    // The buffer keeps its size: if 100 bytes decipher to 92, the last 8 become line ends.
    std::fill(aEncodedCodeStr.begin() + length, aEncodedCodeStr.end(), uint8_t('\n'));
}

void EncryptHelper::EncryptBundleNoCopy(Bytes &aData) { Encrypt::BasicEncrypt(aData.data(), int32_t(aData.size()), 0); }
void EncryptHelper::DecryptBundleNoCopy(Bytes &aData) { Encrypt::BasicDecrypt(aData.data(), int32_t(aData.size()), 0); }

std::string EncryptHelper::EncodeStr(const std::string &aStr)
{
    const Bytes code = EncryptCodeStr({aStr.begin(), aStr.end()});
    return {code.begin(), code.end()};
}

std::string EncryptHelper::DecodeStr(const std::string &aStr)
{
    // Deciphers a copy and, unlike DecryptCodeStrNoCopy, cuts it to the result's length.
    std::string text = aStr;
    text.resize(size_t(Encrypt::DecodingNoCopy(reinterpret_cast<uint8_t *>(text.data()), int32_t(text.size()))));
    return text;
}
