/*
 * Forwards calls to the native cipher library through entries bound by name. Whatever codes or
 * decodes hands the key over first, so callers need no set-up call; SafeClear and FreeMemory do
 * without it.
 */
#include "client/util/Encrypt.h"

#include "engine/core/Library.h"
#include "native/Native.h"

// Read once, at the first hand-over. Later writes to it don't reach the library, so a change of
// key goes through SetKey.
uint32_t Encrypt::EncryptKey = 0x5C3D82F9;

namespace
{
template <class F>
struct Cipher : Engine::Entry<F>
{
    constexpr explicit Cipher(const char *aName) : Engine::Entry<F>(Encrypt::ENCRYPT_DLL, aName) {}
};

// With constinit these are ready before any dynamic initialisation, so constructors of other
// globals find them built.
constinit const Cipher<decltype(Encrypt_SetKey)> setKey("Encrypt_SetKey");
constinit const Cipher<decltype(Encrypt_Coding)> coding("Encrypt_Coding");
constinit const Cipher<decltype(Encrypt_Decoding)> decoding("Encrypt_Decoding");
constinit const Cipher<decltype(Encrypt_DecodingNoCopy)> decodingNoCopy("Encrypt_DecodingNoCopy");
constinit const Cipher<decltype(Encrypt_SafeClear)> safeClear("Encrypt_SafeClear");
constinit const Cipher<decltype(Encrypt_FreeMemory)> freeMemory("Encrypt_FreeMemory");
constinit const Cipher<decltype(::BasicEncrypt)> basicEncrypt("BasicEncrypt");
constinit const Cipher<decltype(::BasicDecrypt)> basicDecrypt("BasicDecrypt");

void HandOverKey()
{
    // A static local is initialised once even if several threads arrive together; the others wait
    // until the key is set.
    static const bool done = (setKey(Encrypt::EncryptKey), true);
    (void)done;
}
}

void Encrypt::SetKey(uint32_t aKey)
{
    HandOverKey(); // or the first use would undo this
    setKey(aKey);
}

const uint8_t *Encrypt::Coding(const uint8_t *aData, int32_t aLength, int32_t &aResultLength)
{
    HandOverKey();
    return coding(aData, aLength, &aResultLength);
}

const uint8_t *Encrypt::Decoding(const uint8_t *aCodingData, int32_t aLength, int32_t &aResultLength)
{
    HandOverKey();
    return decoding(aCodingData, aLength, &aResultLength);
}

void Encrypt::SafeClear() { safeClear(); }
void Encrypt::FreeMemory() { freeMemory(); }

int32_t Encrypt::DecodingNoCopy(uint8_t *aCodingData, int32_t aLength)
{
    HandOverKey();
    return decodingNoCopy(aCodingData, aLength);
}

void Encrypt::BasicEncrypt(uint8_t *aData, int32_t aLength, int32_t aOffset)
{
    HandOverKey();
    basicEncrypt(aData, aLength, aOffset);
}

void Encrypt::BasicDecrypt(uint8_t *aData, int32_t aLength, int32_t aOffset)
{
    HandOverKey();
    basicDecrypt(aData, aLength, aOffset);
}
