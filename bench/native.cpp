#include "native/Native.h"

#include "engine/core/Files.h"
#include "engine/core/Library.h"
#include "engine/lua/LuaEnvironment.h"
#include "support/Compare.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <functional>
#include <openssl/evp.h>
#include <unistd.h>

using namespace Engine;

namespace
{
constexpr int SIZE = 64 << 20, PIECE = 64 << 10;

#define NATIVE(name) const Entry<decltype(::name)> name{"native", #name}

class Reading
{
public:
    explicit Reading(const std::filesystem::path &aFolder)
        : mPlain(aFolder / "plain"), mEnciphered(aFolder / "enciphered"), mBuffer(SIZE)
    {
        NATIVE(Encrypt_SetKey);
        NATIVE(Encrypt_File);
        Encrypt_SetKey(1);
        const Bytes clear(SIZE, 7);
        Bytes coded(SIZE + 16);
        Encrypt_File(clear.data(), SIZE, coded.data());
        Files::Write(mPlain, {reinterpret_cast<const char *>(clear.data()), clear.size()});
        Files::Write(mEnciphered, {reinterpret_cast<const char *>(coded.data()), coded.size()});
        mFile = open(mPlain.c_str(), O_RDONLY | O_CLOEXEC);
        const uint8_t key[16] = {1};
        EVP_EncryptInit_ex(mCipher, EVP_aes_128_ctr(), nullptr, key, key);
    }
    ~Reading()
    {
        close(mFile);
        EVP_CIPHER_CTX_free(mCipher);
    }
    Reading(const Reading &) = delete;

    void Ours(bool aEnciphered)
    {
        static NATIVE(OpenLocalFile);
        static NATIVE(ReadLocalFile);
        static NATIVE(CloseLocalFile);
        const int32_t file = OpenLocalFile((aEnciphered ? mEnciphered : mPlain).c_str(), 0, aEnciphered, 0, 0);
        if (ReadLocalFile(file, mBuffer.data(), 0, SIZE) != SIZE) std::abort();
        CloseLocalFile(file);
    }
    /// As the system and the cipher do it by themselves.
    void Bare(bool aRead, bool aDecipher)
    {
        int length = 0;
        for (int place = 0; place < SIZE; place += PIECE)
        {
            uint8_t *piece = mBuffer.data() + place;
            if (aRead && pread(mFile, piece, PIECE, place) != PIECE) std::abort();
            if (aDecipher) EVP_EncryptUpdate(mCipher, piece, &length, piece, PIECE);
        }
    }

private:
    std::filesystem::path mPlain, mEnciphered;
    Bytes mBuffer;
    int mFile;
    EVP_CIPHER_CTX *mCipher = EVP_CIPHER_CTX_new();
};
}
