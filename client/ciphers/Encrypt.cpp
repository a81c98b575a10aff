/*
 * Forwards to functions of the native library, bound by their names, and sees that the library has
 * a key before data is ciphered. EncryptKey is handed over once, at the first call that needs it;
 * assigning to it later changes nothing, while SetKey reaches the library each time. SafeClear and
 * FreeMemory hand over no key.
 */
#include "client/ciphers/Encrypt.h"

#include "engine/core/Files.h"
#include "engine/core/Library.h"
#include "native/Native.h"

#include <charconv>

constexpr uint32_t USUAL_KEY = 0x5C3D82F9;
uint32_t Encrypt::EncryptKey = USUAL_KEY;

namespace
{
template <class F>
struct Cipher : Engine::Entry<F>
{
    constexpr explicit Cipher(const char *aName) : Engine::Entry<F>(Encrypt::ENCRYPT_DLL, aName) {}
};

// constinit makes these ready before any dynamic initialisation, so static initialisers elsewhere
// can use them.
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
    // A static local is initialised once, even if several threads come here together.
    static const bool done = (setKey(Encrypt::EncryptKey), true);
    (void)done;
}
}

void Encrypt::ReadKey(const std::filesystem::path &aFolder)
{
    const std::filesystem::path file = aFolder / "cipher.key";
    // Reset first, so that a key read from an earlier folder doesn't remain when this one has no
    // file.
    EncryptKey = USUAL_KEY;
    if (std::filesystem::exists(file))
    {
        const std::string text = Engine::Files::ReadText(file);
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), EncryptKey);
        // Blanks and line ends may follow the number, but nothing may stand before it: "123" with
        // a line end passes, "123x", " 123" and "-1" don't, and 4294967296 is out of range.
        const bool isNumber =
            error == std::errc() && text.find_first_not_of(" \r\n", size_t(end - text.data())) == text.npos;
        if (!isNumber) throw std::runtime_error(file.string() + " must hold a number below 4294967296");
    }
    // Needed because the hand-over happens once; a second game's key would not reach the library
    // otherwise.
    SetKey(EncryptKey);
}

void Encrypt::SetKey(uint32_t aKey)
{
    HandOverKey(); // hands over the package's key first, which would else replace this one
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
